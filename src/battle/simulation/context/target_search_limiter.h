// Spreads target searches over several frames. Attacks queue their searches; at the end of each frame, a limited number
// of them is answered, required searches first.
#pragma once

#include <deque>

#include "battle/simulation/names.h"
#include "lockstep/simulation/lockstep_simulation.h"

namespace battle {

class TargetSearchLimiter final : public ILockstepFrameHandler {
 public:
  explicit TargetSearchLimiter(GameSimulationContext& context);

  // The index says which of the unit's attacks is searching.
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
