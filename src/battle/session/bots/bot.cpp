/*
 * Gives bots a view of the battle from their own side and puts a frame guard around their
 * decisions. The forwarder supplies the bot's player index, 0 for red or 1 for blue, and the
 * opponent has the other one. Think calls ThinkFrame once per simulation frame and ignores a
 * repeated call in the same frame; the remaining methods read the shared context and change
 * nothing.
 */
#include "battle/session/bots/bot.h"

#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/context/deck_dealer.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/mana_manager.h"
#include "catalogue/cards.h"

namespace battle {

BotBase::BotBase(GameSimulationContext& context, ICommandForwarder& commandForwarder, core::Random rng)
    : context(context),
      commandForwarder(commandForwarder),
      rng(rng),
      pindex(commandForwarder.commandPlayerId()),
      eindex(1 - pindex) {}

void BotBase::Think() {
  // lastSimFrame starts at -1, so frame 0 still gets its turn.
  if (lastSimFrame == Frame()) return;
  ThinkFrame();
  lastSimFrame = Frame();
}

int64_t BotBase::Frame() const { return context.lockstepSimulation->SimulationFrame(); }

int64_t BotBase::Mana() const {
  return context.manaManager->playerMana(pindex) - context.manaManager->playerSpentMana(pindex);
}

int BotBase::TowerCount(int playerIndex) const {
  return playerIndex == 0 ? context.redTowerCount : context.blueTowerCount;
}
Unit& BotBase::MyCastle() const { return pindex == 0 ? *context.redCastleUnit : *context.blueCastleUnit; }
int BotBase::DisplayTier() const { return context.playerProfiles.at(pindex).DisplayTier(); }
const PlayerProfile& BotBase::HumanPlayerProfile() const { return context.playerProfiles.at(eindex); }

Vector2Fixed BotBase::ExtrapolateUnitPosition(const Unit& unit) const {
  // Multiplying before dividing keeps precision in whole numbers: a velocity of 30 over 200 ms
  // gives 30 * 200 / 1000 = 6, while 200 / 1000 alone would be 0.
  const int64_t milliseconds = context.gameActionFrameOffset * GameConstants::GameFrameTurnLength;
  return {unit.Position.X + unit.Velocity.X * milliseconds / 1000,
          unit.Position.Y + unit.Velocity.Y * milliseconds / 1000};
}

int BotBase::UnitInSlot(int slot) const { return context.deckDealer->GetUnitInSlot(pindex, slot); }
int BotBase::CardInSlot(int slot) const { return context.deckDealer->GetCardInSlot(pindex, slot); }

int BotBase::ManaNeededForCard(int cardId) const {
  return cardId == CardId::None ? 0 : context.cardFactory->GetCardManaCost(cardId, pindex);
}

}  // namespace battle
