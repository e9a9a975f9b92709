/*
 * Keeps several attacks of one unit in step by letting the first entry of attackerStatuses decide
 * the phase and the clock for all of them. Restart clears the targets and queues one search per
 * attack. Approach runs while the first target lives, and Launch runs on each update of the
 * starting phase. When the first entry's time reaches Duration, all entries return to the search
 * phase together.
 */
#include "battle/titans/volley_attack.h"

#include "battle/simulation/context/target_search_limiter.h"

namespace battle {

void VolleyAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  AttackerStatus& first = attackerStatuses[0];
  switch (first.currentAttackPhase) {
    case AttackPhase::StartTargetSearch:
      if (!IsHeld(unit)) Restart(unit);
      break;
    case AttackPhase::WaitingForTarget:
      break;
    case AttackPhase::ApproachingTarget:
      if (IsAlive(first.currentAttackTarget))
        Approach(unit, elapsedMilliseconds);
      else
        Restart(unit);
      break;
    case AttackPhase::StartingAttack:
      Launch(unit, elapsedMilliseconds);
      break;
    case AttackPhase::FinishingAttack:
      first.currentAttackElapsedMilliseconds += elapsedMilliseconds;
      if (first.currentAttackElapsedMilliseconds < Duration(unit)) break;
      for (AttackerStatus& status : attackerStatuses) {
        status.currentAttackPhase = AttackPhase::StartTargetSearch;
        status.currentAttackElapsedMilliseconds = 0;
      }
      break;
  }
}

void VolleyAttack::Restart(Unit& unit) {
  // Clear all targets before scheduling, so that no search excludes a target left over from the
  // previous volley.
  for (AttackerStatus& status : attackerStatuses) status.currentAttackTarget = nullptr;
  for (size_t i = 0; i < attackerStatuses.size(); ++i) {
    unit.context->targetSearchLimiter->ScheduleTargetSearch(unit, int(i));
    attackerStatuses[i].currentAttackPhase = AttackPhase::WaitingForTarget;
  }
}

void VolleyAttack::Start(AttackerStatus& status, int64_t elapsedMilliseconds) {
  status.currentAttackPhase = AttackPhase::StartingAttack;
  status.currentAttackElapsedMilliseconds = elapsedMilliseconds;
}

}  // namespace battle
