/*
 * Runs an infection that passes between units, and a puddle that slows them. The contagion card
 * attaches an effect to each unit it infects; the effect calls back into the card to spread, and
 * again through Cured when it is removed. The card's unitsInfected list connects them: it decides
 * who can be infected and when the card may end. The puddle follows only the time since the cast.
 */
#include "battle/spells/cards/lingering_spells.h"

#include <algorithm>

#include "battle/simulation/units/life_handler.h"
#include "battle/spells/effects/buff_effects.h"

namespace battle {

void ContagionCard::CardStart() {
  SpreadContagion(position, stats().spellRadius, true);
  ShowField(position);
}

void ContagionCard::SimulationUpdate(int64_t) {
  // The effects keep a reference to this card, so it has to stay until the last one has called
  // Cured.
  if (accumulatedMilliseconds > stats().effectDisplayDuration && unitsInfected.empty()) End();
}

void ContagionCard::SpreadFrom(const Unit& unit, bool shouldTriggerInitalTick) {
  SpreadContagion(unit.Position, unit.RadiusFixed + stats().secondaryRadius, shouldTriggerInitalTick);
}

void ContagionCard::SpreadContagion(Vector2Fixed origin, int64_t radius, bool shouldTriggerInitalTick) {
  std::vector<std::pair<Unit*, ContagionEffect*>> infections;
  for (Unit& unit : GetTargetsOverrideRadius(origin, radius)) {
    if (std::find(unitsInfected.begin(), unitsInfected.end(), &unit) != unitsInfected.end()) continue;
    const int chance = context->randomSystem.genrand_intToN(1000);  // always draw, so that the number of draws is fixed
    if (!isInitalHit && chance >= stats().spreadChance) continue;
    auto* infection = context->Make<ContagionEffect>(*this, stats(), shouldTriggerInitalTick);
    // Counted from the cast: with a maxDuration of 8000, a unit infected at 3000 gets 5000.
    infection->millisecondsTillEffectExpires = stats().maxDuration - accumulatedMilliseconds;
    // Entered before any effect is attached, because attaching one can start a nested spread,
    // which must skip these units.
    unitsInfected.push_back(&unit);
    infections.push_back({&unit, infection});
  }
  // Each new infection can spread immediately. During the first spread this always succeeds, too.
  for (const auto& [unit, infection] : infections) unit->AddIntrinsicEffect(infection);
  // A nested spread passes false and leaves the flag alone, so the spreads within the first hit
  // all ignore spreadChance.
  if (shouldTriggerInitalTick) isInitalHit = false;
}

// A new infection can jump on at once, but only one step: units reached by the jump get false,
// which just turns true here for their later ticks. The chance is raised by an eighth of what is
// missing to 1000, so a spreadChance of 200 gives 200 + 800 / 8 = 300.
void ContagionEffect::EffectAdded(Unit& unit) {
  const int chance = unit.context->randomSystem.genrand_intToN(1000);
  if (!shouldTriggerInitalTick) {
    shouldTriggerInitalTick = true;
  } else if (chance < contagionStats.spreadChance + (1000 - contagionStats.spreadChance) / 8) {
    spell.SpreadFrom(unit, false);
    shouldTriggerInitalTick = false;
  }
  ShownEffect::EffectAdded(unit);
}

bool ContagionEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  accumulatedTickMilliseconds += elapsedMilliseconds;
  if (accumulatedTickMilliseconds >= contagionStats.tickDuration) {
    unit.unitLife->TakeDamage(unit, IsTitan(unit) ? contagionStats.titanDamagePerTick : contagionStats.damagePerTick);
    if (unit.context->randomSystem.genrand_intToN(1000) < contagionStats.spreadChance)
      spell.SpreadFrom(unit, shouldTriggerInitalTick);
    --ticksRemaining;
    // Keeps the surplus, so that ticks do not drift: with a tickDuration of 1000, a tick at 1030
    // leaves 30.
    accumulatedTickMilliseconds -= contagionStats.tickDuration;
  }
  if (ticksRemaining < 1 || unit.unitLife->currentLifeFraction() == 0) millisecondsTillEffectExpires = 0;
  return ShownEffect::UpdateEffect(unit, elapsedMilliseconds);
}

void ContagionEffect::EffectRemoved(Unit& unit) {
  spell.Cured(unit);
  ShownEffect::EffectRemoved(unit);
}

void SludgeCard::SimulationUpdate(int64_t) {
  // With an impactDelay of 500, a puddleDuration of 4000 and an effectDuration of 2000, the puddle
  // slows units from 500 on, vanishes at 4500, and the card goes at 6500, once the last slow
  // effect has had its time.
  const int64_t puddleEnd = stats().impactDelay + stats().puddleDuration;
  if (accumulatedMilliseconds < stats().impactDelay) return;
  if (accumulatedMilliseconds < puddleEnd) {
    SludgeUnitsInPuddle();
  } else if (poolOut) {
    visualization->RemoveFieldEffectNow();
    poolOut = false;
  }
  if (accumulatedMilliseconds >= puddleEnd + stats().effectDuration) DestroyCard();
}

// A slow effect is not refreshed. Units that are still in the puddle when theirs ends get a new one.
void SludgeCard::SludgeUnitsInPuddle() {
  for (Unit& unit : GetInitialTargets()) {
    if (unit.GetUnitEffect<SlowEffect>()) continue;
    auto* slow = context->Make<SlowEffect>();
    slow->millisecondsTillEffectExpires = stats().effectDuration;
    slow->attackSpeedMultiplierDecrease = stats().attackSpeedMultiplierDecrease;
    slow->moveSpeedMultiplierDecrease = stats().moveSpeedMultiplierDecrease;
    unit.AddIntrinsicEffect(slow);
  }
}

}  // namespace battle
