#include "battle/spells/cards/grow_spell.h"

#include <utility>

#include "battle/simulation/units/life_handler.h"
#include "catalogue/units.h"

namespace battle {

void GrowCard::ApplyTo(Unit& unit) {
  auto* growth = unit.GetUnitEffect<GrowEffect>();
  if (!growth) {
    growth = context->Make<GrowEffect>(stats());
    unit.AddIntrinsicEffect(growth);
  }
  growth->millisecondsTillEffectExpires = stats().effectDuration;
}

static bool HasScaleOfItsOwn(int unitId) {
  switch (unitId) {
    case UnitId::Ballista:
    case UnitId::Bombard:
    case UnitId::Minotaur:
    case UnitId::Gyrocopter:
    case UnitId::Sapper:
    case UnitId::Mortar:
      return true;
    default:
      return false;
  }
}

// Battles are balanced with this: the mana cannon grows by the special scale but shrinks by the normal one, so it keeps
// part of the difference.
static int Scale(const GrowCardStat& stats, const Unit& unit, bool growing) {
  const int id = unit.unitStats().unitId;
  if (HasScaleOfItsOwn(id) || (growing && id == UnitId::ManaCannon)) return stats.tolvarkGrowScale;
  return IsTitan(unit) ? stats.titanGrowScale : stats.defaultGrowScale;
}

void GrowEffect::EffectAdded(Unit& unit) {
  enlarged = true;
  visualizer = unit.context->unitVisualizerFactory->CreateEffectVisualizer(UnitEffectId::Grow, unit);
  const int scale = Scale(growStats, unit, true);
  const int health = scale * growStats.healthGrowMultiplier / 1000;
  LongModifier& maxHealth = unit.numbers.maxHealth;
  unit.AddDamageMultiplier(scale * growStats.damageGrowMultiplier / 1000);
  maxHealth.AddMultiplier(health);
  unit.RadiusFixed = unit.unitStats().spatialStat->unitRadius * (scale + 1000) / 1000;
  ChangeMeleeRanges(unit, scale * growStats.rangeGrowMultiplier / 1000);
  unit.unitLife->HealDamage(unit, health * maxHealth.BaseStat() / 1000);
  if (visualizer) visualizer->StartEnlargeVisualizer(scale, unit);
}

void GrowEffect::EffectRemoved(Unit& unit) {
  if (visualizer) visualizer->ShrinkVisualizer(unit);
  if (!std::exchange(enlarged, false)) return;  // called twice for the ruin of a tower
  const int scale = Scale(growStats, unit, false);
  LongModifier& maxHealth = unit.numbers.maxHealth;
  maxHealth.SubtractMultiplier(scale * growStats.healthGrowMultiplier / 1000);
  if (maxHealth < unit.unitLife->currentLife()) unit.unitLife->HealToMaxHealth(unit);
  unit.SubtractDamageMultiplier(scale * growStats.damageGrowMultiplier / 1000);
  ChangeMeleeRanges(unit, -(scale * growStats.rangeGrowMultiplier / 1000));
  unit.RadiusFixed = unit.unitStats().spatialStat->unitRadius;
}

// Only the range in the unit's rule decides whether it is a melee unit. Changes by other effects do not count.
void GrowEffect::ChangeMeleeRanges(Unit& unit, int multiplier) const {
  const auto change = [&](IntModifier& range) {
    if (range.GetBaseStat() - unit.unitStats().spatialStat->unitRadius < growStats.meleeUnitRangeCutOff)
      range.AddMultiplier(multiplier);
  };
  for (UnitNumbers::Attack& attack : unit.numbers.attacks) change(attack.range);
  change(unit.numbers.attack.range);
}

}  // namespace battle
