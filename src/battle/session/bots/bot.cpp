#include "battle/session/bots/bot.h"

#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/context/deck_dealer.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/mana_manager.h"
#include "battle/simulation/context/unit_tracker.h"
#include "catalogue/cards.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

BotBase::BotBase(GameSimulationContext& context, ICommandForwarder& commandForwarder, core::Random rng)
    : context(context),
      commandForwarder(commandForwarder),
      rng(rng),
      pindex(commandForwarder.commandPlayerId()),
      eindex(1 - pindex) {}

void BotBase::Think() {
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
  const int64_t milliseconds = context.gameActionFrameOffset * GameConstants::GameFrameTurnLength;
  return {unit.Position.X + unit.Velocity.X * milliseconds / 1000,
          unit.Position.Y + unit.Velocity.Y * milliseconds / 1000};
}

int BotBase::UnitInSlot(int slot) const { return context.deckDealer->GetUnitInSlot(pindex, slot); }
int BotBase::CardInSlot(int slot) const { return context.deckDealer->GetCardInSlot(pindex, slot); }

int BotBase::ManaNeededForCard(int cardId) const {
  return cardId == CardId::None ? 0 : context.cardFactory->GetCardManaCost(cardId, pindex);
}

bool BotBase::IsTitanCard(int cardId) const {
  const CardRule* card = context.ruleset->GetCardRule(cardId);
  return card && card->Rarity == Rarity::Titan;
}

bool BotBase::SpawnsTitanCard(int cardId) const {
  const CardRule* card = context.ruleset->GetCardRule(cardId);
  const UnitRule* unit = card ? context.ruleset->GetUnitRule(card->SpawnsUnit) : nullptr;
  return unit && unit->Stats.Or("isTitan", 0, 0) > 0;
}

bool BotBase::ShunsTitan(int titansOnField) {
  switch (handicap) {
    case 1:
      return titansOnField >= 2;
    case 2:
      return titansOnField >= 1;
    case 3:
      return titansOnField >= 1 && Draw(100) >= 26;
    case 4:
      return titansOnField >= 1 && Draw(100) >= 51;
    case 5:
      return true;
    default:
      return false;
  }
}

void BotBase::PickNextAction() {
  constexpr int Draws = 6;
  constexpr float UnitsEnough = 10;
  const float crowd = static_cast<float>(context.unitTracker->activePlayerUnitCount[pindex]) / UnitsEnough;
  for (int i = 0; i < Draws; ++i) {
    nextActionType = rng.Real() > crowd ? NextActionType::Warrior : static_cast<NextActionType>(Draw(2));
    const bool warrior = nextActionType == NextActionType::Warrior;
    nextActionIndex = warrior ? ChooseWarriorSlot() : Draw(GameConstants::cardsInHand);
    nextActionCardId = warrior ? UnitInSlot(nextActionIndex) : CardInSlot(nextActionIndex);
    if (!warrior && !AcceptCard(nextActionCardId)) continue;
    // Low tiers tend to save more than they need.
    nextActionManaNeeded = Max(ManaNeededForCard(nextActionCardId), Draw(Max(12 - DisplayTier(), 3)));
    return;
  }
}

bool BotBase::AcceptCard(int cardId) {
  return !IsTitanCard(cardId) || !ShunsTitan(context.unitTracker->activePlayerTitanCount[pindex]);
}

int BotBase::ChooseWarriorSlot() {
  constexpr int Slots = GameConstants::unitsInDeck;
  int slot = Draw(Slots);
  if (context.unitTracker->activePlayerTitanCount[pindex] >= context.ruleset->MatchRuleset.MaxBotTitans)
    for (int i = 0; i < Slots && SpawnsTitanCard(UnitInSlot(slot)); ++i) slot = (slot + 1) % Slots;
  return slot;
}

}  // namespace battle
