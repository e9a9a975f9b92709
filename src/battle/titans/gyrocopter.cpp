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
  if (targetIndex == 0 && targetUnit && !IsEnemyWithin(unit, SingleAttack(unit).attackRange, *targetUnit))
    unit.unitMovement->ApproachTarget(unit, targetUnit);
}

void GyrocopterAttacks::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  if (!IsEnemyWithin(unit, SingleAttack(unit).attackRange, *CurrentTarget())) return Restart(unit);
  if (!unit.unitMovement->Stop(unit)) return;
  for (size_t i = 0; i < attackerStatuses.size(); ++i) {
    if (Unit* target = attackerStatuses[i].currentAttackTarget) ShowAttackStarted(unit, int(i), target);
    Start(attackerStatuses[i], elapsedMilliseconds);
  }
}

void GyrocopterAttacks::Launch(Unit& unit, int64_t elapsedMilliseconds) {
  const auto& stat = AttackStatOf<GyrocopterAttackStatModifier>(unit);
  for (int i = 0; i < stat.numberOfAttacks; ++i) {
    AttackerStatus& status = attackerStatuses[i];
    status.currentAttackElapsedMilliseconds += elapsedMilliseconds;
    if (status.currentAttackPhase != AttackPhase::StartingAttack ||
        status.currentAttackElapsedMilliseconds <
            stat.durationUntilDamage + stat.missileLaunchDelay * (stat.numberOfAttacks - 1 - i))
      continue;
    status.currentAttackPhase = AttackPhase::FinishingAttack;
    Unit* target = status.currentAttackTarget;
    if (!IsAlive(target) || !IsEnemyWithin(unit, stat.attackRange, *target)) continue;
    const int degrees = int(unit.Rotation / 1000);
    const Vector2Fixed offset = stat.attackPositionOffsets[i];
    unit.context->projectileFactory->SpawnProjectile(
        i, unit, *target, unit.unitStatsModifier.projectileStat->projectileVelocity,
        unit.Position + Vector2Fixed(offset.X * Trig::Sin(degrees) / 1000, offset.Y * Trig::Cos(degrees) / 1000));
  }
}

void GyrocopterFindNearestEnemy::Initialize(Unit& unit) {
  attacks = &Need<GyrocopterAttacks>(unit, unit.unitAttack, UnitComponent::Special);
}

Unit* GyrocopterFindNearestEnemy::Find(Unit& unit, int targetIndex) {
  const MultipleAttackStatModifier& stat = MultipleAttack(unit);
  const Vector2Fixed from = unit.Position + stat.attackPositionOffsets[targetIndex];
  const auto isBuilding = [](Unit& enemy) { return IsBuilding(enemy); };
  Unit* found = FindPriorityEnemy(
      unit, from, [&](Unit& enemy) { return attacks->VerifyTargetObject(&enemy); }, isBuilding);
  if (targetIndex == 0) return found;
  if (found && stat.attackRange >= Vector2Fixed::Distance(unit.Position, found->Position) + unit.RadiusFixed / 2 +
                                       found->RadiusFixed / 2)
    return found;
  return FindPriorityEnemy(
      unit, from, [&](Unit& enemy) { return attacks->VerifyTargetObjectSecondPass(enemy); }, isBuilding);
}

}  // namespace battle
