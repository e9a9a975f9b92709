/*
 * Speeds up all units step by step in the final phase, and ends the battle on points or on time.
 * FrameBegin waits for a target frame, applies one step and moves the target on. The sum of the
 * steps is kept, so that SetSpawnedUnitSpeed can bring a new unit level with the others.
 */
#include "battle/simulation/context/game_time_frame_handler.h"

#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/unit.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {
namespace {

constexpr int endGameSpeedTickInterval = 1000;
constexpr int turnLength = GameConstants::GameFrameTurnLength;

}  // namespace

GameTimeFrameHandler::GameTimeFrameHandler(GameSimulationContext& context) : context(context) {
  const MatchRuleset& rules = context.ruleset->MatchRuleset;
  targetEndGameSpeedChangeSimulationFrame = (rules.EndGameStartTime + endGameSpeedTickInterval) / turnLength;
  const int ticks = (rules.TimeLimit - rules.EndGameStartTime) / endGameSpeedTickInterval;
  speedIncreasePerTick = static_cast<int>(Div(rules.MaxEndGameSpeed, ticks));
  context.lockstepSimulation->AddFrameHandler(this);
}

void GameTimeFrameHandler::FrameBegin() {
  const int64_t frame = context.lockstepSimulation->SimulationFrame();
  if (tutorialNoTimeLimit || frame != targetEndGameSpeedChangeSimulationFrame) return;
  // Other simulants, such as navigation blockers, are passed over.
  context.lockstepSimulation->Process([this](ILockstepSimulant* simulant) {
    if (Unit* unit = AsUnit(simulant)) AdjustUnitSpeed(*unit, speedIncreasePerTick);
  });
  currentSpeedIncrease += speedIncreasePerTick;
  // The target stays behind once the time limit is reached, so overtime adds no more speed. With a
  // final phase from 120 s to 180 s, the steps fall at 121 s to 180 s, 60 in all, which matches
  // the constructor's tick count.
  if (frame < context.ruleset->MatchRuleset.TimeLimit / turnLength)
    targetEndGameSpeedChangeSimulationFrame += endGameSpeedTickInterval / turnLength;
}

void GameTimeFrameHandler::AdjustUnitSpeed(Unit& unit, int speedIncrease) {
  UnitNumbers& numbers = unit.numbers;
  numbers.attack.Hasten(speedIncrease);
  for (UnitNumbers::Attack& attack : numbers.attacks) attack.Hasten(speedIncrease);
  numbers.movementSpeed.AddMultiplier(speedIncrease);
  numbers.turnSpeed.AddMultiplier(speedIncrease);
  if (unit.unitVisualizer) unit.unitVisualizer->HandleAttackSpeedChange(speedIncrease);
}

void GameTimeFrameHandler::FrameEnd() {
  const auto& [red, blue] = context.playerDestructionPoints;
  if (red > 2 || blue > 2) context.EndGameSimulation(BattleCompletedReason::GameComplete);
  if (tutorialNoTimeLimit || !context.gameRunning) return;
  const MatchRuleset& rules = context.ruleset->MatchRuleset;
  // Only a tie gets overtime. With limits of 180 s and 60 s, a 1 to 1 score plays on to 240 s, but
  // a point at 200 s ends the battle in that frame.
  const int64_t limit = int64_t{rules.TimeLimit} + (red == blue ? rules.OvertimeTimeLimit : 0);
  if (context.GameTimeMilliseconds() >= limit) context.EndGameSimulation(BattleCompletedReason::GameComplete);
}

}  // namespace battle
