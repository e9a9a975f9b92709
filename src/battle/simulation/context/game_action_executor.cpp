/*
 * Takes players' actions from turn commands to their effects. Processing a command only queues its
 * actions; the executor, registered as a frame handler on construction, picks out the due ones at
 * each frame end and passes them to the card factory, the rune factory or the emote display.
 */
#include "battle/simulation/context/game_action_executor.h"

#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/cards/rune_factory.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/mana_manager.h"

namespace battle {

void ComboCommand::Process(SimulationContext& simulationContext) {
  // The cast is unchecked, so this command may only be processed by a battle's simulation.
  auto& context = static_cast<GameSimulationContext&>(simulationContext);
  for (const GameAction& action : gameActions) context.gameActionExecutor->AddGameAction(action);
}

GameActionExecutor::GameActionExecutor(GameSimulationContext& context) : context(context) {
  context.lockstepSimulation->AddFrameHandler(this);
}

void GameActionExecutor::FrameEnd() {
  const int64_t frame = context.lockstepSimulation->SimulationFrame();
  for (size_t i = 0; i < gameActionList.size();) {
    // A copy, because the reference would dangle if running the action added another one and the
    // list reallocated.
    const GameAction action = gameActionList[i];
    if (action.targetSimulationFrame > frame) {
      ++i;
      continue;
    }
    // Late actions still run, with a warning. At frame 120, targets 120, 124 and 119 leave only
    // 124 in the list.
    if (action.targetSimulationFrame != frame)
      context.log->LogWarning("Game Action scheduled for simulation frame " +
                              std::to_string(action.targetSimulationFrame) + ", but executed on simulation frame " +
                              std::to_string(frame));
    ExecuteAction(action);
    // The index stays put, since the next action moves into this place.
    gameActionList.erase(gameActionList.begin() + i);
  }
}

void GameActionExecutor::ExecuteAction(const GameAction& action) {
  if (action.playerId < 0 || action.playerId >= GameConstants::playerCount)
    return context.log->LogWarning("Action " + std::to_string(action.actionId) + " belongs to player " +
                                   std::to_string(action.playerId) + ", who does not exist");
  switch (action.actionType) {
    case ActionType::PlayCard:
      context.cardFactory->PlayCard(action.actionNumber, action.playerId,
                                    {action.actionPositionX, action.actionPositionY});
      // Cards and runes are reported to the mana manager by action id, after they are played;
      // emotes are not.
      context.manaManager->ActionExecuted(action.playerId, action.actionId);
      break;
    case ActionType::PlayEmote:
      context.ShowPlayerEmote(action.playerId, action.actionNumber);
      break;
    case ActionType::PlayRune:
      context.runeFactory->PlayRune(action.playerId);
      context.manaManager->ActionExecuted(action.playerId, action.actionId);
      break;
    case ActionType::SetBoostedCard:
      break;
  }
}

}  // namespace battle
