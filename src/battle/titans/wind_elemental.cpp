/*
 * Switches a titan between a ranged shot and a whirlwind that first pulls troops in and then
 * damages the enemies around it. Approach chooses the attack and stores it in currentAttackIndex,
 * which the later steps use to pick their timing and effect. The projectile leaves its timing to
 * SpecialAttack. The whirlwind passes through two index values, so that the pull and the damage
 * happen at different times of one attack.
 */
#include "battle/titans/wind_elemental.h"

namespace battle {

void WindElementalAttack::Initialize(Unit& unit) { windElementalStat = &TitanStatOf<WindElementalStat>(unit); }

void WindElementalAttack::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  if (!HasTarget()) return SearchTarget(unit);
  // The whirlwind is checked before range and movement: it needs neither a target within range nor
  // a successful stop.
  if (ShouldWhirlwindTrigger(unit)) {
    currentAttackIndex = Whirlwind;
    // The changed priority lasts for the whirlwind; AttackFinished sets the unit's own value
    // again.
    unit.SetAvoidancePriority(0);
    return Start(unit, elapsedMilliseconds);
  }
  if (!TargetWithin(unit, Range(unit))) return SearchOptionalTarget(unit);
  if (!unit.unitMovement->Stop(unit)) return;
  currentAttackIndex = Projectile;
  Start(unit, elapsedMilliseconds);
}

bool WindElementalAttack::ShouldWhirlwindTrigger(Unit& unit) {
  int count = 0;
  // Buildings are not counted. With a required count of 3, the loop ends at the third other enemy.
  for (Unit& enemy : EnemiesAround(unit, overlapCircle, windElementalStat->whirlwindTriggerRadius))
    if (!IsBuilding(enemy) && ++count >= windElementalStat->whirlwindUnitCountRequired) return true;
  return false;
}

void WindElementalAttack::AttackStarted(Unit& unit) { ShowAttackStarted(unit, currentAttackIndex, currentTarget); }

bool WindElementalAttack::ReachedHit(Unit& unit, int64_t elapsedMilliseconds) {
  const WindElementalStat& stat = *windElementalStat;
  switch (currentAttackIndex) {
    case Whirlwind:
      if (currentAttackElapsedMilliseconds >= stat.whirlwindKnockinWindupDuration) {
        ApplyWhirlwindKnockin(unit);
        // Moving on to the next index makes the pull happen once, although this method is asked
        // repeatedly.
        currentAttackIndex = WhirlwindAfterPull;
      }
      return false;
    case WhirlwindAfterPull:
      // All times count from the start of the attack. With a windup of 300, a knockback of 200 and
      // a damage windup of 100, the pull comes at 300 and the damage at 600.
      return currentAttackElapsedMilliseconds >= stat.whirlwindKnockinWindupDuration +
                                                     unit.unitStats().knockbackStat->knockbackDuration +
                                                     stat.whirlwindDamageWindupDuration;
    default:
      return SpecialAttack::ReachedHit(unit, elapsedMilliseconds);
  }
}

// Only pulls in troops.
void WindElementalAttack::ApplyWhirlwindKnockin(Unit& unit) {
  const KnockbackStat& knockback = *unit.unitStats().knockbackStat;
  for (Unit& enemy : EnemiesAround(unit, overlapCircle, windElementalStat->whirlwindKnockinRadius))
    if (enemy.Alive && IsTroop(enemy))
      enemy.unitMovement->ForceMovement(enemy, knockback.knockbackDuration,
                                        (unit.Position - enemy.Position).Normalized() * knockback.knockbackVelocity);
}

void WindElementalAttack::AttackLaunched(Unit& unit) {
  if (currentAttackIndex == Projectile) {
    Shoot(unit, 0, *currentTarget);
    return;
  }
  // The index is WhirlwindAfterPull by now, so this shows a different visual from the one in
  // AttackStarted.
  ShowAttackStarted(unit, currentAttackIndex, currentTarget);
  for (Unit& enemy : EnemiesAround(unit, overlapCircle, windElementalStat->whirlwindDamageRadius))
    SimpleDamage::ApplyDamageBasedOnTargetType(unit, enemy);
}

bool WindElementalAttack::ReachedEnd(Unit& unit, int64_t elapsedMilliseconds) {
  return currentAttackIndex == Projectile
             ? SpecialAttack::ReachedEnd(unit, elapsedMilliseconds)
             : currentAttackElapsedMilliseconds >= windElementalStat->whirlwindAttackDuration;
}

void WindElementalAttack::AttackFinished(Unit& unit) { unit.SetAvoidancePriority(unit.numbers.avoidancePriority); }

void WindElementalAttack::AttackInterrupted(Unit& unit) { ShowAttackInterrupted(unit, currentAttackIndex); }

}  // namespace battle
