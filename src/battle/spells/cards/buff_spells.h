// Spells that strengthen or weaken the units in their circle for a while.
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

  bool IsTargetUnitValid(const Unit& unit) const override;  // only buildings that attack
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

// Lowers the unit's maximum health once and for good. What share of it the unit has stays the same.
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

// More damage taken, and more with every tick: but only while the unit's whole factor is below the maximum.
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
  int expandDuration = Read("expandDuration");  // from the smallest to the largest circle; 0: it does not grow
  int contractDuration = Read("contractDuration");
  int maxRadius = Read("maxRadius");
  int minRadius = Read("minRadius");
};

// Protects units inside it, and for a while those that have left. Its radius oscillates between two values.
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
