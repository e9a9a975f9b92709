// Spreads the searches for targets over several frames. Attacks queue their searches, and a limited number is answered
// at the end of each frame, the required ones before the optional ones.
#pragma once

#include <deque>

#include "battle/simulation/names.h"
#include "lockstep/simulation/lockstep_simulation.h"

namespace battle {

class TargetSearchLimiter final : public ILockstepFrameHandler {
 public:
  explicit TargetSearchLimiter(GameSimulationContext& context);

  // The index says which of the unit's attacks asks.
  void ScheduleTargetSearch(Unit& searchingUnit, int targetIndex) {
    unitsWithoutTargets.push_back({&searchingUnit, targetIndex});
  }
  void ScheduleOptionalTargetSearch(Unit& searchingUnit, int targetIndex) {
    optionalTargetSearchingUnits.push_back({&searchingUnit, targetIndex});
  }
  void FrameBegin() override {}
  void FrameEnd() override;

 private:
  struct PendingTargetSearch {
    Unit* sourceUnit;
    int targetIndex;
  };
  std::deque<PendingTargetSearch> unitsWithoutTargets;
  std::deque<PendingTargetSearch> optionalTargetSearchingUnits;
};

}  // namespace battle
