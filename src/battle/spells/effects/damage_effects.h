// Effects that reduce health: damage over time after a hit, damaging auras, and units that decay.
#pragma once

#include "battle/spells/effects/timed_effect.h"

namespace battle {

class DamagePerTickEffect : public ShownEffect {
 public:
  using ShownEffect::ShownEffect;
  // At most one tick per frame; the remaining time carries over.
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;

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

// Each hit adds another effect. Unlike the others, it deals several ticks if a frame is long enough.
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

// An aura that damages the unit's enemies, except buildings.
CorruptRadiusEffect* MakeCorruptRadiusEffect(Unit& unit, int64_t radius, int64_t tickDuration, int64_t damagePerTick);

// Damages and slows the enemies around its unit. The unit loses health for each of them.
class DamageAndDecayEffect : public IUnitEffect {
 public:
  explicit DamageAndDecayEffect(const DamageAndDecayStat& stat) : stat(stat) {}

  // The unit's position within the patch; only used by its visual.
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

// Reduces the health of a wall, faster for each allied unit between the wall and their castle. Once the wall is
// breached, the rest belongs to nobody, and every unit beside it counts.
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
