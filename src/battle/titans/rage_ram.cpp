/*
 * Turns a completed wind-up into a charge that ends in the unit's own death or is broken off. The
 * base attack handles search, approach and wind-up; from the phase FinishingAttack on, Charge runs
 * in its place on each update. A lost target restores the normal movement values and starts a new
 * search.
 */
#include "battle/titans/rage_ram.h"

namespace battle {
namespace {

enum VisualIndex { ChargeBrokenOff, Impact };

}  // namespace

void RamAttack::Initialize(Unit& unit) {
  // The cast is unchecked and relies on MakeRamStat having put a ChargeMovementStat there.
  chargeStat = static_cast<const ChargeMovementStat*>(unit.unitStats().movementStat);
}

void RamAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  if (currentAttackPhase == AttackPhase::FinishingAttack) return Charge(unit, elapsedMilliseconds);
  SpecialAttack::Attack(unit, elapsedMilliseconds);
}

void RamAttack::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  if (!WaitsForFirstAttack(unit, elapsedMilliseconds)) SpecialAttack::Approach(unit, elapsedMilliseconds);
}

// This is where the wind-up begins. The impact is tested in Charge against the attack's own,
// separate range.
int64_t RamAttack::Range(const Unit&) const { return chargeStat->chargeActivationRange; }

void RamAttack::AttackStarted(Unit& unit) { ShowAttackStarted(unit, 0, currentTarget); }

bool RamAttack::ReachedHit(Unit& unit, int64_t elapsedMilliseconds) {
  if (HasTarget()) return SpecialAttack::ReachedHit(unit, elapsedMilliseconds);
  SearchTarget(unit);
  ShowAttackInterrupted(unit, ChargeBrokenOff);
  // Keeps the launch from going ahead without a target.
  return false;
}

void RamAttack::AttackLaunched(Unit& unit) { ShowAttackHitTarget(unit, 0, currentTarget); }

void RamAttack::Charge(Unit& unit, int64_t elapsedMilliseconds) {
  currentAttackElapsedMilliseconds += elapsedMilliseconds;
  // Has to come before the charge values are set, or they would overwrite the ones just restored.
  if (!HasTarget()) return AttackInterrupted(unit);
  unit.numbers.avoidancePriority.SetNewBaseStat(chargeStat->chargeAvoidancePriority);
  unit.numbers.movementSpeed.SetNewBaseStat(chargeStat->chargeMovementSpeed);
  unit.unitMovement->SetCurrentSpeed(unit, unit.numbers.movementSpeed);
  unit.unitMovement->overrideDeceleration = true;
  unit.unitMovement->ApproachTarget(unit, currentTarget);
  if (IsAtEnemyEnd(unit) || TargetWithin(unit, unit.numbers.attack.range)) AttackFinished(unit);
}

// At the end of the lane, it hits its target regardless of the distance.
void RamAttack::AttackFinished(Unit& unit) {
  // Damage comes first, while the unit is still alive to deal it.
  unit.unitDamage->ApplyDamage(0, unit, currentTarget);
  ShowAttackInterrupted(unit, Impact);
  unit.unitDeath->HandleDeath(unit);
}

void RamAttack::AttackInterrupted(Unit& unit) {
  unit.numbers.avoidancePriority.SetNewBaseStat(chargeStat->avoidancePriority);
  unit.numbers.movementSpeed.SetNewBaseStat(chargeStat->movementSpeed);
  unit.unitMovement->overrideDeceleration = false;
  // Leaves the charging phase; otherwise the next update would go straight back into Charge.
  currentAttackPhase = AttackPhase::StartTargetSearch;
  ShowAttackInterrupted(unit, ChargeBrokenOff);
}

}  // namespace battle
