/*
 * Picks one of two attacks by the kind of target, and uses that index for range, timing, damage
 * and display. The choice is made when a target is found, before the base class handles it, so a
 * range asked for from then on belongs to the new attack.
 */
#include "battle/titans/phantom.h"

namespace battle {

void PhantomAttack::TargetFound(Unit& unit, int targetIndex, Unit* targetUnit) {
  // The index is frozen once an attack has begun. Otherwise a strike could start with the timing
  // of one attack and land as the other.
  if (targetUnit && currentAttackPhase <= AttackPhase::ApproachingTarget)
    currentAttackIndex = IsTroop(*targetUnit) ? Melee : Ranged;
  SpecialAttack::TargetFound(unit, targetIndex, targetUnit);
}

int64_t PhantomAttack::Range(const Unit& unit) const { return unit.numbers.attacks[currentAttackIndex].range; }

void PhantomAttack::AttackStarted(Unit& unit) { ShowAttackStarted(unit, currentAttackIndex, currentTarget); }

bool PhantomAttack::ReachedHit(Unit& unit, int64_t) {
  return currentAttackElapsedMilliseconds >= unit.numbers.attacks[currentAttackIndex].untilDamage;
}

// A melee strike also knocks back the units around the target.
void PhantomAttack::AttackLaunched(Unit& unit) {
  if (currentAttackIndex == Ranged)
    Shoot(unit, 0, *currentTarget);
  else
    unit.unitDamage->ApplyDamage(1, unit, currentTarget);
  ShowAttackHitTarget(unit, currentAttackIndex, currentTarget);
  // Index 2 is the splash damage that MakePhantom equips with the knockback.
  if (currentAttackIndex == Melee) unit.unitDamage->ApplyDamage(2, unit, currentTarget);
}

bool PhantomAttack::ReachedEnd(Unit& unit, int64_t) {
  return currentAttackElapsedMilliseconds >= unit.numbers.attacks[currentAttackIndex].duration;
}

void PhantomAttack::AttackInterrupted(Unit& unit) { ShowAttackInterrupted(unit, currentAttackIndex); }

}  // namespace battle
