/*
 * Runs the three heads on separate clocks and deals their damage. The main head shoots at its own
 * target, while a side head waits until an enemy stands in its cone and then hits everyone in it.
 * A head goes from approaching to starting to finishing and back through Rest. Its index also
 * selects its attack numbers and, in HydraDamage, its damage and effect.
 */
#include "battle/titans/hydra.h"

namespace battle {

bool HydraAttack::StepMain(Unit& unit, AttackerStatus& head, int64_t elapsedMilliseconds) {
  head.currentAttackElapsedMilliseconds += elapsedMilliseconds;
  const UnitNumbers::Attack& bite = unit.numbers.attacks[0];
  // The clock is not reset at the shot, so the duration counts from the start: untilDamage 400 and
  // duration 1000 leave 600 of rest.
  if (head.currentAttackPhase == AttackPhase::FinishingAttack) {
    Rest(head, bite.duration);
  } else if (head.currentAttackElapsedMilliseconds >= bite.untilDamage) {
    Shoot(unit, 0, *head.currentAttackTarget);
    ShowAttackHitTarget(unit, 0, head.currentAttackTarget);
    head.currentAttackPhase = AttackPhase::FinishingAttack;
  }
  return true;
}

bool HydraAttack::StepSide(Unit& unit, int index, AttackerStatus& head, int64_t elapsedMilliseconds) {
  const UnitNumbers::Attack& breath = unit.numbers.attacks[index];
  // The cone is rebuilt on each call from the current position and rotation, so the hit can reach
  // other enemies than those that triggered the breath.
  const auto enemiesInFront = [&] {
    const auto& hydra = TitanStatOf<HydraStat>(unit);
    coneSearch.SetParameters(unit.Position, breath.range, unit.Rotation,
                             index == 1 ? hydra.freezeConeMinAngle : hydra.burnConeMinAngle,
                             index == 1 ? hydra.freezeConeMaxAngle : hydra.burnConeMaxAngle);
    return EnemiesIn(unit, coneSearch);
  };
  switch (head.currentAttackPhase) {
    case AttackPhase::ApproachingTarget:
      if (enemiesInFront().begin() != nullptr) Start(unit, index, elapsedMilliseconds);
      break;
    case AttackPhase::StartingAttack:
      head.currentAttackElapsedMilliseconds += elapsedMilliseconds;
      if (head.currentAttackElapsedMilliseconds < breath.untilDamage) break;
      for (Unit& enemy : enemiesInFront()) unit.unitDamage->ApplyDamage(index, unit, &enemy);
      ShowAttackHitTarget(unit, index, nullptr);
      head.currentAttackPhase = AttackPhase::FinishingAttack;
      break;
    case AttackPhase::FinishingAttack:
      head.currentAttackElapsedMilliseconds += elapsedMilliseconds;
      Rest(head, breath.duration);
      break;
    default:
      // Any other phase only switches to approaching, so the first cone search waits for the next
      // step.
      head.currentAttackPhase = AttackPhase::ApproachingTarget;
  }
  return true;
}

void HydraAttack::Rest(AttackerStatus& head, int64_t attackDuration) {
  if (head.currentAttackElapsedMilliseconds < attackDuration) return;
  head.currentAttackPhase = AttackPhase::ApproachingTarget;
  // Time beyond the duration is dropped: 1050 of 1000 restarts at 0, not 50.
  head.currentAttackElapsedMilliseconds = 0;
}

// Breath damage is not credited to the hydra, so its victims do not count as killed by it.
void HydraDamage::ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) {
  const auto& stat = TitanStatOf<HydraStat>(unit);
  Unit& target = NeedTarget(unit, toUnit);
  const auto breathe = [&](int64_t damage) { target.unitLife->TakeDamage(target, unit.AdjustDamageDealt(damage)); };
  switch (damageIndex) {
    case 0:
      SimpleDamage::ApplyDamageBasedOnTargetType(unit, target);
      break;
    case 1:
      breathe(IsBuilding(target) ? stat.freezeDamageVsBuildings
              : IsTitan(target)  ? stat.freezeDamageVsTitans
                                 : stat.freezeDamage);
      break;
    case 2:
      breathe(stat.burnDamage);
      break;
    default:
      // Leaving here keeps other indices away from the effect array, which has three elements.
      return;
  }
  if (damageEffects[damageIndex]) damageEffects[damageIndex]->ApplyDamageEffect(unit, target);
}

}  // namespace battle
