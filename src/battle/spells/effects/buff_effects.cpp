/*
 * Applies and reverts temporary changes to a unit's speed, damage and protection. BuffEffect calls
 * Change with 1 when an effect is added and with -1 when it is removed, and each subclass
 * multiplies its strengths by that direction or picks the matching call. The strengths must
 * therefore be set before the effect is added and stay the same while it is on the unit. Armor
 * works differently: it is a pool that drains, and removing its effect takes nothing back.
 */
#include "battle/spells/effects/buff_effects.h"

#include <algorithm>
#include <limits>

#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/life_handler.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

void ChangeAttackSpeed(Unit& unit, int64_t multiplierIncrease) {
  for (UnitNumbers::Attack& attack : unit.numbers.attacks) attack.Hasten(multiplierIncrease);
  // The single attack is used only if the unit has no list of attacks, so a change never reaches
  // both.
  if (unit.numbers.attacks.empty()) unit.numbers.attack.Hasten(multiplierIncrease);
  if (unit.unitVisualizer) unit.unitVisualizer->HandleAttackSpeedChange(multiplierIncrease);
}

void ChangeMoveSpeed(Unit& unit, int64_t multiplierIncrease) {
  unit.numbers.movementSpeed.AddMultiplier(multiplierIncrease);
}

void BuffEffect::EffectAdded(Unit& unit) {
  ShownEffect::EffectAdded(unit);
  Change(unit, 1);
}

void BuffEffect::EffectRemoved(Unit& unit) {
  ShownEffect::EffectRemoved(unit);
  // Reads the strengths again: if 300 was applied and the field then became 500, the unit would be
  // left at -200.
  Change(unit, -1);
}

void HasteEffect::Change(Unit& unit, int direction) {
  ChangeAttackSpeed(unit, direction * attackSpeedMultiplierIncrease);
  ChangeMoveSpeed(unit, direction * moveSpeedMultiplierIncrease);
}

void HasteAuraEffect::TargetAddedToRadius(Unit& unit) {
  auto* haste = unit.context->Make<HasteFromAuraEffect>();
  // Keeps the effect from running out on its own; the aura takes it away when the unit leaves the
  // radius.
  haste->millisecondsTillEffectExpires = std::numeric_limits<int64_t>::max();
  haste->attackSpeedMultiplierIncrease = attackSpeedMultiplierIncrease;
  haste->moveSpeedMultiplierIncrease = moveSpeedMultiplierIncrease;
  unit.AddIntrinsicEffect(haste);
}

// If a unit is under two auras, this removes the first effect, no matter which aura it came from.
void HasteAuraEffect::TargetRemovedFromRadius(Unit& unit) {
  if (auto* haste = unit.GetUnitEffect<HasteFromAuraEffect>()) unit.RemoveEffect(haste);
}

// Units still in the radius when the aura ends would otherwise keep their haste, since it has no
// practical time limit.
void HasteAuraEffect::EffectRemoved(Unit&) {
  for (Unit* target : previousTickTargets) TargetRemovedFromRadius(*target);
}

void HoldTheLineEffect::Change(Unit& unit, int direction) {
  ChangeAttackSpeed(unit, direction * attackSpeedMultiplierIncrease);
}

void SlowEffect::Change(Unit& unit, int direction) {
  // The strength is a positive number: 400 adds -400 at the start and 400 at the end.
  ChangeAttackSpeed(unit, -direction * attackSpeedMultiplierDecrease);
  ChangeMoveSpeed(unit, -direction * moveSpeedMultiplierDecrease);
}

void SlowMovementEffect::Change(Unit& unit, int direction) {
  ChangeMoveSpeed(unit, -direction * moveSpeedMultiplierDecrease);
}

void SlowMovement(Unit& victim, int64_t duration, int moveSpeedMultiplierDecrease) {
  if (auto* slow = victim.GetUnitEffect<SlowMovementEffect>()) {
    slow->millisecondsTillEffectExpires = duration;
    return;
  }
  auto* slow = victim.context->Make<SlowMovementEffect>();
  slow->millisecondsTillEffectExpires = duration;
  slow->moveSpeedMultiplierDecrease = moveSpeedMultiplierDecrease;
  victim.AddEffect(slow);
}

void DamageIncreaseEffect::Change(Unit& unit, int direction) {
  unit.AddDamageMultiplier(direction * damageMultiplierIncrease);
  // The divisor has a pair of calls instead of a signed amount, and both must get the same value
  // for the change to cancel out.
  if (direction > 0)
    unit.unitLife->AddDamageDivisor(damageTakenMultiplierDecrease);
  else
    unit.unitLife->SubtractDamageDivisor(damageTakenMultiplierDecrease);
}

void RageEffect::Change(Unit& unit, int direction) {
  ChangeMoveSpeed(unit, direction * moveSpeedMultiplierIncrease);
  unit.AddDamageMultiplier(direction * damageMultiplierIncrease);
  if (unit.unitVisualizer) unit.unitVisualizer->HandleBerserk(direction > 0);
}

void BerserkUnitEffect::Change(Unit& unit, int direction) {
  if (direction > 0)
    unit.unitLife->SetDamageImmune();
  else
    unit.unitLife->RemoveDamageImmune();
  ChangeAttackSpeed(unit, direction * attackSpeedMultiplierIncrease);
  // Adds the speed, damage and visual shared with the common rage. The qualified name matters: a
  // plain Change would call this method again without end.
  RageEffect::Change(unit, direction);
}

void ValkyrieBuffEffect::Change(Unit& unit, int direction) {
  unit.AddDamageMultiplier(direction * damageMultiplierIncrease);
}

void ReverseDamageEffect::Change(Unit& unit, int direction) {
  unit.unitLife->IncreaseReverseDamageMultiplier(direction * reverseDamageMultiplier);
}

void ProtectionUnitEffect::Change(Unit& unit, int direction) {
  // Evaluated again on removal, so the unit's type must not change in between. A unit that is both
  // building and titan counts as a building.
  const int decrease = IsBuilding(unit) ? damageTakenByBuildingsMultiplierDecrease
                       : IsTitan(unit)  ? damageTakenByTitansMultiplierDecrease
                                        : damageTakenMultiplierDecrease;
  if (direction > 0)
    unit.unitLife->AddDamageDivisor(decrease);
  else
    unit.unitLife->SubtractDamageDivisor(decrease);
}

// With overlapping immunities, UnsetValue is called only when the last one goes. This needs the
// ending effect to be out of the unit's list by then, or it would find itself.
void SpellImmunityEffect::Change(Unit& unit, int direction) {
  StackableBoolModifier& isSpellImmune = unit.numbers.isSpellImmune;
  if (direction > 0)
    isSpellImmune.SetValue(true);
  else if (!unit.GetUnitEffect<SpellImmunityEffect>())
    isSpellImmune.UnsetValue();
}

// Collects the effects first, because removing them while walking through unitEffects would upset
// the loop. Only effects marked with IUnitSpellEffect go: HasteSpellEffect does,
// HasteFromAuraEffect stays. SpellImmunityEffect is marked as well, so a new immunity has to be
// added after this call, not before.
void RemoveSpellEffects(Unit& unit) {
  std::vector<IUnitEffect*> fromSpells;
  for (IUnitEffect* effect : unit.unitEffects)
    if (dynamic_cast<IUnitSpellEffect*>(effect)) fromSpells.push_back(effect);
  unit.RemoveEffects(fromSpells);
}

void AddSpellImmunity(Unit& unit, int64_t duration) {
  auto* immunity = unit.context->Make<SpellImmunityEffect>();
  immunity->millisecondsTillEffectExpires = duration;
  unit.AddIntrinsicEffect(immunity);
}

bool RegenerationEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  // At 2000 thousandths of health per second, an update of 50 ms heals 50 * 2000 / 1000 = 100.
  // Fractions are dropped in each update. Healing comes before the time check, so the last update
  // still heals.
  unit.unitLife->HealDamage(unit, elapsedMilliseconds * millihealthPerSecond / 1000);
  return TimeLimitedEffect::UpdateEffect(unit, elapsedMilliseconds);
}

// Also called directly to top up an effect that is already on the unit. Amounts of zero or less
// are skipped.
void ArmorEffect::AddArmor(Unit& unit) {
  if (armorAddPercent > 0) unit.unitLife->AddArmorPercent(armorAddPercent);
  if (armorAdd > 0) unit.unitLife->AddArmor(armorAdd);
}

bool ArmorEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  const MatchRuleset& rules = unit.context->ruleset->MatchRuleset;
  // With 2000 armor, a multiplier of 1000 and a rule of 100, the loss is 2000 * 100 / 1000 = 200
  // per second, or 10 in 50 ms. The loss shrinks with the pool, so the minimum makes sure that a
  // small remainder still runs out.
  const int64_t worn = unit.unitLife->currentArmor() * (armorDecayMultiplier * rules.ArmorDecayPerSecond / 1000) / 1000;
  const int64_t perSecond = std::max<int64_t>(worn, rules.MinArmorDecayPerSecond);
  unit.unitLife->RemoveArmor(elapsedMilliseconds * perSecond / 1000);
  // The effect lasts as long as the unit has armor, whichever effect supplied it, and has no
  // duration of its own.
  return unit.unitLife->currentArmor() > 0;
}

}  // namespace battle
