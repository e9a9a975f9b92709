// Temporarily enlarges units. They get more health, damage and size, and melee units also more range.
#pragma once

#include "battle/spells/cards/spell.h"
#include "battle/spells/effects/timed_effect.h"

namespace battle {

struct GrowCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  int defaultGrowScale = Read("defaultGrowScale");
  int titanGrowScale = Read("titanGrowScale");
  int tolvarkGrowScale = Read("tolvarkGrowScale");  // for a few special unit types
  int meleeUnitRangeCutOff = Read("meleeUnitRangeCutOff");
  int damageGrowMultiplier = Read("damageGrowMultiplier");  // these three are multiplied by the scale
  int healthGrowMultiplier = Read("healthGrowMultiplier");
  int rangeGrowMultiplier = Read("rangeGrowMultiplier");
};

// A unit grows only once: another cast just restarts the duration.
class GrowCard final : public InstantSpell<GrowCardStat> {
  void ApplyTo(Unit& unit) override;
};

class GrowEffect : public TimeLimitedEffect, public IUnitSpellEffect {
 public:
  explicit GrowEffect(const GrowCardStat& growStats) : growStats(growStats) {}
  void EffectAdded(Unit& unit) override;
  void EffectRemoved(Unit& unit) override;

 private:
  void ChangeMeleeRanges(Unit& unit, int multiplier) const;

  const GrowCardStat& growStats;
  IUnitEffectVisualizer* visualizer = nullptr;
  bool enlarged = false;
};

}  // namespace battle
