/*
 * Slot 0 of attackerStatuses decides what the healer does. HealerFindNearestAlly offers it an
 * enemy in melee range first and otherwise an ally, and TargetFound sets activeAttackType from the
 * side that target is on. Approach then stops the unit and starts the slots, and Launch counts
 * each slot's time and applies the heal or the strike. The other slots hold further allies to heal
 * and are cleared when slot 0 turns to melee.
 */
#include "battle/titans/healer.h"

#include "catalogue/units.h"

namespace battle {
namespace {

// A life fraction of 1000 counts as full, so 999 is already damaged.
bool IsDamaged(const Unit& unit) { return unit.unitLife->currentLifeFraction() < 1000; }

const HealerSearchStat& Sight(const Unit& unit) { return TargetSearchStatOf<HealerSearchStat>(unit); }

bool IsAllyWithinHealRange(const Unit& unit, Unit& target) {
  return SpatialPartition::ValidObjectInRadius(unit.Position, unit.numbers.attacks[0].range, &target,
                                               Sight(unit).allyVerificationPredicate);
}

}  // namespace

void HealerAttack::Initialize(Unit& unit) {
  const auto& stat = TitanStatOf<HealerStat>(unit);
  retreatPosition = FromOwnSide(unit, {stat.retreatPointX, stat.retreatPointY});
  // healTargetCount is at least 1, so slot 0 exists. With 3 slots the heals use the visual indices
  // 0 to 2 and the melee strike uses 3, the slot count.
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
  // A slot that is past approaching keeps its target, so a late search result can't change an
  // attack in progress.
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
    // Launch skips slots without a target, so clearing them keeps allies from being healed during
    // a strike.
    for (size_t i = 1; i < attackerStatuses.size(); ++i) {
      attackerStatuses[i].currentAttackTarget = nullptr;
      attackerStatuses[i].currentAttackPhase = AttackPhase::WaitingForTarget;
    }
  }
  // In range the goal is the unit's own position, so it is not sent any closer.
  if (IsAllyWithinHealRange(unit, *targetUnit))
    unit.unitMovement->ApproachPosition(unit, unit.Position);
  else
    unit.unitMovement->ApproachTarget(unit, targetUnit);
}

void HealerAttack::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  Unit* target = CurrentTarget();
  if (activeAttackType == ActiveAttackType::Melee) {
    if (!IsEnemyWithin(unit, unit.numbers.attacks[1].range, *target)) return Restart(unit);
    if (!unit.unitMovement->Stop(unit)) return;
    ShowAttackStarted(unit, int(attackerStatuses.size()), target);
    Start(attackerStatuses[0], elapsedMilliseconds);
  } else {
    if (!IsAllyWithinHealRange(unit, *target)) return Restart(unit);
    if (!unit.unitMovement->Stop(unit)) return;
    // Only slot 0 has to be damaged for a volley to start. The other slots are started too, but
    // show it only for a damaged ally.
    if (!IsDamaged(*target)) return Restart(unit);
    for (size_t i = 0; i < attackerStatuses.size(); ++i) {
      Unit* ally = attackerStatuses[i].currentAttackTarget;
      if (ally && IsDamaged(*ally)) ShowAttackStarted(unit, int(i), ally);
      Start(attackerStatuses[i], elapsedMilliseconds);
    }
  }
}

void HealerAttack::Launch(Unit& unit, int64_t elapsedMilliseconds) {
  const std::vector<UnitNumbers::Attack>& attacks = unit.numbers.attacks;
  for (size_t i = 0; i < attackerStatuses.size(); ++i) {
    AttackerStatus& status = attackerStatuses[i];
    // Each slot has its own clock. With untilDamage 400, a slot at 350 that gains 50 acts in this
    // frame.
    status.currentAttackElapsedMilliseconds += elapsedMilliseconds;
    Unit* target = status.currentAttackTarget;
    if (!target) continue;
    if (i == 0 && activeAttackType == ActiveAttackType::Melee) {
      if (status.currentAttackElapsedMilliseconds < attacks[1].untilDamage) continue;
      // An enemy that has left melee range is not hit, yet the slot still moves on to
      // FinishingAttack. Heals have no such range check here.
      if (IsEnemyWithin(unit, attacks[1].range, *target)) {
        unit.unitDamage->ApplyDamage(1, unit, target);
        ShowAttackHitTarget(unit, int(attackerStatuses.size()), target);
      }
    } else {
      if (status.currentAttackElapsedMilliseconds < attacks[0].untilDamage) continue;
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
  const HealerSearchStat& sight = Sight(unit);
  const std::vector<UnitNumbers::Attack>& attacks = unit.numbers.attacks;
  if (targetIndex == 0) {
    const auto isMeleeTarget = [&](ISpatialObject* object) { return attack->VerifyMeleeTargetObject(*AsUnit(object)); };
    if (ISpatialObject* enemy =
            grid.GetNearestObjectInRadius(unit.Position, attacks[1].range, unit.Foes(), isMeleeTarget))
      return AsUnit(enemy);
  }
  // Slot 0 may walk to its target and so has its own search radius. The others look within heal
  // range, as the unit does not move for them.
  const int64_t radius = targetIndex == 0 ? unit.numbers.targetSearchRadius : attacks[0].range;
  const int64_t priorityRadius = targetIndex == 0 ? sight.prioritySearchRadius : attacks[0].range;
  return AsUnit(grid.GetNearestObjectInRadiusPriority(
      unit.Position, radius, sight.allyVerificationPredicate,
      [&](ISpatialObject* object) { return attack->VerifyHealTargetObject(*AsUnit(object)); }, priorityRadius,
      [](ISpatialObject* object) { return IsDamaged(*AsUnit(object)); }));
}

}  // namespace battle
