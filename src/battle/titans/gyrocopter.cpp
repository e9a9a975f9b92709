/*
 * Gives each missile slot its own target and launches the slots one after another.
 * GyrocopterFindNearestEnemy proposes a target per slot, using the two verification passes of the
 * attack. Slot 0 leads: TargetFound moves the unit towards its target and ignores the others for
 * movement. Approach then starts all slots together, and Launch releases each one by its place in
 * the volley.
 */
#include "battle/titans/gyrocopter.h"

namespace battle {

bool GyrocopterAttacks::VerifyTargetObject(ISpatialObject* spatialObject) const {
  return IsBuilding(*AsUnit(spatialObject)) || MultipleRangedAttacks::VerifyTargetObject(spatialObject);
}

bool GyrocopterAttacks::VerifyTargetObjectSecondPass(Unit& unit) const {
  return IsTitan(unit) || VerifyTargetObject(&unit);
}

void GyrocopterAttacks::TargetFound(Unit& unit, int targetIndex, Unit* targetUnit) {
  if (attackerStatuses[targetIndex].currentAttackPhase > AttackPhase::ApproachingTarget) return;
  MultipleRangedAttacks::TargetFound(unit, targetIndex, targetUnit);
  if (targetIndex == 0 && targetUnit && !IsEnemyWithin(unit, unit.numbers.attack.range, *targetUnit))
    unit.unitMovement->ApproachTarget(unit, targetUnit);
}

void GyrocopterAttacks::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  if (!IsEnemyWithin(unit, unit.numbers.attack.range, *CurrentTarget())) return Restart(unit);
  if (!unit.unitMovement->Stop(unit)) return;
  for (size_t i = 0; i < attackerStatuses.size(); ++i) {
    if (Unit* target = attackerStatuses[i].currentAttackTarget) ShowAttackStarted(unit, int(i), target);
    // Slots without a target are started too, unannounced, so that all run on the same clock.
    Start(attackerStatuses[i], elapsedMilliseconds);
  }
}

void GyrocopterAttacks::Launch(Unit& unit, int64_t elapsedMilliseconds) {
  const int delay = TitanStatOf<GyrocopterStat>(unit).individualMissileDelay;
  const int count = static_cast<int>(attackerStatuses.size());
  for (int i = 0; i < count; ++i) {
    AttackerStatus& status = attackerStatuses[i];
    status.currentAttackElapsedMilliseconds += elapsedMilliseconds;
    // With 4 slots, untilDamage 500 and a delay of 100, slot 3 launches at 500 ms and slot 0 at
    // 800 ms.
    if (status.currentAttackPhase != AttackPhase::StartingAttack ||
        status.currentAttackElapsedMilliseconds < unit.numbers.attack.untilDamage + delay * (count - 1 - i))
      continue;
    // Set before the target is checked, so a missile whose target has died or left the range is
    // dropped instead of retried.
    status.currentAttackPhase = AttackPhase::FinishingAttack;
    Unit* target = status.currentAttackTarget;
    if (!IsAlive(target) || !IsEnemyWithin(unit, unit.numbers.attack.range, *target)) continue;
    const int degrees = int(unit.Rotation / 1000);
    const Vector2Fixed offset = unit.unitStats().attackStat->attacks[i].positionOffset;
    // Sines and cosines come in thousandths, so an offset.X of 2000 at 30 degrees, with a sine of
    // 500, gives 1000.
    unit.context->projectileFactory->SpawnProjectile(
        i, unit, *target, unit.unitStats().projectileStat->projectileVelocity,
        unit.Position + Vector2Fixed(offset.X * Trig::Sin(degrees) / 1000, offset.Y * Trig::Cos(degrees) / 1000));
  }
}

void GyrocopterFindNearestEnemy::Initialize(Unit& unit) {
  attacks = &Need<GyrocopterAttacks>(unit, unit.unitAttack, UnitComponent::Special);
}

Unit* GyrocopterFindNearestEnemy::Find(Unit& unit, int targetIndex) {
  const Vector2Fixed from = unit.Position + unit.unitStats().attackStat->attacks[targetIndex].positionOffset;
  const auto isBuilding = [](Unit& enemy) { return IsBuilding(enemy); };
  Unit* found = FindPriorityEnemy(
      unit, from, [&](Unit& enemy) { return attacks->VerifyTargetObject(&enemy); }, isBuilding);
  // Slot 0 may get a target out of range, because the unit flies towards it. The other slots need
  // one in range now, or fall back to the pass that also admits titans.
  if (targetIndex == 0) return found;
  if (found && unit.numbers.attack.range >= Vector2Fixed::Distance(unit.Position, found->Position) +
                                                unit.RadiusFixed / 2 + found->RadiusFixed / 2)
    return found;
  return FindPriorityEnemy(
      unit, from, [&](Unit& enemy) { return attacks->VerifyTargetObjectSecondPass(enemy); }, isBuilding);
}

}  // namespace battle
