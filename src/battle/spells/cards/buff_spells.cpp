/*
 * Applies buffs and debuffs to the units in a circle. The instant cards fill in an effect in
 * ApplyTo and hand it to the unit, where it runs on its own, while the protection circle looks for
 * its targets again in each update until its time is over. Effects that change a unit's numbers in
 * EffectAdded take the change back in EffectRemoved.
 */
#include "battle/spells/cards/buff_spells.h"

#include "battle/simulation/units/life_handler.h"

namespace battle {

void HasteCard::ApplyTo(Unit& unit) {
  auto* haste = context->Make<HasteSpellEffect>();
  haste->millisecondsTillEffectExpires = stats().effectDuration;
  haste->attackSpeedMultiplierIncrease = stats().attackSpeedMultiplierIncrease;
  haste->moveSpeedMultiplierIncrease = stats().moveSpeedMultiplierIncrease;
  unit.AddIntrinsicEffect(haste);
}

bool HoldTheLineCardStat::IsTargetUnitValid(const Unit& unit) const {
  return RadiusSpellCardStat::IsTargetUnitValid(unit) && IsBuilding(unit) && unit.unitStats().attackStat;
}

void HoldTheLineCard::ApplyTo(Unit& unit) {
  auto* effect = context->Make<HoldTheLineEffect>();
  effect->millisecondsTillEffectExpires = stats().effectDuration;
  effect->attackSpeedMultiplierIncrease = stats().attackSpeedMultiplierIncrease;
  unit.AddIntrinsicEffect(effect);
}

void EnrageCard::ApplyTo(Unit& unit) {
  auto* rage = context->Make<DamageIncreaseEffect>();
  rage->millisecondsTillEffectExpires = stats().effectDuration;
  rage->damageMultiplierIncrease = stats().damageMultiplierIncrease;
  rage->damageTakenMultiplierDecrease = stats().damageTakenMultiplierDecrease;
  unit.AddIntrinsicEffect(rage);
}

// The unit must already be immune while its effects are removed, because some of them add a new effect when they end.
void ArcaneAegisCard::ApplyTo(Unit& unit) {
  StackableBoolModifier& isSpellImmune = unit.numbers.isSpellImmune;
  isSpellImmune.SetValue(true);
  RemoveSpellEffects(unit);
  // Takes back the temporary immunity, which has no timer of its own, before the lasting one is
  // added.
  isSpellImmune.UnsetValue();
  AddSpellImmunity(unit, stats().effectDuration);
}

void ShieldBreakCard::ApplyTo(Unit& unit) {
  // The maximum health is not lowered again while an earlier reduction is still on the unit, but
  // each cast adds its own weakness. That weakness keeps a reference to stats(), which must
  // therefore outlive it.
  if (!unit.GetUnitEffect<ReduceMaxHPEffect>())
    unit.AddIntrinsicEffect(context->Make<ReduceMaxHPEffect>(stats().hpPercentReduction));
  auto* weakness = context->Make<IncreaseDamageTakenEffect>(stats());
  weakness->millisecondsTillEffectExpires = stats().effectDuration;
  unit.AddIntrinsicEffect(weakness);
}

void ShieldBreakCard::SimulationUpdate(int64_t) {
  // The picture goes after effectDuration, the card after the longer duration: with 5000 and 8000,
  // the field disappears just after 5000 and the card just after 8000.
  if (accumulatedMilliseconds > stats().effectDuration) visualization->RemoveFieldEffectNow();
  if (accumulatedMilliseconds > Max(stats().effectDuration, stats().effectDisplayDuration)) DestroyCard();
}

void ReduceMaxHPEffect::EffectAdded(Unit& unit) {
  ShownEffect::EffectAdded(unit);
  LongModifier& maxHealth = unit.numbers.maxHealth;
  // The fraction is in thousandths and must be read before the maximum changes. With 600 of 1000
  // life it is 600; if the maximum falls to 800, the unit should have 480 and loses 120.
  const int64_t fraction = unit.unitLife->currentLifeFraction();
  maxHealth.SubtractMultiplier(hpPercentReduction);
  const int64_t loss = unit.unitLife->currentLife() - fraction * maxHealth / 1000;
  if (loss > 0) unit.unitLife->TakeUnresistableDamage(unit, loss);
}

void ReduceMaxHPEffect::EffectRemoved(Unit& unit) {
  ShownEffect::EffectRemoved(unit);
  LongModifier& maxHealth = unit.numbers.maxHealth;
  // Mirrors EffectAdded: 480 of 800 is again a fraction of 600, so a maximum back at 1000 heals
  // 120.
  const int64_t fraction = unit.unitLife->currentLifeFraction();
  maxHealth.AddMultiplier(hpPercentReduction);
  const int64_t gain = fraction * maxHealth / 1000 - unit.unitLife->currentLife();
  if (gain > 0) unit.unitLife->HealDamage(unit, gain);
}

int64_t IncreaseDamageTakenEffect::Increase() const {
  // completedTicks starts at 1, so the first step applies at once. With 50 per tick and a maximum
  // of 120, the increase goes 50, 100, 120.
  return Min(stats.maxDamageIncrease, stats.damageIncreasePerTick * completedTicks);
}

void IncreaseDamageTakenEffect::EffectAdded(Unit& unit) {
  ShownEffect::EffectAdded(unit);
  unit.unitLife->AddDamageMultiplier(Increase());
}

void IncreaseDamageTakenEffect::EffectRemoved(Unit& unit) {
  ShownEffect::EffectRemoved(unit);
  unit.unitLife->SubtractDamageMultiplier(Increase());
}

bool IncreaseDamageTakenEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  accumulatedTickMilliseconds += elapsedMilliseconds;
  if (accumulatedTickMilliseconds >= stats.tickDuration &&
      unit.unitLife->currentDamageMultiplier() < stats.maxDamageIncrease) {
    // Increase() depends on completedTicks, so the old amount must come off before the count
    // changes. EffectRemoved relies on this too: it subtracts what was last added.
    unit.unitLife->SubtractDamageMultiplier(Increase());
    ++completedTicks;
    unit.unitLife->AddDamageMultiplier(Increase());
    accumulatedTickMilliseconds -= stats.tickDuration;
  }
  return ShownEffect::UpdateEffect(unit, elapsedMilliseconds);
}

void ProtectionCard::Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint,
                                const CardStat& cardStat) {
  RadiusSpell::Initialize(context, playerIndex, castPoint, cardStat);
  currentRadius = Clamp(stats().spellRadius, stats().minRadius, stats().maxRadius);
  // Leads to rates in radius units per second: from 2000 to 5000 in 1500 ms gives 3000 * 1000 /
  // 1500 = 2000. Calculating in 64 bits keeps the product from overflowing an int. A duration of 0
  // leaves its rate at 0, which switches that direction off.
  const int64_t span = (int64_t{stats().maxRadius} - stats().minRadius) * 1000;
  if (stats().expandDuration > 0) expandPerSecond = span / stats().expandDuration;
  if (stats().contractDuration > 0) contractPerSecond = span / stats().contractDuration;
  expanding = currentRadius < stats().maxRadius && expandPerSecond > 0;
  contracting = !expanding && currentRadius > stats().minRadius && contractPerSecond > 0;
}

void ProtectionCard::SimulationUpdate(int64_t elapsedMilliseconds) {
  if (accumulatedMilliseconds >= stats().circleDuration) return End();
  Breathe(elapsedMilliseconds);
  ProtectUnitsInCircle();
}

void ProtectionCard::Breathe(int64_t elapsedMilliseconds) {
  // Turns round in the call after a limit was reached, and already moves in that call. If the
  // opposite rate is 0, the radius stays at the limit.
  if (!contracting && currentRadius >= stats().maxRadius && contractPerSecond >= 1) {
    expanding = false;
    contracting = true;
  } else if (!contracting && !expanding && currentRadius <= stats().minRadius && expandPerSecond >= 1) {
    expanding = true;
  }
  if (contracting) {
    currentRadius = Max(currentRadius - elapsedMilliseconds * contractPerSecond / 1000, stats().minRadius);
    contracting = currentRadius > stats().minRadius;
  } else if (expanding) {
    currentRadius = Min(currentRadius + elapsedMilliseconds * expandPerSecond / 1000, stats().maxRadius);
    expanding = currentRadius < stats().maxRadius;
  }
}

void ProtectionCard::ProtectUnitsInCircle() {
  for (Unit& unit : GetTargetsOverrideRadius(position, currentRadius)) {
    if (unit.GetUnitEffect<SpellImmunityEffect>()) continue;
    // Renews the timer instead of adding another protection in each frame, so a unit that leaves
    // keeps it for effectDuration.
    if (auto* protection = unit.GetUnitEffect<ProtectionUnitSpellEffect>()) {
      protection->millisecondsTillEffectExpires = stats().effectDuration;
      continue;
    }
    auto* protection = context->Make<ProtectionUnitSpellEffect>();
    protection->millisecondsTillEffectExpires = stats().effectDuration;
    protection->damageTakenMultiplierDecrease = stats().damageTakenMultiplierDecrease;
    protection->damageTakenByBuildingsMultiplierDecrease = stats().damageTakenByBuildingsMultiplierDecrease;
    protection->damageTakenByTitansMultiplierDecrease = stats().damageTakenByTitansMultiplierDecrease;
    unit.AddIntrinsicEffect(protection);
  }
}

}  // namespace battle
