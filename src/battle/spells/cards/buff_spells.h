// Spells that temporarily strengthen or weaken the units in a circle.
#pragma once

#include <limits>

#include "battle/spells/cards/spell.h"
#include "battle/spells/effects/buff_effects.h"

namespace battle {

struct HasteCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  int attackSpeedMultiplierIncrease = Read("attackSpeedMultiplierIncrease");
  int moveSpeedMultiplierIncrease = Read("moveSpeedMultiplierIncrease");
};

class HasteCard final : public InstantSpell<HasteCardStat> {
  void ApplyTo(Unit& unit) override;
};

struct HoldTheLineCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  int attackSpeedMultiplierIncrease = Read("attackSpeedMultiplierIncrease");

  bool IsTargetUnitValid(const Unit& unit) const override;  // accepts only buildings that attack
};

class HoldTheLineCard final : public InstantSpell<HoldTheLineCardStat> {
  void ApplyTo(Unit& unit) override;
};

struct EnrageCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  int damageMultiplierIncrease = Read("damageMultiplierIncrease");
  int damageTakenMultiplierDecrease = ReadWithin("damageTakenMultiplierDecrease", 0, 1000);
};

class EnrageCard final : public InstantSpell<EnrageCardStat> {
  void ApplyTo(Unit& unit) override;
};

struct ArcaneAegisCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
};

class ArcaneAegisCard final : public InstantSpell<ArcaneAegisCardStat> {
  void ApplyTo(Unit& unit) override;
};

struct ShieldBreakCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  int hpPercentReduction = Read("hpPercentReduction");
  int damageIncreasePerTick = ReadWithin("damageIncreasePerTick", 0, std::numeric_limits<int>::max());
  int maxDamageIncrease = ReadWithin("maxDamageIncrease", 0, std::numeric_limits<int>::max());
  int tickDuration = Read("tickDuration");
};

class ShieldBreakCard final : public InstantSpell<ShieldBreakCardStat> {
 public:
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

 private:
  void ApplyTo(Unit& unit) override;
};

// Permanently lowers the unit's maximum health, once. The unit keeps the same percentage of it.
class ReduceMaxHPEffect : public ShownEffect, public IUnitSpellEffect {
 public:
  explicit ReduceMaxHPEffect(int hpPercentReduction)
      : ShownEffect(UnitEffectId::DamageTakenIncrease), hpPercentReduction(hpPercentReduction) {}
  bool UpdateEffect(Unit&, int64_t) override { return true; }
  void EffectAdded(Unit& unit) override;
  void EffectRemoved(Unit& unit) override;

 private:
  int hpPercentReduction;
};

// Increases the damage taken, and further with each tick while the unit's total multiplier is below the maximum.
class IncreaseDamageTakenEffect : public ShownEffect, public IUnitSpellEffect {
 public:
  explicit IncreaseDamageTakenEffect(const ShieldBreakCardStat& stats)
      : ShownEffect(UnitEffectId::DamageTakenIncrease), stats(stats) {}
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit& unit) override;
  void EffectRemoved(Unit& unit) override;

 private:
  int64_t Increase() const;

  const ShieldBreakCardStat& stats;
  int64_t completedTicks = 1;
  int64_t accumulatedTickMilliseconds = 0;
};

struct ProtectionCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  int damageTakenMultiplierDecrease = ReadWithin("damageTakenMultiplierDecrease", 0, 1000);
  int damageTakenByBuildingsMultiplierDecrease = ReadWithin("damageTakenByBuildingsMultiplierDecrease", 0, 1000);
  int damageTakenByTitansMultiplierDecrease = ReadWithin("damageTakenByTitansMultiplierDecrease", 0, 1000);
  int circleDuration = Read("circleDuration");
  // Time to grow from the smallest to the largest radius; 0 keeps the size constant.
  int expandDuration = Read("expandDuration");
  int contractDuration = Read("contractDuration");
  int maxRadius = Read("maxRadius");
  int minRadius = Read("minRadius");
};

// Protects the units inside, and those that have left for a while longer. The radius oscillates between two values.
class ProtectionCard final : public RadiusSpell<ProtectionCardStat> {
 public:
  void Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint,
                  const CardStat& stats) override;
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

  int64_t currentRadius = 0;

 protected:
  void CardStart() override { ShowField(position); }

 private:
  void Breathe(int64_t elapsedMilliseconds);
  void ProtectUnitsInCircle();

  int64_t expandPerSecond = 0;
  int64_t contractPerSecond = 0;
  bool expanding = false;
  bool contracting = false;
};

}  // namespace battle
