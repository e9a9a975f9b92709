// Spells that restore health: an instant ray, a lasting circle, and additional health for a building.
#pragma once

#include "battle/spells/cards/spell.h"

namespace battle {

struct HealingRayCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  int healMultiplier = Read("healMultiplier");  // relative to the unit's maximum health
  // Handed over with healMultiplier for each unit, so it applies per unit and not to the whole
  // cast.
  int maxMillihealthHealed = Read("maxMillihealthHealed");
};

class HealingRaySpell final : public RadiusSpell<HealingRayCardStat> {
 public:
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

 protected:
  void CardStart() override;
};

struct HealingCircleCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  // In thousandths of a health point, as it goes unchanged into the effect's millihealthPerSecond.
  int64_t healthPerSecond = Read("healthPerSecond");
  int64_t healthPerSecondTitan = Read("healthPerSecondTitan");
  // How long the circle hands out healing. The inherited effectDuration is separate: it sets how
  // long a unit keeps the healing after the circle last reached it.
  int circleDuration = Read("circleDuration");
};

class HealingCircleCard final : public RadiusSpell<HealingCircleCardStat> {
 public:
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

 protected:
  void CardStart() override { ShowField(position); }

 private:
  void HealUnitsInRadius();
};

struct ReinforceCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  // An absolute amount. IncreaseUnitsHealth converts it to a multiplier of the base health, so
  // strong and weak buildings gain about the same.
  int maxMillihealthAdded = Read("maxMillihealthAdded");
};

class ReinforceCard final : public RadiusSpell<ReinforceCardStat> {
 public:
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

 protected:
  void CardStart() override;

 private:
  void IncreaseUnitsHealth(Unit& unit);
};

}  // namespace battle
