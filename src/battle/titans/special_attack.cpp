/*
 * Runs an attack as a state machine that handles one phase per call. A single counter of elapsed
 * time serves both the hit and the end, and it is cleared only once the attack is over.
 */
#include "battle/titans/special_attack.h"

namespace battle {

void SpecialAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  switch (currentAttackPhase) {
    case AttackPhase::StartTargetSearch:
      if (MaySearch(unit)) SearchTarget(unit);
      break;
    case AttackPhase::WaitingForTarget:
      break;
    case AttackPhase::ApproachingTarget:
      Approach(unit, elapsedMilliseconds);
      break;
    case AttackPhase::StartingAttack:
      currentAttackElapsedMilliseconds += elapsedMilliseconds;
      // The counter is not reset at the hit, so the duration includes the windup: with untilDamage
      // 400 and duration 1000, the end comes 600 after the hit.
      if (!ReachedHit(unit, elapsedMilliseconds)) break;
      AttackLaunched(unit);
      currentAttackPhase = AttackPhase::FinishingAttack;
      break;
    case AttackPhase::FinishingAttack:
      currentAttackElapsedMilliseconds += elapsedMilliseconds;
      if (ReachedEnd(unit, elapsedMilliseconds)) EndAttack(unit);
      break;
  }
}

void SpecialAttack::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  ApproachOrStart(unit, Range(unit), elapsedMilliseconds);
}

bool SpecialAttack::ReachedHit(Unit& unit, int64_t) {
  return currentAttackElapsedMilliseconds >= unit.numbers.attack.untilDamage;
}

bool SpecialAttack::ReachedEnd(Unit& unit, int64_t) {
  return currentAttackElapsedMilliseconds >= unit.numbers.attack.duration;
}

void SpecialAttack::EndAttack(Unit& unit) {
  AttackFinished(unit);
  // Goes back to the approach, not to the search, so the next attack can follow on the same
  // target.
  currentAttackPhase = AttackPhase::ApproachingTarget;
  currentAttackElapsedMilliseconds = 0;
}

}  // namespace battle
