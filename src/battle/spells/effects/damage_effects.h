// Effects that take health away: what a hit leaves on its victim, auras that hurt, and units that waste away.
#pragma once

#include "battle/spells/effects/timed_effect.h"

namespace battle {

class DamagePerTickEffect : public ShownEffect {
 public:
  using ShownEffect::ShownEffect;
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;  // one tick at most; the rest carries over

  int64_t tickDuration = 0;
  int64_t damagePerTick = 0;

 protected:
  int64_t accumulatedTickMilliseconds = 0;
};

class BurningUnitEffect final : public DamagePerTickEffect {
 public:
  BurningUnitEffect() : DamagePerTickEffect(UnitEffectId::Burning) {}
};

class CorruptedUnitEffect : public DamagePerTickEffect, public IUnitHealDampenEffect {
 public:
  CorruptedUnitEffect() : DamagePerTickEffect(UnitEffectId::Corrupted) {}
  int64_t GetPercentHealingReduced() const override { return millimultiplierHealingReduced; }

  int64_t millimultiplierHealingReduced = 0;
};

// Every hit leaves another one, and each makes up for all the ticks of a long step.
class DamageOverTimeUnitEffect : public DamagePerTickEffect {
 public:
  using DamagePerTickEffect::DamagePerTickEffect;
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
};

class CorruptRadiusEffect : public AuraEffect {
 public:
  CorruptRadiusEffect() { effectId = UnitEffectId::CorruptRadius; }
  void TargetTickUpdateInRadius(Unit& target) override;

  int64_t damagePerTick = 0;
};

// Around a unit, against its enemies; buildings stay clean.
CorruptRadiusEffect* MakeCorruptRadiusEffect(Unit& unit, int64_t radius, int64_t tickDuration, int64_t damagePerTick);

// Hurts and slows the enemies around its unit, at the price of the unit's own life for each of them.
class DamageAndDecayEffect : public IUnitEffect {
 public:
  explicit DamageAndDecayEffect(const DamageAndDecayStat& stat) : stat(stat) {}

  // Where in the patch the unit was planted; only its picture asks.
  int64_t distanceFromCenter = 0;
  int64_t spellRadius = 0;

  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit&) override {}
  void EffectRemoved(Unit&) override {}

 private:
  const DamageAndDecayStat& stat;
  int64_t accumulatedTickMilliseconds = 0;
  OverlapCircle overlapCircle;
};

class DecayEffect : public IUnitEffect {
 public:
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit& unit) override;
  void EffectRemoved(Unit&) override {}

 private:
  const DecayingLifeStat* stat = nullptr;
};

// Wears a wall away, and faster for each of its own troops between it and their castle.
class WallDecayEffect : public IUnitEffect {
 public:
  explicit WallDecayEffect(const WallDecayLifeStat& stat) : stat(stat) {}
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit& unit) override;
  void EffectRemoved(Unit&) override {}

 private:
  const WallDecayLifeStat& stat;
  FlagCheck friends;
  OverlapCircle overlapCircle;
};

class DieAfterDelayUnitEffect : public TimeLimitedEffect {
 public:
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit&) override {}
  void EffectRemoved(Unit&) override {}
};

}  // namespace battle
