/*
 * Three ways to restore health, all of which find their units through GetInitialTargets. The ray
 * heals once in CardStart, and its updates only wait for the visual to finish. The circle searches
 * again in each update and keeps a regeneration effect running on the units it finds.
 * Reinforcement raises the maximum health of one unit in CardStart and does not take it back when
 * the card ends.
 */
#include "battle/spells/cards/healing_spells.h"

#include "battle/simulation/units/life_handler.h"
#include "battle/spells/effects/buff_effects.h"

namespace battle {

void HealingRaySpell::CardStart() {
  ShowField(position);
  for (Unit& unit : GetInitialTargets()) {
    unit.unitLife->HealDamagePercent(unit, stats().healMultiplier, stats().maxMillihealthHealed);
    ShowOn(unit);
  }
}

void HealingRaySpell::SimulationUpdate(int64_t) {
  if (accumulatedMilliseconds > stats().effectDisplayDuration) End();
}

void HealingCircleCard::SimulationUpdate(int64_t) {
  if (accumulatedMilliseconds > stats().circleDuration)
    End();
  else
    HealUnitsInRadius();
}

// Circles do not add up: a unit has at most one healing effect.
void HealingCircleCard::HealUnitsInRadius() {
  for (Unit& unit : GetInitialTargets()) {
    auto* healing = GetShownEffect<RegenerationWithVisualEffect>(unit, UnitEffectId::HealingCircle);
    const bool isNew = !healing;
    if (isNew) healing = context->Make<RegenerationWithVisualEffect>(UnitEffectId::HealingCircle);
    // Renewed in each update while the unit is inside, so the healing goes on for effectDuration
    // after the unit has left or the circle has ended.
    healing->millisecondsTillEffectExpires = stats().effectDuration;
    healing->millihealthPerSecond = IsTitan(unit) ? stats().healthPerSecondTitan : stats().healthPerSecond;
    if (isNew) unit.AddIntrinsicEffect(healing);
  }
}

void ReinforceCard::CardStart() {
  for (Unit& unit : GetInitialTargets()) {
    IncreaseUnitsHealth(unit);
    break;  // only the first building is strengthened
  }
  ShowField(position);
}

void ReinforceCard::IncreaseUnitsHealth(Unit& unit) {
  LongModifier& maxHealth = unit.numbers.maxHealth;
  // In thousandths of the base value: 500000 added to a base of 2000000 gives 250. The heal below
  // is then 2000000 * 250 / 1000 = 500000, so current health rises along with the maximum.
  const int64_t multiplier = Div(int64_t{stats().maxMillihealthAdded} * 1000, maxHealth.BaseStat());
  maxHealth.AddMultiplier(multiplier);
  unit.unitLife->HealDamage(unit, maxHealth.BaseStat() * multiplier / 1000);
  visualization->InitializeBuildingEffect(unit);
}

void ReinforceCard::SimulationUpdate(int64_t) {
  if (accumulatedMilliseconds <= stats().effectDisplayDuration) return;
  visualization->RemoveBuildingEffect();
  End();
}

}  // namespace battle
