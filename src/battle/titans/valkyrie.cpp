/*
 * Switches a unit between flying and standing on the ground, with take-off and landing run as
 * attacks of their own. Two cooldowns control the changes, and only the one for the current state
 * counts down. Approach selects the type of the next attack, and the other hooks depend on it for
 * times, effects and notices. The state flips at the hit of a take-off or landing, not at its
 * start or end, and the cooldown for the way back is set at the same point.
 */
#include "battle/titans/valkyrie.h"

#include "battle/spells/effects/buff_effects.h"

namespace battle {
namespace {

bool IsAirborne(const Unit& unit) { return unit.avoidanceSearchFlags & ObjectFlags::InAir; }

}  // namespace

void ValkyrieAttack::Initialize(Unit& unit) {
  valkyrieStat = &TitanStatOf<ValkyrieStat>(unit);
  // The unit begins in the air, so the full cooldown has to pass before its first landing.
  groundAttackCooldownRemaining = valkyrieStat->groundCooldownDuration;
}

// The remaining times may fall below zero, which does no harm because they are only compared with
// zero and set anew at the next change of state.
void ValkyrieAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  (flying ? groundAttackCooldownRemaining : takeOffCooldownRemaining) -= elapsedMilliseconds;
  SpecialAttack::Attack(unit, elapsedMilliseconds);
}

void ValkyrieAttack::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  if (WaitsForFirstAttack(unit, elapsedMilliseconds)) return;
  if (!HasTarget()) return SearchTarget(unit);
  // Take-off comes before the range check: it needs a target, but not one within reach. If the
  // unit cannot stop yet, the code goes on, and the type is set again before a strike can start.
  if (!flying && takeOffCooldownRemaining <= 0) {
    activeAttackType = ActiveAttackType::FlightTakeOff;
    if (unit.unitMovement->Stop(unit)) return Start(unit, elapsedMilliseconds);
  }
  if (!TargetWithin(unit, Range(unit))) return SearchOptionalTarget(unit);
  // The area search comes after the two simple checks, so it runs only once a landing is due. The
  // target must itself be off the air, even if enough other enemies stand on the ground.
  const bool lands =
      flying && groundAttackCooldownRemaining <= 0 && EnoughGroundUnitsInRange(unit) && !IsAirborne(*currentTarget);
  activeAttackType = lands ? ActiveAttackType::FlightLand : ActiveAttackType::Melee;
  if (unit.unitMovement->Stop(unit)) Start(unit, elapsedMilliseconds);
}

bool ValkyrieAttack::EnoughGroundUnitsInRange(Unit& unit) {
  int count = 0;
  // Counts only enemies on the ground and stops at the required number: with a minimum of 3, the
  // third one ends the search. At least one is needed even if the minimum is 0.
  for (Unit& enemy : EnemiesAround(unit, overlapCircle, valkyrieStat->groundUnitSearchRange))
    if ((enemy.avoidanceSearchFlags & ObjectFlags::OnGround) && ++count >= valkyrieStat->minTargetsForLanding)
      return true;
  return false;
}

void ValkyrieAttack::AttackStarted(Unit& unit) {
  int notice = 0;
  switch (activeAttackType) {
    case ActiveAttackType::Melee:
      // Gives 0 for air to air, 1 for air to ground, 2 for ground to air and 3 for ground to
      // ground. These start indices differ from the hit indices: a landing starts as 5 but hits as
      // 2.
      notice = (flying ? 0 : 2) + (IsAirborne(*currentTarget) ? 0 : 1);
      break;
    case ActiveAttackType::FlightTakeOff:
      notice = 4;
      break;
    case ActiveAttackType::FlightLand:
      notice = 5;
      break;
  }
  ShowAttackStarted(unit, notice, currentTarget);
}

bool ValkyrieAttack::ReachedHit(Unit& unit, int64_t elapsedMilliseconds) {
  switch (activeAttackType) {
    case ActiveAttackType::FlightTakeOff:
      return currentAttackElapsedMilliseconds >= valkyrieStat->flightTakeOffWindup;
    case ActiveAttackType::FlightLand:
      return currentAttackElapsedMilliseconds >= valkyrieStat->flightLandWindup;
    default:
      return SpecialAttack::ReachedHit(unit, elapsedMilliseconds);
  }
}

void ValkyrieAttack::AttackLaunched(Unit& unit) {
  switch (activeAttackType) {
    case ActiveAttackType::Melee:
      unit.unitDamage->ApplyDamage(0, unit, currentTarget);
      break;
    case ActiveAttackType::FlightTakeOff:
      flying = true;
      unit.MoveToDefaultLayer();
      // Restarted on every take-off, so the unit stays in the air for at least this time before it
      // can land again.
      groundAttackCooldownRemaining = valkyrieStat->groundCooldownDuration;
      break;
    case ActiveAttackType::FlightLand:
      Land(unit);
      break;
  }
  // Must come after the switch, since it reads the new state: 0 in the air, 1 on the ground.
  if (activeAttackType != ActiveAttackType::Melee && unit.unitVisualizer)
    unit.unitVisualizer->SetAnimationMode(flying ? 0 : 1);
  ShowAttackHitTarget(unit, int(activeAttackType), currentTarget);
}

void ValkyrieAttack::Land(Unit& unit) {
  // The landing strike is applied before any buff is added.
  unit.unitDamage->ApplyDamage(1, unit, currentTarget);
  flying = false;
  unit.MoveToGround();
  takeOffCooldownRemaining = valkyrieStat->groundMinDuration;
  // This value gates all buffs, including those for titans: if it is 0, titans get nothing even
  // when their own increase is positive.
  if (valkyrieStat->damageMultiplierIncrease <= 0) return;
  if (valkyrieStat->applyBuffToSelf) BuffUnit(unit, valkyrieStat->damageMultiplierIncrease);
  if (valkyrieStat->applyBuffToTroops || valkyrieStat->applyBuffToTitans) BuffUnitsInRadius(unit);
}

void ValkyrieAttack::BuffUnitsInRadius(Unit& unit) {
  // Allies on the ground are always included, flying ones only if the stat allows it.
  const FlagCheck isAlly{ObjectFlags::Team(unit.playerIndex()) | ObjectFlags::OnGround |
                         (valkyrieStat->applyBuffToFlying ? ObjectFlags::InAir : 0)};
  for (Unit& ally :
       UnitsAround(unit, overlapCircle, DamageStatOf<MultiDamageStat>(unit).secondarySplashRadius, isAlly)) {
    // The unit itself is skipped because applyBuffToSelf alone decides about it.
    if (&ally == &unit || IsBuilding(ally)) continue;
    if (IsTitan(ally) ? valkyrieStat->applyBuffToTitans : valkyrieStat->applyBuffToTroops)
      BuffUnit(ally,
               IsTitan(ally) ? valkyrieStat->titanDamageMultiplierIncrease : valkyrieStat->damageMultiplierIncrease);
  }
}

void ValkyrieAttack::BuffUnit(Unit& target, int multiplierIncrease) {
  if (multiplierIncrease <= 0) return;
  // Buffs do not stack: a second one only renews the time. With a duration of 4000 and 1000 left,
  // the effect runs for 4000 again and keeps its old increase.
  if (auto* buff = target.GetUnitEffect<ValkyrieBuffEffect>()) {
    buff->millisecondsTillEffectExpires = valkyrieStat->damageMultiplierDuration;
    return;
  }
  auto* buff = target.context->Make<ValkyrieBuffEffect>();
  buff->millisecondsTillEffectExpires = valkyrieStat->damageMultiplierDuration;
  buff->damageMultiplierIncrease = multiplierIncrease;
  target.AddEffect(buff);
}

bool ValkyrieAttack::ReachedEnd(Unit& unit, int64_t elapsedMilliseconds) {
  switch (activeAttackType) {
    // These durations include the windup, as the counter runs on after the hit.
    case ActiveAttackType::FlightTakeOff:
      return currentAttackElapsedMilliseconds >= valkyrieStat->flightTakeOffDuration;
    case ActiveAttackType::FlightLand:
      return currentAttackElapsedMilliseconds >= valkyrieStat->flightLandDuration;
    default:
      return SpecialAttack::ReachedEnd(unit, elapsedMilliseconds);
  }
}

void ValkyrieAttack::AttackInterrupted(Unit& unit) { ShowAttackInterrupted(unit, 0); }

}  // namespace battle
