// Stores the actions of turn commands until the frame they are scheduled for, and runs them at the end of it, in order
// of arrival.
#pragma once

#include <vector>

#include "battle/simulation/context/game_action.h"
#include "battle/simulation/names.h"
#include "lockstep/simulation/lockstep_simulation.h"

namespace battle {

class GameActionExecutor final : public ILockstepFrameHandler {
 public:
  explicit GameActionExecutor(GameSimulationContext& context);
  void AddGameAction(const GameAction& action) { gameActionList.push_back(action); }
  void ExecuteAction(const GameAction& action);
  void FrameBegin() override {}
  void FrameEnd() override;

 private:
  GameSimulationContext& context;
  std::vector<GameAction> gameActionList;
};

}  // namespace battle
