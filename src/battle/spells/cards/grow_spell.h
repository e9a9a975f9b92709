// Makes units large for a while: more damage and health, a wider body, and a longer reach for those who fight hand to
// hand.
#pragma once

#include "battle/spells/cards/spell.h"
#include "battle/spells/effects/timed_effect.h"

namespace battle {

struct GrowCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  int defaultGrowScale = Read("defaultGrowScale");
  int titanGrowScale = Read("titanGrowScale");
  int tolvarkGrowScale = Read("tolvarkGrowScale");  // of a few kinds of units
  int meleeUnitRangeCutOff = Read("meleeUnitRangeCutOff");
  int damageGrowMultiplier = Read("damageGrowMultiplier");  // these three: how much of the scale goes into what
  int healthGrowMultiplier = Read("healthGrowMultiplier");
  int rangeGrowMultiplier = Read("rangeGrowMultiplier");
};

// A unit grows once: a second cast only starts its time anew.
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
