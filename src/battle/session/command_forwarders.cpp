/*
 * Turns a player's choice of a slot or rune into a GameAction and passes it to the subclass's
 * HandOver. The slot methods ask the dealer for the card id, PlayCard looks up its mana cost, and
 * Send adds the target frame and an action id. DropForeignCards works at the other end, on a
 * command that is about to be run.
 */
#include "battle/session/command_forwarders.h"

#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/context/deck_dealer.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/mana_manager.h"
#include "catalogue/cards.h"
#include "core/format.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

void CommandForwarder::PlayerActionSpawnUnit(int unitIndex) {
  PlayCard(gameSimulationContext.deckDealer->GetUnitInSlot(playerIndex, unitIndex), {});
}

void CommandForwarder::PlayerActionPlayCard(int cardIndex, Vector2Fixed position) {
  PlayCard(gameSimulationContext.deckDealer->GetCardInSlot(playerIndex, cardIndex), position);
}

void CommandForwarder::PlayCard(int cardId, Vector2Fixed position) {
  if (cardId == CardId::None) return;  // an empty slot
  // GetCardManaCost raises an error if this player has no stats for the card.
  Send(ActionType::PlayCard, cardId, position, gameSimulationContext.cardFactory->GetCardManaCost(cardId, playerIndex));
}

void CommandForwarder::PlayerActionPlayRune() {
  const int runeId = gameSimulationContext.playerProfiles.at(playerIndex).ActiveDeck.RuneId;
  const RuneRule* rule = gameSimulationContext.ruleset->GetRuneRule(runeId);
  // A rune without a rule counts as free.
  Send(ActionType::PlayRune, 0, {}, rule ? rule->ManaCost : 0);
}

void CommandForwarder::Send(ActionType type, int number, Vector2Fixed position, int manaCost) {
  GameSimulationContext& context = gameSimulationContext;
  if (!context.gameRunning) return;
  GameAction action;
  action.playerId = playerIndex;
  action.actionPositionX = position.X;
  action.actionPositionY = position.Y;
  action.targetSimulationFrame =
      static_cast<int>(context.lockstepSimulation->SimulationFrame() + context.gameActionFrameOffset);
  // The id starts at the player's index, so player 0 sends 2, 4, 6 and player 1 sends 3, 5, 7. The
  // two never share an id.
  action.actionId = actionId += 2;
  action.actionType = type;
  action.actionNumber = number;
  HandOver(action);
  // CardFactory::PlayCard spends the mana only when the action is run, so until then the cost is
  // noted as pending under the action's id.
  context.manaManager->RecordPendingSpentMana(playerIndex, manaCost, action.actionId);
}

void RelayCommandForwarder::HandOver(const GameAction& action) {
  const auto command = std::make_shared<PlayerActionCommand>();
  command->gameAction = action;
  gameSimulationContext.networkMessenger->AskPlayersToConfirmCommand(
      gameSimulationContext.lockstepSimulation->LockStepTurnID(), command);
}

void DropForeignCards(ComboCommand& command, const GameSimulationContext& context) {
  // Rune actions pass unchecked. HasCard also returns false for a player id other than 0 or 1, so
  // a card played under such an id is removed too.
  std::erase_if(command.gameActions, [&](const GameAction& action) {
    const bool foreign = action.actionType == ActionType::PlayCard &&
                         !context.cardFactory->HasCard(action.playerId, action.actionNumber);
    if (foreign)
      context.log->LogWarning(Format("Player {0} has no card {1} to play", action.playerId, action.actionNumber));
    return foreign;
  });
}

}  // namespace battle
