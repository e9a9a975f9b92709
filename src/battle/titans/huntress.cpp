/*
 * Alternates ranged shots with series of dashes. Attack counts down the cooldown, and
 * AttackStarted picks a dash when the cooldown is over and a target that is not a building is
 * close, otherwise a shot. A dash does its damage in Spin, so the later hooks only restore the
 * layer and keep count of the series, while a shot is fired in AttackLaunched. The cooldown stays
 * at or below zero during a series, which lets one dash follow another.
 */
#include "battle/titans/huntress.h"

namespace battle {

void HuntressAttack::Initialize(Unit& unit) {
  huntressStat = &TitanStatOf<HuntressStat>(unit);
  spinCooldownRemaining = huntressStat->spinCoolDownDuration;
  const UnitNumbers::Attack& spin = unit.numbers.attacks[1];
  spinAttackMoveSpeed = Div(spin.range, spin.duration) * 1000;
}

void HuntressAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  spinCooldownRemaining -= elapsedMilliseconds;
  SpecialAttack::Attack(unit, elapsedMilliseconds);
}

int64_t HuntressAttack::Range(const Unit& unit) const { return unit.numbers.attacks[0].range; }

void HuntressAttack::AttackStarted(Unit& unit) {
  const bool spins =
      spinCooldownRemaining <= 0 && !IsBuilding(*currentTarget) && TargetWithin(unit, unit.numbers.attacks[1].range);
  activeAttackType = spins ? ActiveAttackType::Spin : ActiveAttackType::Ranged;
  if (spins) return Spin(unit);
  // A shot refills the series but leaves the cooldown alone, so the next attack can still be a
  // dash.
  spinAttacksRemaining = huntressStat->maxSpinAttacks;
  ShowAttackStarted(unit, 0, currentTarget);
}

// All enemies on the path take damage at the start of the dash. The dash is a forced movement, so the attack is not
// updated while it lasts.
void HuntressAttack::Spin(Unit& unit) {
  const UnitNumbers::Attack& spin = unit.numbers.attacks[1];
  --spinAttacksRemaining;
  ChooseRandomTargetInSpinRange(unit);
  unit.MoveToWispLayer();
  const Vector2Fixed direction = (currentTarget->Position - unit.Position).Normalized();
  // Both ends are fixed before the forced movement starts, so the damage line does not depend on
  // how the unit moves.
  const Vector2Fixed from = unit.Position, to = from + direction * spin.range;
  // The dash lasts only for the rest of the attack: a duration of 300 with 50 elapsed gives 250.
  unit.unitMovement->ForceMovement(unit, spin.duration - currentAttackElapsedMilliseconds,
                                   direction * spinAttackMoveSpeed);
  ShowAttackStarted(unit, 1, currentTarget);
  DamageUnitsInLine(unit, from, to);
}

// Chooses from all enemies in range. If a building is chosen, it stays the target.
void HuntressAttack::ChooseRandomTargetInSpinRange(Unit& unit) {
  RandomPick pick(unit);
  for (Unit& enemy : EnemiesAround(unit, overlapCircle, unit.numbers.attacks[1].range))
    if (pick.Takes() && !IsBuilding(*currentTarget)) currentTarget = &enemy;
}

void HuntressAttack::DamageUnitsInLine(Unit& unit, Vector2Fixed from, Vector2Fixed to) {
  const int64_t length = unit.numbers.attacks[1].range;
  // The stat named as a splash radius serves as the width of the line here.
  const int64_t width = DamageStatOf<MultiDamageStat>(unit).secondarySplashRadius;
  AimLine(rectangleSearch, from, Vector2Fixed::Heading(from, to), length, width);
  for (Unit& enemy : EnemiesIn(unit, rectangleSearch)) SimpleDamage::ApplyDamageBasedOnTargetType(unit, enemy);
}

bool HuntressAttack::ReachedHit(Unit& unit, int64_t) {
  return activeAttackType == ActiveAttackType::Spin ||
         currentAttackElapsedMilliseconds >= unit.numbers.attacks[0].untilDamage;
}

void HuntressAttack::AttackLaunched(Unit& unit) {
  if (activeAttackType == ActiveAttackType::Spin) return;
  Shoot(unit, 0, *currentTarget);
  ShowAttackHitTarget(unit, 0, currentTarget);
}

bool HuntressAttack::ReachedEnd(Unit& unit, int64_t) {
  return activeAttackType == ActiveAttackType::Spin ||
         currentAttackElapsedMilliseconds >= unit.numbers.attacks[0].duration;
}

void HuntressAttack::AttackFinished(Unit& unit) {
  if (activeAttackType != ActiveAttackType::Spin) return;
  // With maxSpinAttacks 3, a refilled series counts 2, 1, 0, and the cooldown restarts after the
  // third dash.
  if (spinAttacksRemaining < 1) {
    spinCooldownRemaining = huntressStat->spinCoolDownDuration;
    spinAttacksRemaining = huntressStat->maxSpinAttacks;
  }
  StopSpinAttack(unit);
}

void HuntressAttack::AttackInterrupted(Unit& unit) {
  // An interrupted dash has already been counted, and the cooldown is not restarted here.
  if (activeAttackType == ActiveAttackType::Spin) StopSpinAttack(unit);
}

void HuntressAttack::StopSpinAttack(Unit& unit) {
  unit.MoveToDefaultLayer();
  ShowAttackHitTarget(unit, 1, currentTarget);
}

}  // namespace battle
