/*
 * Changes how a unit moves by checking conditions and timers in every update. The charge effects
 * compare the wanted state with usingChargeMovement and call SetCharging only when it changes,
 * which swaps the base stats for speed and avoidance. AutoBlinkEffect moves the unit directly and
 * tracks the immunity it has granted. The remaining effects replace the attack when they are added
 * and must revert it with the same pointer when they are removed.
 */
#include "battle/spells/effects/movement_effects.h"

#include <algorithm>

#include "battle/simulation/combat/damage.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit_death.h"
#include "battle/simulation/units/unit_movement.h"
#include "battle/simulation/units/units_in.h"

namespace battle {

// A unit that stands still or is not in control of its own movement can neither start a charge nor
// blink.
static bool WalksFreely(const Unit& unit) {
  return unit.unitMovement->unitSelfControlled() && unit.unitMovement->unitMoving();
}

int64_t ChargeBuildingEffect::DistanceTo(const Unit& unit, const Unit& target) const {
  return SpatialPartition::GetOctileDistance(target.Position - unit.Position);
}

bool ChargeBuildingEffect::UpdateEffect(Unit& unit, int64_t) {
  const Unit* target = unit.unitAttack->CurrentTarget();
  // Evaluated anew in every frame, so a charge at a building ends as soon as one condition fails,
  // for example when the target is lost. The null check has to come first, because the later
  // conditions dereference the target.
  const bool charging =
      target && WalksFreely(unit) && IsBuilding(*target) && DistanceTo(unit, *target) <= stat.chargeActivationRange;
  if (charging != usingChargeMovement) SetCharging(unit, charging);
  return true;
}

void ChargeBuildingEffect::SetCharging(Unit& unit, bool charging) {
  unit.numbers.avoidancePriority.SetNewBaseStat(charging ? stat.chargeAvoidancePriority : stat.avoidancePriority);
  // The base stat is replaced before the current speed is set from it; otherwise the unit would
  // start its charge at the old speed.
  unit.numbers.movementSpeed.SetNewBaseStat(charging ? stat.chargeMovementSpeed : stat.movementSpeed);
  if (charging) unit.unitMovement->SetCurrentSpeed(unit, unit.numbers.movementSpeed);
  unit.unitMovement->overrideDeceleration = charging;
  usingChargeMovement = charging;
}

// The base class calls this too, so the radius also affects when a charge starts. With a
// chargeActivationRange of 500, a building of radius 150 whose centre is 600 away is at distance
// 450 and triggers the charge.
int64_t RamTargetAndDieEffect::DistanceTo(const Unit& unit, const Unit& target) const {
  return ChargeBuildingEffect::DistanceTo(unit, target) - target.RadiusFixed;
}

bool RamTargetAndDieEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  // Runs first because it refreshes usingChargeMovement. If that is true, the base class has just
  // found a target, so CurrentTarget can be dereferenced below.
  ChargeBuildingEffect::UpdateEffect(unit, elapsedMilliseconds);
  if (!usingChargeMovement) return true;
  Unit& target = *unit.unitAttack->CurrentTarget();
  if (!target.Alive || DistanceTo(unit, target) > unit.numbers.attack.range) return true;
  Need<IUnitDamage>(unit, unit.unitDamage, UnitComponent::Damage).ApplyDamage(0, unit, &target);
  unit.unitDeath->HandleDeath(unit);
  return false;
}

bool ChargeCastleEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  constexpr int64_t ChargeDuration = 2000, CooldownDuration = 20000;
  // Runs down during a charge as well, but the end of the charge sets it again, so the full 20000
  // ms count from there. It starts at 0, which allows the first charge at once.
  chargeCooldownRemaining -= elapsedMilliseconds;
  bool charging = false;
  if (usingChargeMovement) {
    chargeTimeRemaining -= elapsedMilliseconds;
    charging = chargeTimeRemaining >= 1;
    if (!charging) chargeCooldownRemaining = CooldownDuration;
    // Also runs in the last frame of a charge, and has to come before SetCharging, which forgets
    // the units already hit.
    ThrowAside(unit);
  } else if (chargeCooldownRemaining < 1 && WalksFreely(unit) && IsSurrounded(unit)) {
    chargeTimeRemaining = ChargeDuration;
    charging = true;
  }
  if (charging != usingChargeMovement) SetCharging(unit, charging);
  return true;
}

bool ChargeCastleEffect::IsSurrounded(Unit& unit) {
  constexpr int TargetsRequired = 5;
  int around = 0;
  // Buildings do not count: four troops and a tower are not enough.
  for (const Unit& enemy : EnemiesAround(unit, overlapCircle, stat.chargeActivationRange)) around += !IsBuilding(enemy);
  return around >= TargetsRequired;
}

void ChargeCastleEffect::ThrowAside(Unit& unit) {
  for (Unit& enemy : EnemiesAround(unit, overlapCircle, unit.numbers.attack.range)) {
    // An enemy usually stays in range for several frames. Without this list, each frame would push
    // it again; with it, each troop is pushed once per charge. The stored pointers are only
    // compared, never dereferenced.
    if (!IsTroop(enemy) || std::ranges::find(unitsHit, &enemy) != unitsHit.end()) continue;
    unitsHit.push_back(&enemy);
    enemy.unitMovement->ForceMovement(enemy, knockback.knockbackDuration,
                                      (enemy.Position - unit.Position).Normalized() * knockback.knockbackVelocity);
  }
}

void ChargeCastleEffect::SetCharging(Unit& unit, bool charging) {
  if (unit.unitVisualizer) unit.unitVisualizer->SetAnimationMode(charging ? 1 : 0);
  unit.numbers.avoidancePriority.SetNewBaseStat(charging ? stat.chargeAvoidancePriority : stat.avoidancePriority);
  unit.numbers.movementSpeed.SetNewBaseStat(charging ? stat.chargeMovementSpeed : stat.movementSpeed);
  if (charging)
    unit.SetSeekOther(&unit.GetDefaultTarget(), 100);
  else
    unitsHit.clear();
  usingChargeMovement = charging;
}

void AutoBlinkEffect::EffectAdded(Unit&) { currentBlinkCooldownDuration = stat.blinkInitialCooldown; }

bool AutoBlinkEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  currentBlinkCooldownDuration -= elapsedMilliseconds;
  currentDamageImmuneDuration -= elapsedMilliseconds;
  // Comes before the early returns below, so that the immunity also expires while the unit has no
  // target or cannot blink.
  if (damageImmunityActive && currentDamageImmuneDuration < 1) RemoveDamageImmunity(unit);

  const Unit* target = unit.unitAttack->CurrentTarget();
  if (currentBlinkCooldownDuration >= 1 || !target || !WalksFreely(unit) || IsBuilding(*target)) return true;
  const Vector2Fixed way = target->Position - unit.Position;
  const int64_t distance = SpatialPartition::GetOctileDistance(way);
  if (distance > stat.blinkTargetDistance) return true;

  EffectPicture().Open(UnitEffectId::NinjaBlink, unit);  // the visual ends by itself
  // Goes through the target and out on the other side. Along one axis, with a distance of 300 and
  // radii of 50 and 80, the unit moves 430 and ends 130 behind the target's centre, so the two
  // just touch.
  unit.Position += way.Normalized() * (distance + unit.RadiusFixed + target->RadiusFixed);
  // An immunity left from the previous blink is removed before a new one is set. This matters if
  // it lasts longer than the cooldown.
  if (damageImmunityActive) RemoveDamageImmunity(unit);
  unit.unitLife->SetDamageImmune();
  damageImmunityActive = true;
  currentDamageImmuneDuration = stat.damageImmuneDuration;
  currentBlinkCooldownDuration = stat.blinkCooldownDuration;
  return true;
}

void AutoBlinkEffect::RemoveDamageImmunity(Unit& unit) {
  unit.unitLife->RemoveDamageImmune();
  damageImmunityActive = false;
}

void AutoBlinkEffect::EffectRemoved(Unit& unit) {
  if (damageImmunityActive && currentDamageImmuneDuration > 0) RemoveDamageImmunity(unit);
}

void WithdrawnEffect::PauseAttack(Unit& unit) {
  // Interrupts the current attack before it is overwritten; afterwards the call would no longer be
  // meant for it.
  unit.unitAttack->InterruptAttacks(unit);
  unit.OverwriteAttackVerb(attackMeanwhile);
}

void WithdrawnEffect::EffectRemoved(Unit& unit) {
  unit.MoveToDefaultLayer();
  unit.StopSeeking();
  // Undoes the setup of all derived classes in one place, although only MoveToEnemyCastleEffect
  // sets this flag.
  unit.unitMovement->overrideDeceleration = false;
  unit.RevertAttackVerb(attackMeanwhile);
  ShownEffect::EffectRemoved(unit);
}

void MoveToEnemyCastleEffect::EffectAdded(Unit& unit) {
  unit.MoveToWispLayer();
  unit.SetSeekOther(&unit.GetDefaultTarget(), 100);
  unit.unitMovement->SetCurrentSpeed(unit, unit.numbers.movementSpeed);
  unit.unitMovement->overrideDeceleration = true;
  PauseAttack(unit);
}

void PortalSpawnRiseEffect::EffectAdded(Unit& unit) {
  unit.MoveToWispLayer();
  PauseAttack(unit);
  unit.unitMovement->Stop(unit);
  ShownEffect::EffectAdded(unit);
}

bool PortalSpawnRiseEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  // The time limit starts to run only after the rise. With a delay of 500 ms and a limit of 1000
  // ms, the unit is withdrawn for about 1500 ms.
  if (effectTriggered) return WithdrawnEffect::UpdateEffect(unit, elapsedMilliseconds);
  riseDelayRemaining -= elapsedMilliseconds;
  if (riseDelayRemaining < 1) {
    effectTriggered = true;
    picture.Tick();  // starts the rising animation
  }
  return true;
}

void KnockbackOnSpawnEffect::EffectAdded(Unit& unit) {
  unit.unitAttack->InterruptAttacks(unit);
  unit.OverwriteAttackVerb(&attack);
}

bool KnockbackOnSpawnEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  if (knockbackApplied) return TimeLimitedEffect::UpdateEffect(unit, elapsedMilliseconds);
  // Happens at the first update, not in EffectAdded, so the duration and the vector must be set by
  // then. That update does not use up the time limit.
  unit.unitMovement->ForceMovement(unit, knockbackDuration, knockbackMovementVector);
  // An assignment, not a comparison: it marks the push as done and returns true.
  return knockbackApplied = true;
}

void KnockbackOnSpawnEffect::EffectRemoved(Unit& unit) { unit.RevertAttackVerb(&attack); }

}  // namespace battle
