/*
 * Answers the queued target searches at the end of each frame, oldest first within each queue. The
 * unit's unitTarget finds the target, and its unitAttack receives the result through the callback
 * that belongs to the queue.
 */
#include "battle/simulation/context/target_search_limiter.h"

#include "battle/simulation/combat/target_search.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/unit.h"

namespace battle {

TargetSearchLimiter::TargetSearchLimiter(GameSimulationContext& context) {
  context.lockstepSimulation->AddFrameHandler(this);
}

void TargetSearchLimiter::FrameEnd() {
  int served = 0;  // searches of dead units do not count
  const auto serve = [&](std::deque<PendingTargetSearch>& searches, int upTo, auto answer) {
    while (!searches.empty() && served < upTo) {
      const auto [unit, targetIndex] = searches.front();
      searches.pop_front();
      if (!unit->Alive) continue;
      Unit* target = unit->unitTarget->Find(*unit, targetIndex);
      (unit->unitAttack->*answer)(*unit, targetIndex, target);
      ++served;
    }
  };
  constexpr int required = GameConstants::targetSearchesPerFrame;
  serve(unitsWithoutTargets, required, &IUnitAttack::TargetFound);
  // The limit is a total over both queues, so unused required searches pass to the optional ones:
  // with limits of 10 and 5, 4 required searches leave room for 11 optional ones.
  serve(optionalTargetSearchingUnits, required + GameConstants::optionalTargetSearchesPerFrame,
        &IUnitAttack::OptionalTargetFound);
}

}  // namespace battle
