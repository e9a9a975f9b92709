/*
 * Deals one burst of damage around the unit on the first call and then runs the usual phases of a
 * special attack. Each approach with a target picks either a random enemy in range or a random
 * direction, turns the unit that way and starts the strike. The strike itself hits whatever stands
 * in a line along the unit's rotation at that moment; the chosen target only steers the facing and
 * is passed to the visual.
 */
#include "battle/titans/tentacle.h"

namespace battle {
namespace {

constexpr int MinimumFacingDistance = 100;

}  // namespace

void TentacleAttack::Initialize(Unit& unit) { tentacleStat = &TitanStatOf<TentacleStat>(unit); }

void TentacleAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  if (!spawnDamagePending) return SpecialAttack::Attack(unit, elapsedMilliseconds);
  // Cleared before the damage is dealt, so the burst happens once. This call does not reach the
  // base class, so its elapsed time does not count towards the attack phases.
  spawnDamagePending = false;
  DamageUnitsInRadius(unit, Range(unit));
}

// Known quirk: each random direction overrides the facing once more, so a later target may not restore the original
// facing.
void TentacleAttack::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  if (WaitsForFirstAttack(unit, elapsedMilliseconds)) return;
  if (!HasTarget()) return SearchTarget(unit);
  RandomSystem& random = unit.context->randomSystem;
  // If the first draw already decides for a random direction, no enemy is chosen and currentTarget
  // stays as it was. The same branch is the fallback when no enemy is in range. The order of the
  // draws matters, as they share one generator.
  if (random.genrand_intToN(1000) <= tentacleStat->chanceForRandDirection ||
      !ChooseRandomTargetInRange(unit, Range(unit))) {
    const int angle = random.genrand_intToN(360);
    unit.OverwriteFacingVerb(&seekPointFacing);
    unit.SetSeekPoint(unit.Position + Vector2Fixed(Trig::Cos(angle), Trig::Sin(angle)), MinimumFacingDistance);
  }
  // There is no range check before the start: the tentacle strikes even if its target is too far
  // away.
  Start(unit, elapsedMilliseconds);
}

bool TentacleAttack::ChooseRandomTargetInRange(Unit& unit, int64_t radius) {
  RandomPick pick(unit);
  bool found = false;
  for (Unit& enemy : EnemiesAround(unit, overlapCircle, radius)) {
    // With three enemies, the first is always taken, the second replaces it with a chance of 1/2
    // and the third with 1/3, so each ends up chosen with 1/3. The loop must therefore run to the
    // end, and the last one taken determines both target and facing.
    if (!pick.Takes()) continue;
    currentTarget = &enemy;
    unit.RevertFacingVerb(&seekPointFacing);
    unit.SetSeekOther(&enemy, MinimumFacingDistance);
    found = true;
  }
  return found;
}

void TentacleAttack::AttackStarted(Unit& unit) { ShowAttackStarted(unit, 0, currentTarget); }

void TentacleAttack::AttackLaunched(Unit& unit) {
  DamageUnitsInLine(unit);
  ShowAttackHitTarget(unit, 0, currentTarget);
}

void TentacleAttack::AttackInterrupted(Unit& unit) { ShowAttackInterrupted(unit, 0); }

void TentacleAttack::DamageUnitsInLine(Unit& unit) {
  const auto& line = *unit.unitStats().damageStat;
  const KnockbackStat& knockback = *unit.unitStats().knockbackStat;
  AimLine(rectangleSearch, unit.Position, unit.Rotation, line.lineLength, line.lineWidth);
  for (Unit& enemy : EnemiesIn(unit, rectangleSearch)) {
    const bool isSpellImmune = enemy.numbers.isSpellImmune;
    // Three cases: units other than troops take damage without a push, and none if they are immune
    // to spells; immune troops are only pushed; other troops get both.
    if (!IsTroop(enemy)) {
      if (!isSpellImmune) SimpleDamage::ApplyDamageBasedOnTargetType(unit, enemy);
    } else if (isSpellImmune) {
      // Known quirk: the enemy is pushed, but the tentacle is interrupted and its visual notified.
      enemy.unitMovement->ForceMovement(unit, knockback.knockbackDuration,
                                        OutOfLine(unit, enemy).Normalized() * knockback.knockbackVelocity);
    } else {
      SimpleDamage::ApplyDamageKnockbackBasedOnTargetType(
          unit, enemy, OutOfLine(unit, enemy), int(knockback.knockbackVelocity), int(knockback.knockbackDuration));
    }
  }
}

void TentacleAttack::DamageUnitsInRadius(Unit& unit, int64_t radius) {
  const KnockbackStat& knockback = *unit.unitStats().knockbackStat;
  // Here the push goes outwards from the unit, not sideways as in the line, and enemies immune to
  // spells are left out entirely.
  for (Unit& enemy : EnemiesAround(unit, overlapCircle, radius))
    if (!enemy.numbers.isSpellImmune)
      SimpleDamage::ApplyDamageKnockbackBasedOnTargetType(unit, enemy, (enemy.Position - unit.Position).Normalized(),
                                                          int(knockback.knockbackVelocity),
                                                          int(knockback.knockbackDuration));
}

}  // namespace battle
