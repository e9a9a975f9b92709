#include "battle/titans/sniper.h"

namespace battle {

void SniperAttack::Initialize(Unit& unit) {
  const auto& stat = TitanStatOf<SniperStat>(unit);
  frontRetreatPosition = FromOwnSide(unit, {stat.frontRetreatPointX, stat.frontRetreatPointY});
  rearRetreatPosition = FromOwnSide(unit, {stat.rearRetreatPointX, stat.rearRetreatPointY});
  currentRetreatPosition = frontRetreatPosition;
  frontTowerUnit = unit.playerIndex() == 1 ? unit.context->blueForeTowerUnit : unit.context->redForeTowerUnit;
  retreatStopDistance = stat.retreatStopDistance * stat.retreatStopDistance / 1000;
}

void SniperAttack::TargetFound(Unit& unit, int, Unit* targetUnit) {
  if (currentAttackPhase > AttackPhase::ApproachingTarget) return;
  currentTarget = targetUnit;
  currentAttackPhase = AttackPhase::ApproachingTarget;
  if (!currentTarget) {
    currentRetreatPosition = frontTowerUnit->Alive ? frontRetreatPosition : rearRetreatPosition;
    if (!IsAtRetreat(unit)) unit.unitMovement->ApproachPosition(unit, currentRetreatPosition);
  } else if (TargetWithin(unit, SingleAttack(unit).attackRange) && unit.unitMovement->Stop(unit)) {
    AttackStarted(unit);
    currentAttackElapsedMilliseconds = 0;
    currentAttackPhase = AttackPhase::StartingAttack;
  } else {
    unit.unitMovement->ApproachTarget(unit, currentTarget);
  }
}

void SniperAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  switch (currentAttackPhase) {
    case AttackPhase::StartTargetSearch:
      if (!IsHeld(unit)) SearchTarget(unit);
      break;
    case AttackPhase::WaitingForTarget:
      break;
    case AttackPhase::ApproachingTarget:
      Approach(unit);
      break;
    case AttackPhase::StartingAttack:
      currentAttackElapsedMilliseconds += elapsedMilliseconds;
      if (currentAttackElapsedMilliseconds < SingleAttack(unit).durationUntilDamage) break;
      AttackLaunched(unit);
      currentAttackPhase = AttackPhase::FinishingAttack;
      break;
    case AttackPhase::FinishingAttack:
      currentAttackElapsedMilliseconds += elapsedMilliseconds;
      if (currentAttackElapsedMilliseconds < SingleAttack(unit).attackDuration) break;
      AttackFinished(unit);
      currentAttackPhase = AttackPhase::StartTargetSearch;
      currentAttackElapsedMilliseconds = 0;
      break;
  }
}

// The shot itself starts with the answer to the next search.
void SniperAttack::Approach(Unit& unit) {
  if (!currentTarget || !currentTarget->Alive) {
    unit.unitMovement->ApproachPosition(unit, currentRetreatPosition);
    if (IsAtRetreat(unit)) unit.unitMovement->Stop(unit);
    SearchTarget(unit);
  } else if (!TargetWithin(unit, SingleAttack(unit).attackRange)) {
    SearchOptionalTarget(unit);
  } else if (unit.unitMovement->Stop(unit)) {
    currentAttackPhase = AttackPhase::StartTargetSearch;
  }
}

bool SniperAttack::IsAtRetreat(const Unit& unit) const {
  return (currentRetreatPosition - unit.Position).LengthSquared() <= retreatStopDistance;
}

}  // namespace battle
