/*
 * Applies the extra effect that a hit has on its victim. Where an effect has a condition on the
 * victim's kind or state, it checks that first, then either forces a movement or passes durations
 * and amounts to the effects interface of the victim's context. Pushes take their strength from
 * the attacker's stats, while the other effects use numbers stored in the effect object.
 */
#include "battle/simulation/combat/damage_effects.h"

#include "battle/simulation/context/extensions.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/unit.h"
#include "battle/simulation/units/unit_movement.h"

namespace battle {
namespace {

IUnitEffects& Effects(const Unit& unit) { return *unit.context->extensions.effects; }

bool IsLivingTroop(const Unit& unit) { return unit.Alive && IsTroop(unit); }

// Uses the speed and duration of the attacker's knockback.
void PushTowards(Unit& fromUnit, Unit& toUnit, Vector2Fixed direction) {
  const auto& knockback = Need<KnockbackStat>(fromUnit, fromUnit.unitStats().knockbackStat, UnitComponent::Damage);
  // The direction is normalized, so the gap between the units does not change the strength of the
  // push.
  toUnit.unitMovement->ForceMovement(toUnit, knockback.knockbackDuration,
                                     direction.Normalized() * knockback.knockbackVelocity);
}

}  // namespace

void KnockbackDamage::ApplyDamageEffect(Unit& fromUnit, Unit& toUnit) {
  if (IsLivingTroop(toUnit)) PushTowards(fromUnit, toUnit, toUnit.Position - fromUnit.Position);
}

void KnockbackTowardsUnitDamage::ApplyDamageEffect(Unit& fromUnit, Unit& toUnit) {
  // knockbackTarget starts as null and is read without a check, so it must be set before the first
  // hit on a living unit that is not a building.
  if (toUnit.Alive && !IsBuilding(toUnit)) PushTowards(fromUnit, toUnit, knockbackTarget->Position - toUnit.Position);
}

void BurningDamageEffect::ApplyDamageEffect(Unit&, Unit& toUnit) {
  if (!toUnit.Alive) return;
  // An amount below 1 means no burn at all: with damagePerTickVsBuildings at 0, a building is left
  // alone rather than given a burn without damage.
  if (IsBuilding(toUnit) && damagePerTickVsBuildings < 1) return;
  if (IsTitan(toUnit) && damagePerTickVsTitans < 1) return;
  const int64_t perTick = IsTitan(toUnit)      ? damagePerTickVsTitans
                          : IsBuilding(toUnit) ? damagePerTickVsBuildings
                                               : damagePerTick;
  Effects(toUnit).Burn(toUnit, effectDuration, tickDuration, perTick);
}

void CorruptedDamageEffect::ApplyDamageEffect(Unit&, Unit& toUnit) {
  if (toUnit.Alive && !IsBuilding(toUnit))
    Effects(toUnit).Corrupt(toUnit, effectDuration, tickDuration, damagePerTick, millimultiplierHealingReduced);
}

void DamageOverTimeEffect::ApplyDamageEffect(Unit&, Unit& toUnit) {
  const int64_t perTick = AmountByTargetType(toUnit, damagePerTick, damagePerTickVsBuilding, damagePerTickVsTitan);
  Effects(toUnit).DamageOverTime(toUnit, unitEffectId, millisecondsTillEffectExpires, tickDuration, perTick);
}

void FearDamageEffect::ApplyDamageEffect(Unit&, Unit& toUnit) {
  if (IsLivingTroop(toUnit) && !IsFearless(toUnit)) Effects(toUnit).Frighten(toUnit, effectDuration);
}

void FrozenDamageEffect::ApplyDamageEffect(Unit&, Unit& toUnit) {
  if (IsLivingTroop(toUnit)) Effects(toUnit).Freeze(toUnit, effectDuration);
}

}  // namespace battle
