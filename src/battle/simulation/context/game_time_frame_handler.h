// Ends the battle when one side has won or time is up, and speeds up all units towards the end.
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
