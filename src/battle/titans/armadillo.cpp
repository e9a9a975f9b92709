/*
 * Holds the melee attack back while the unit approaches its target in charge movement; an attack
 * already past the approach phase goes on regardless of the charge.
 */
#include "battle/titans/armadillo.h"

#include "battle/simulation/units/unit.h"
#include "battle/spells/effects/movement_effects.h"

namespace battle {

void ArmadilloAttack::Initialize(Unit& unit) {
  chargeEffect = &Need<ChargeCastleEffect>(unit, unit.GetUnitEffect<ChargeCastleEffect>(), UnitComponent::Move);
}

void ArmadilloAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  if (currentAttackPhase == AttackPhase::ApproachingTarget && chargeEffect->usingChargeMovement) return;
  MeleeAttack::Attack(unit, elapsedMilliseconds);
}

}  // namespace battle
