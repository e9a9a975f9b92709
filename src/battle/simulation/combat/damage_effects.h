// The additional effects of hits. Durations are in milliseconds, damage in thousandths of a hit point.
#pragma once

#include "battle/simulation/combat/damage.h"
#include "battle/simulation/context/game_constants.h"
#include "catalogue/catalogue.h"

namespace battle {

// Pushes the victim away from the attacker. Buildings and titans are not moved.
class KnockbackDamage final : public IDamageEffect {
 public:
  void ApplyDamageEffect(Unit& fromUnit, Unit& toUnit) override;
};

// Pushes the victim towards another unit. Titans are moved too.
class KnockbackTowardsUnitDamage final : public IDamageEffect {
 public:
  Unit* knockbackTarget = nullptr;
  void ApplyDamageEffect(Unit& fromUnit, Unit& toUnit) override;
};

class BurningDamageEffect final : public IDamageEffect {
 public:
  int64_t effectDuration = 0;
  int64_t tickDuration = 0;
  int64_t damagePerTick = 0;
  int64_t damagePerTickVsTitans = 0;
  int64_t damagePerTickVsBuildings = 0;
  void ApplyDamageEffect(Unit& fromUnit, Unit& toUnit) override;
};

class CorruptedDamageEffect final : public IDamageEffect {
 public:
  int64_t effectDuration = 0;
  int64_t tickDuration = 0;
  int64_t damagePerTick = 0;
  int64_t millimultiplierHealingReduced = 0;
  void ApplyDamageEffect(Unit& fromUnit, Unit& toUnit) override;
};

class DamageOverTimeEffect final : public IDamageEffect {
 public:
  UnitEffectId unitEffectId = {};
  int64_t millisecondsTillEffectExpires = 0;
  int64_t tickDuration = 0;
  int64_t damagePerTick = 0;
  int64_t damagePerTickVsTitan = 0;
  int64_t damagePerTickVsBuilding = 0;
  void ApplyDamageEffect(Unit& fromUnit, Unit& toUnit) override;
};

class FearDamageEffect final : public IDamageEffect {
 public:
  int64_t effectDuration = 0;
  void ApplyDamageEffect(Unit& fromUnit, Unit& toUnit) override;
};

class FrozenDamageEffect final : public IDamageEffect {
 public:
  int64_t effectDuration = 0;
  void ApplyDamageEffect(Unit& fromUnit, Unit& toUnit) override;
};

class MultipleEffect final : public IDamageEffect {
 public:
  std::vector<IDamageEffect*> unitEffects;
  void ApplyDamageEffect(Unit& fromUnit, Unit& toUnit) override {
    for (IDamageEffect* effect : unitEffects) effect->ApplyDamageEffect(fromUnit, toUnit);
  }
};

}  // namespace battle
