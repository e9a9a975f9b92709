// Spells with lasting effects on the units they touch: an infection that spreads, and a puddle that slows.
#pragma once

#include "battle/spells/cards/spell.h"
#include "battle/spells/effects/timed_effect.h"

namespace battle {

struct ContagionCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  int spreadChance = Read("spreadChance");
  int secondaryRadius = Read("secondaryRadius");  // added to the radius of the infected unit
  int damagePerTick = Read("damagePerTick");
  int titanDamagePerTick = Read("titanDamagePerTick");
  int tickDuration = Read("tickDuration");
  int maxDuration = Read("maxDuration");  // all infections end this long after the cast
  int numberOfTicks = Read("numberOfTicks");
  int millimultiplierHealingReduced = Read("millimultiplierHealingReduced");
};

class ContagionCard final : public RadiusSpell<ContagionCardStat> {
 public:
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

  // Infects units that this cast has not infected yet. The first spread always succeeds, later ones depend on chance.
  void SpreadContagion(Vector2Fixed origin, int64_t radius, bool shouldTriggerInitalTick);
  void SpreadFrom(const Unit& unit, bool shouldTriggerInitalTick);
  void Cured(const Unit& unit) { std::erase(unitsInfected, &unit); }

 protected:
  void CardStart() override;

 private:
  std::vector<const Unit*> unitsInfected;
  bool isInitalHit = true;
};

class ContagionEffect : public ShownEffect, public IUnitSpellEffect, public IUnitHealDampenEffect {
 public:
  ContagionEffect(ContagionCard& spell, const ContagionCardStat& stats, bool shouldTriggerInitalTick)
      : ShownEffect(UnitEffectId::Contagion),
        spell(spell),
        contagionStats(stats),
        ticksRemaining(stats.numberOfTicks),
        shouldTriggerInitalTick(shouldTriggerInitalTick) {}
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit& unit) override;
  void EffectRemoved(Unit& unit) override;
  int64_t GetPercentHealingReduced() const override { return contagionStats.millimultiplierHealingReduced; }

 private:
  ContagionCard& spell;
  const ContagionCardStat& contagionStats;
  int ticksRemaining;
  int64_t accumulatedTickMilliseconds = 0;
  bool shouldTriggerInitalTick;  // units infected by this one can spread the infection immediately
};

struct SludgeCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  int moveSpeedMultiplierDecrease = Read("moveSpeedMultiplierDecrease");
  int attackSpeedMultiplierDecrease = Read("attackSpeedMultiplierDecrease");
  int puddleDuration = Read("puddleDuration");
  int impactDelay = Read("impactDelay");  // delay until the puddle appears
};

class SludgeCard final : public RadiusSpell<SludgeCardStat> {
 public:
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

 protected:
  void CardStart() override { ShowField(position); }

 private:
  void SludgeUnitsInPuddle();

  bool poolOut = true;
};

}  // namespace battle
