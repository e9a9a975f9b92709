#include "battle/titans/hydra.h"

#include "battle/simulation/context/target_search_limiter.h"

namespace battle {

void HydraAttack::OptionalTargetFound(Unit& unit, int targetIndex, Unit* targetUnit) {
  optionalTargetSearchScheduled = false;
  TargetFound(unit, targetIndex, targetUnit);
}

void HydraAttack::OnAttackSuspended(Unit& unit) {
  InterruptAttacks(unit);
  optionalTargetSearchScheduled = false;
}

bool HydraAttack::StepMain(Unit& unit, AttackerStatus& head, int64_t elapsedMilliseconds) {
  const auto& stat = MultipleAttack(unit);
  switch (head.currentAttackPhase) {
    case AttackPhase::StartTargetSearch:
      if (IsHeld(unit)) return false;
      Search(unit, 0);
      break;
    case AttackPhase::WaitingForTarget:
      break;
    case AttackPhase::ApproachingTarget:
      if (!IsAlive(head.currentAttackTarget)) {
        Search(unit, 0);
        return false;
      }
      if (IsEnemyWithin(unit, stat.attackRanges[0], *head.currentAttackTarget)) {
        if (!unit.unitMovement->Stop(unit)) break;
        head.currentAttackElapsedMilliseconds = elapsedMilliseconds;
        ShowAttackStarted(unit, 0, head.currentAttackTarget);
        head.currentAttackPhase = AttackPhase::StartingAttack;
      } else if (!optionalTargetSearchScheduled) {
        optionalTargetSearchScheduled = true;
        unit.context->targetSearchLimiter->ScheduleOptionalTargetSearch(unit, 0);
      }
      break;
    case AttackPhase::StartingAttack:
      head.currentAttackElapsedMilliseconds += elapsedMilliseconds;
      if (head.currentAttackElapsedMilliseconds < stat.durationsUntilDamage[0]) break;
      Shoot(unit, 0, *head.currentAttackTarget);
      ShowAttackHitTarget(unit, 0, head.currentAttackTarget);
      head.currentAttackPhase = AttackPhase::FinishingAttack;
      break;
    case AttackPhase::FinishingAttack:
      head.currentAttackElapsedMilliseconds += elapsedMilliseconds;
      if (head.currentAttackElapsedMilliseconds < stat.attackDurations[0]) break;
      head.currentAttackPhase = AttackPhase::ApproachingTarget;
      head.currentAttackElapsedMilliseconds = 0;
      break;
  }
  return true;
}

bool HydraAttack::StepSide(Unit& unit, int index, AttackerStatus& head, int64_t elapsedMilliseconds) {
  const auto& stat = MultipleAttack(unit);
  const auto before = [&] {
    const auto& hydra = TitanStatOf<HydraStat>(unit);
    coneSearch.SetParameters(unit.Position, stat.attackRanges[index], unit.Rotation,
                             index == 1 ? hydra.freezeConeMinAngle : hydra.burnConeMinAngle,
                             index == 1 ? hydra.freezeConeMaxAngle : hydra.burnConeMaxAngle);
    return EnemiesIn(unit, coneSearch);
  };
  switch (head.currentAttackPhase) {
    case AttackPhase::StartTargetSearch:
      if (IsHeld(unit)) return false;
      head.currentAttackPhase = AttackPhase::ApproachingTarget;
      break;
    case AttackPhase::WaitingForTarget:
      head.currentAttackPhase = AttackPhase::ApproachingTarget;
      break;
    case AttackPhase::ApproachingTarget:
      if (before().begin() == nullptr) break;
      ShowAttackStarted(unit, index, nullptr);
      head.currentAttackPhase = AttackPhase::StartingAttack;
      head.currentAttackElapsedMilliseconds = elapsedMilliseconds;
      break;
    case AttackPhase::StartingAttack:
      head.currentAttackElapsedMilliseconds += elapsedMilliseconds;
      if (head.currentAttackElapsedMilliseconds < stat.durationsUntilDamage[index]) break;
      for (Unit& enemy : before()) unit.unitDamage->ApplyDamage(index, unit, &enemy);
      ShowAttackHitTarget(unit, index, nullptr);
      head.currentAttackPhase = AttackPhase::FinishingAttack;
      break;
    case AttackPhase::FinishingAttack:
      head.currentAttackElapsedMilliseconds += elapsedMilliseconds;
      if (head.currentAttackElapsedMilliseconds < stat.attackDurations[index]) break;
      head.currentAttackTarget = nullptr;
      head.currentAttackPhase = AttackPhase::ApproachingTarget;
      head.currentAttackElapsedMilliseconds = 0;
      break;
  }
  return true;
}

// Breath is nobody's attack: its victims do not credit the hydra with their death.
void HydraDamage::ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) {
  const auto& stat = TitanStatOf<HydraStat>(unit);
  const auto breathe = [&](int64_t damage) { toUnit->unitLife->TakeDamage(*toUnit, unit.AdjustDamageDealt(damage)); };
  switch (damageIndex) {
    case 0:
      SimpleDamage::ApplyDamageBasedOnTargetType(unit, *toUnit);
      break;
    case 1:
      breathe(IsBuilding(*toUnit) ? stat.freezeDamageVsBuildings
              : IsTitan(*toUnit)  ? stat.freezeDamageVsTitans
                                  : stat.freezeDamage);
      break;
    case 2:
      breathe(stat.burnDamage);
      break;
    default:
      return;
  }
  if (damageEffects[damageIndex]) damageEffects[damageIndex]->ApplyDamageEffect(unit, *toUnit);
}

}  // namespace battle
