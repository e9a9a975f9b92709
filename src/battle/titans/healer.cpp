#include "battle/titans/healer.h"

#include "shared_data/rules/enums.h"

namespace battle {
namespace {

bool IsDamaged(const Unit& unit) { return unit.unitLife->currentLifeFraction() < 1000; }

const HealerSearchStatModifier& Sight(const Unit& unit) { return TargetSearchStatOf<HealerSearchStatModifier>(unit); }

bool IsAllyWithinHealRange(const Unit& unit, Unit& target) {
  return SpatialPartition::ValidObjectInRadius(unit.Position, MultipleAttack(unit).attackRanges[0], &target,
                                               Sight(unit).allyVerificationPredicate);
}

}  // namespace

void HealerAttack::Initialize(Unit& unit) {
  const auto& stat = TitanStatOf<HealerStat>(unit);
  retreatPosition = FromOwnSide(unit, {stat.retreatPointX, stat.retreatPointY});
  attackerStatuses.resize(stat.healTargetCount);
  isMeleeTarget = {ObjectFlags::Enemy(unit.playerIndex()) | ObjectFlags::OnGround};
}

bool HealerAttack::VerifyHealTargetObject(Unit& ally) const {
  return ally.Alive && !IsBuilding(ally) && ally.unitStats().unitId != UnitId::Healer && VerifyTargetObject(&ally);
}

bool HealerAttack::VerifyMeleeTargetObject(const Unit& enemy) const {
  return isMeleeTarget(enemy.objectFlags()) && !IsBuilding(enemy);
}

void HealerAttack::TargetFound(Unit& unit, int targetIndex, Unit* targetUnit) {
  AttackerStatus& status = attackerStatuses[targetIndex];
  if (status.currentAttackPhase > AttackPhase::ApproachingTarget) return;
  if (targetIndex != 0 && activeAttackType == ActiveAttackType::Melee) return;
  status.currentAttackTarget = targetUnit;
  status.currentAttackPhase = AttackPhase::ApproachingTarget;
  if (targetIndex != 0) return;
  if (!targetUnit) {
    unit.unitMovement->ApproachPosition(unit, retreatPosition);
    return;
  }
  if (targetUnit->playerIndex() == unit.playerIndex()) {
    activeAttackType = ActiveAttackType::Heal;
  } else {
    activeAttackType = ActiveAttackType::Melee;
    for (size_t i = 1; i < attackerStatuses.size(); ++i) {
      attackerStatuses[i].currentAttackTarget = nullptr;
      attackerStatuses[i].currentAttackPhase = AttackPhase::WaitingForTarget;
    }
  }
  if (IsAllyWithinHealRange(unit, *targetUnit))
    unit.unitMovement->ApproachPosition(unit, unit.Position);
  else
    unit.unitMovement->ApproachTarget(unit, targetUnit);
}

void HealerAttack::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  Unit* target = CurrentTarget();
  if (activeAttackType == ActiveAttackType::Melee) {
    if (!IsEnemyWithin(unit, MultipleAttack(unit).attackRanges[1], *target)) return Restart(unit);
    if (!unit.unitMovement->Stop(unit)) return;
    ShowAttackStarted(unit, int(attackerStatuses.size()), target);
    Start(attackerStatuses[0], elapsedMilliseconds);
  } else {
    if (!IsAllyWithinHealRange(unit, *target)) return Restart(unit);
    if (!unit.unitMovement->Stop(unit)) return;
    if (!IsDamaged(*target)) return Restart(unit);
    for (size_t i = 0; i < attackerStatuses.size(); ++i) {
      Unit* ally = attackerStatuses[i].currentAttackTarget;
      if (ally && IsDamaged(*ally)) ShowAttackStarted(unit, int(i), ally);
      Start(attackerStatuses[i], elapsedMilliseconds);
    }
  }
}

void HealerAttack::Launch(Unit& unit, int64_t elapsedMilliseconds) {
  const MultipleAttackStatModifier& stat = MultipleAttack(unit);
  for (size_t i = 0; i < attackerStatuses.size(); ++i) {
    AttackerStatus& status = attackerStatuses[i];
    status.currentAttackElapsedMilliseconds += elapsedMilliseconds;
    Unit* target = status.currentAttackTarget;
    if (!target) continue;
    if (i == 0 && activeAttackType == ActiveAttackType::Melee) {
      if (status.currentAttackElapsedMilliseconds < stat.durationsUntilDamage[1]) continue;
      if (IsEnemyWithin(unit, stat.attackRanges[1], *target)) {
        unit.unitDamage->ApplyDamage(1, unit, target);
        ShowAttackHitTarget(unit, int(attackerStatuses.size()), target);
      }
    } else {
      if (status.currentAttackElapsedMilliseconds < stat.durationsUntilDamage[0]) continue;
      unit.unitDamage->ApplyDamage(0, unit, target);
      ShowAttackHitTarget(unit, int(i), target);
    }
    status.currentAttackPhase = AttackPhase::FinishingAttack;
  }
}

void HealerFindNearestAlly::Initialize(Unit& unit) {
  attack = &Need<HealerAttack>(unit, unit.unitAttack, UnitComponent::Special);
}

Unit* HealerFindNearestAlly::Find(Unit& unit, int targetIndex) {
  const SpatialPartition& grid = *unit.context->spatialPartition;
  const HealerSearchStatModifier& sight = Sight(unit);
  const MultipleAttackStatModifier& stat = MultipleAttack(unit);
  if (targetIndex == 0) {
    const auto isMeleeTarget = [&](ISpatialObject* object) { return attack->VerifyMeleeTargetObject(*AsUnit(object)); };
    if (ISpatialObject* enemy = grid.GetNearestObjectInRadius(unit.Position, stat.attackRanges[1],
                                                              sight.targetVerificationPredicate, isMeleeTarget))
      return AsUnit(enemy);
  }
  const int64_t radius = targetIndex == 0 ? sight.targetSearchRadius : stat.attackRanges[0];
  const int64_t priorityRadius = targetIndex == 0 ? sight.prioritySearchRadius : stat.attackRanges[0];
  return AsUnit(grid.GetNearestObjectInRadiusPriority(
      unit.Position, radius, sight.allyVerificationPredicate,
      [&](ISpatialObject* object) { return attack->VerifyHealTargetObject(*AsUnit(object)); }, priorityRadius,
      [](ISpatialObject* object) { return IsDamaged(*AsUnit(object)); }));
}

}  // namespace battle
