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
  if (!HasTarget()) return SearchTarget(unit);
  if (!TargetWithin(unit, Range(unit))) return SearchOptionalTarget(unit);
  if (unit.unitMovement->Stop(unit)) Start(unit, elapsedMilliseconds);
}

bool SpecialAttack::ReachedHit(Unit& unit, int64_t) {
  return currentAttackElapsedMilliseconds >= SingleAttack(unit).durationUntilDamage;
}

bool SpecialAttack::ReachedEnd(Unit& unit, int64_t) {
  return currentAttackElapsedMilliseconds >= SingleAttack(unit).attackDuration;
}

void SpecialAttack::EndAttack(Unit& unit) {
  AttackFinished(unit);
  currentAttackPhase = AttackPhase::ApproachingTarget;
  currentAttackElapsedMilliseconds = 0;
}

void SpecialAttack::Start(Unit& unit, int64_t elapsedMilliseconds) {
  AttackStarted(unit);
  currentAttackElapsedMilliseconds = elapsedMilliseconds;
  currentAttackPhase = AttackPhase::StartingAttack;
}

}  // namespace battle
