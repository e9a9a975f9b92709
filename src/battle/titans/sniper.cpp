/*
 * Searches for a target before each shot and walks to a retreat position when the search finds
 * none. The search result leads to a retreat, a shot or an approach. While approaching, coming
 * into range leads back to the search, and so does the end of each shot.
 */
#include "battle/titans/sniper.h"

namespace battle {

void SniperAttack::Initialize(Unit& unit) {
  const auto& stat = TitanStatOf<SniperStat>(unit);
  // Converts the points once to the unit's own side, so the later code need not know the player.
  frontRetreatPosition = FromOwnSide(unit, {stat.frontRetreatPointX, stat.frontRetreatPointY});
  rearRetreatPosition = FromOwnSide(unit, {stat.rearRetreatPointX, stat.rearRetreatPointY});
  currentRetreatPosition = frontRetreatPosition;
  frontTowerUnit = unit.playerIndex() == 1 ? unit.context->blueForeTowerUnit : unit.context->redForeTowerUnit;
  // Squared and scaled back to thousandths, to be compared with LengthSquared: 2000 * 2000 / 1000
  // = 4000, the square of 2 in thousandths.
  retreatStopDistance = stat.retreatStopDistance * stat.retreatStopDistance / 1000;
}

void SniperAttack::TargetFound(Unit& unit, int, Unit* targetUnit) {
  // A result that arrives during a shot is dropped, so the target cannot change halfway.
  if (currentAttackPhase > AttackPhase::ApproachingTarget) return;
  currentTarget = targetUnit;
  currentAttackPhase = AttackPhase::ApproachingTarget;
  if (!currentTarget) {
    // The position is chosen anew with each search that finds nothing, so the unit moves to the
    // rear one after its front tower has fallen.
    currentRetreatPosition = frontTowerUnit->Alive ? frontRetreatPosition : rearRetreatPosition;
    if (!IsAtRetreat(unit)) unit.unitMovement->ApproachPosition(unit, currentRetreatPosition);
  } else if (TargetWithin(unit, Range(unit)) && unit.unitMovement->Stop(unit)) {
    Start(unit, 0);
  } else {
    unit.unitMovement->ApproachTarget(unit, currentTarget);
  }
}

// A target found while it approaches another one is only approached, not shot at yet.
void SniperAttack::OptionalTargetFound(Unit& unit, int targetIndex, Unit* targetUnit) {
  // Calls BaseAttack directly and so goes around the TargetFound above, which could start a shot.
  optionalTargetSearchScheduled = false;
  BaseAttack::TargetFound(unit, targetIndex, targetUnit);
}

// The shot itself only starts when the next search has found a target.
void SniperAttack::Approach(Unit& unit, int64_t) {
  if (!HasTarget()) {
    unit.unitMovement->ApproachPosition(unit, currentRetreatPosition);
    // Comes after the approach order, so that a unit already at its position ends up standing.
    if (IsAtRetreat(unit)) unit.unitMovement->Stop(unit);
    SearchTarget(unit);
  } else if (!TargetWithin(unit, Range(unit))) {
    SearchOptionalTarget(unit);
  } else if (unit.unitMovement->Stop(unit)) {
    currentAttackPhase = AttackPhase::StartTargetSearch;
  }
}

void SniperAttack::AttackLaunched(Unit& unit) {
  Shoot(unit, 0, *currentTarget);
  ShowAttackHitTarget(unit, 0, currentTarget);
}

void SniperAttack::EndAttack(Unit&) {
  currentAttackPhase = AttackPhase::StartTargetSearch;
  // Otherwise the next shot would begin with the time of this one already counted.
  currentAttackElapsedMilliseconds = 0;
}

bool SniperAttack::IsAtRetreat(const Unit& unit) const {
  return (currentRetreatPosition - unit.Position).LengthSquared() <= retreatStopDistance;
}

}  // namespace battle
