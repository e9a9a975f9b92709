// Ends the battle when one side has won or time runs out, and speeds up all units in the final phase.
#pragma once

#include "battle/simulation/names.h"
#include "lockstep/simulation/lockstep_simulation.h"

namespace battle {

class GameTimeFrameHandler final : public ILockstepFrameHandler {
 public:
  explicit GameTimeFrameHandler(GameSimulationContext& context);
  void OverrideGameTimeLimitForTutorial() { tutorialNoTimeLimit = true; }
  void SetSpawnedUnitSpeed(Unit& unit) { AdjustUnitSpeed(unit, currentSpeedIncrease); }
  void FrameBegin() override;
  void FrameEnd() override;

 private:
  void AdjustUnitSpeed(Unit& unit, int speedIncrease);

  GameSimulationContext& context;
  int targetEndGameSpeedChangeSimulationFrame;
  int speedIncreasePerTick;
  int currentSpeedIncrease = 0;
  bool tutorialNoTimeLimit = false;
};

}  // namespace battle
