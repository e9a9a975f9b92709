/*
 * Chooses between a throw, a light strike and the regeneration of the weapon, based on whether the
 * weapon is held and how long it has been gone. Approach decides whether an attack can start,
 * AttackStarted fixes its type, and the later hooks read that type for their times and effects.
 * The weapon changes hands only at the hit, so an attack that ends before its hit leaves both the
 * weapon and the cooldown as they were.
 */
#include "battle/titans/titan_killer.h"

namespace battle {

void TitanKillerAttack::Initialize(Unit& unit) { titanKillerStat = &TitanStatOf<TitanKillerStat>(unit); }

void TitanKillerAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  // Added before the phases run, so that Approach already sees the time of this frame.
  if (!hasRangedWeapon) weaponCooldownTime += elapsedMilliseconds;
  SpecialAttack::Attack(unit, elapsedMilliseconds);
}

void TitanKillerAttack::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  if (!HasTarget()) return SearchTarget(unit);
  // A throw needs a titan in range, which then replaces the current target. Regeneration needs
  // only the elapsed cooldown, wherever the target is.
  const bool startsFromAfar =
      hasRangedWeapon ? SearchForTitan(unit) : weaponCooldownTime >= titanKillerStat->weaponCooldownDuration;
  // Without either of these, the target must be within the range of the light strike.
  if (!startsFromAfar && !TargetWithin(unit, unit.numbers.attacks[0].range)) return SearchOptionalTarget(unit);
  if (unit.unitMovement->Stop(unit)) Start(unit, elapsedMilliseconds);
}

// Targets a random titan within throwing range, including flying ones.
bool TitanKillerAttack::SearchForTitan(Unit& unit) {
  const FlagCheck isEnemy{ObjectFlags::Enemy(unit.playerIndex()) | ObjectFlags::OnGround | ObjectFlags::InAir};
  RandomPick pick(unit);
  bool found = false;
  // Index 2 is the value of Ranged, so this is the range of the throw.
  for (Unit& enemy : UnitsAround(unit, overlapCircle, unit.numbers.attacks[2].range, isEnemy)) {
    if (!IsTitan(enemy) || !pick.Takes()) continue;
    currentTarget = &enemy;
    found = true;
  }
  return found;
}

void TitanKillerAttack::AttackStarted(Unit& unit) {
  if (hasRangedWeapon && IsTitan(*currentTarget))
    activeAttackType = ActiveAttackType::Ranged;
  else if (weaponCooldownTime < titanKillerStat->weaponCooldownDuration)
    activeAttackType = ActiveAttackType::Melee_Light;
  else
    activeAttackType = ActiveAttackType::RegenWeapon;
  ShowAttackStarted(unit, int(activeAttackType), currentTarget);
}

bool TitanKillerAttack::ReachedHit(Unit& unit, int64_t) {
  // Regeneration takes its times from the stat; for the other types, the enum value is the index
  // into the attacks.
  return currentAttackElapsedMilliseconds >= (activeAttackType == ActiveAttackType::RegenWeapon
                                                  ? titanKillerStat->weaponAppearDuration
                                                  : unit.numbers.attacks[int(activeAttackType)].untilDamage);
}

void TitanKillerAttack::AttackLaunched(Unit& unit) {
  switch (activeAttackType) {
    case ActiveAttackType::Ranged:
      Shoot(unit, 1, *currentTarget);
      break;
    case ActiveAttackType::RegenWeapon:
      break;
    default:
      unit.unitDamage->ApplyDamage(0, unit, currentTarget);
  }
  ShowAttackHitTarget(unit, int(activeAttackType), currentTarget);
  // A light strike must not touch the weapon or restart its cooldown.
  if (activeAttackType == ActiveAttackType::Melee_Light) return;
  // False after a throw, true after regeneration. The counter restarts in both cases: it measures
  // the time since the throw, or rests until the next one.
  hasRangedWeapon = activeAttackType == ActiveAttackType::RegenWeapon;
  weaponCooldownTime = 0;
}

bool TitanKillerAttack::ReachedEnd(Unit& unit, int64_t) {
  return currentAttackElapsedMilliseconds >= (activeAttackType == ActiveAttackType::RegenWeapon
                                                  ? titanKillerStat->weaponRegenDuration
                                                  : unit.numbers.attacks[int(activeAttackType)].duration);
}

void TitanKillerAttack::AttackFinished(Unit& unit) {
  // The visual is told of an interruption even when regeneration ends normally.
  if (activeAttackType == ActiveAttackType::RegenWeapon) AttackInterrupted(unit);
}

void TitanKillerAttack::AttackInterrupted(Unit& unit) {
  ShowAttackInterrupted(unit, activeAttackType == ActiveAttackType::RegenWeapon ? int(activeAttackType) : 0);
}

}  // namespace battle
