// Which units an attack hits, and how much damage they take. A unit's rule chooses its damage. If a unit has several,
// the damage index selects one of them; a single damage ignores the index.
//
// Every amount depends on the victim: a building, a titan, both (the larger amount applies) or neither. All damage
// except healing is scaled by the attacker's current damage multiplier.
#pragma once

#include <array>
#include <vector>

#include "battle/simulation/combat/target_search.h"
#include "battle/simulation/names.h"
#include "battle/simulation/stats/damage_stats.h"
#include "lockstep/spatial/overlap_shapes.h"

namespace battle {

int64_t AmountByTargetType(const Unit& toUnit, int64_t plain, int64_t vsBuilding, int64_t vsTitan);
// For damages that do not support a blast on death: raises an error if there is no target.
Unit& NeedTarget(const Unit& unit, Unit* toUnit);

// An additional effect of a hit on its victim.
class IDamageEffect {
 public:
  virtual ~IDamageEffect() = default;
  virtual void ApplyDamageEffect(Unit& fromUnit, Unit& toUnit) = 0;
};

class IUnitDamage {
 public:
  virtual ~IUnitDamage() = default;
  virtual void Initialize(Unit& /*unit*/) {}
  virtual void SetDamageEffect(int /*damageIndex*/, IDamageEffect* effect) { damageEffect = effect; }
  // `unit` attacks `toUnit`, which is null for a blast on death. Only damages that spread around the attacker support
  // that.
  virtual void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) = 0;

 protected:
  void ApplyEffect(Unit& unit, Unit& toUnit) const {
    if (damageEffect) damageEffect->ApplyDamageEffect(unit, toUnit);
  }
  IDamageEffect* damageEffect = nullptr;
};

// Hits the target and everything around it.
class SimpleDamage : public IUnitDamage {
 public:
  using Stat = DamageStat;  // the record it reads
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

  static int64_t CalculateDamageByTargetTypeWithModifier(const Unit& fromUnit, const Unit& toUnit);
  static void ApplyDamageBasedOnTargetType(Unit& fromUnit, Unit& toUnit);
  static void ApplyDamageKnockbackBasedOnTargetType(Unit& fromUnit, Unit& toUnit, Vector2Fixed direction,
                                                    int knockbackSpeed, int knockbackDuration);

 protected:
  OverlapCircle overlapCircle;
};

// Like SimpleDamage, with the second set of values.
class SecondaryDamage final : public SimpleDamage {
 public:
  using Stat = MultiDamageStat;
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

  static int64_t CalculateSecondaryDamageByTargetTypeWithModifier(const Unit& fromUnit, const Unit& toUnit);
  static void ApplySecondaryDamageBasedOnTargetType(Unit& fromUnit, Unit& toUnit);
  static void ApplySecondaryDamageKnockbackBasedOnTargetType(Unit& fromUnit, Unit& toUnit, Vector2Fixed direction,
                                                             int knockbackSpeed, int knockbackDuration);
};

// Hits everything around the target, but not the target itself.
class ExtraSplashDamage final : public IUnitDamage {
 public:
  using Stat = ExtraSplashDamageStat;
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

  static void ApplyDamageBasedOnTargetType(Unit& fromUnit, Unit& toUnit);

 private:
  OverlapCircle overlapCircle;
};

// Hits everything around the attacker.
class SplashOnlyDamage final : public SimpleDamage {
 public:
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;
};

// Heals the target, then the allies around the healer.
class HealDamage final : public SimpleDamage {
 public:
  using Stat = HealDamageStat;
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

  // Returns false if this healer cannot heal that kind of unit.
  static bool ApplyHealBasedOnTargetType(Unit& fromUnit, Unit& toUnit);
};

// Increases the longer the attack lasts.
class ScalingDamage final : public IUnitDamage {
 public:
  using Stat = ScalingDamageStat;
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

  static int64_t CalculateDamageByTargetTypeWithModifier(const Unit& fromUnit, const Unit& toUnit);

 private:
  OverlapCircle overlapCircle;
};

// Hits the target and a rectangle in front of the attacker.
class LineDamage final : public IUnitDamage {
 public:
  using Stat = DamageStat;
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

 private:
  RectangleSearch rectangleSearch;
};

// Hits the target and a rectangle behind it.
class SplashLineDamage final : public IUnitDamage {
 public:
  using Stat = SplashLineDamageStat;
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

 private:
  RectangleSearch rectangleSearch;
};

// Hits the target and an arc in front of the attacker, and knocks the victims back.
class ArcSplashDamage final : public IUnitDamage {
 public:
  using Stat = ArcSplashDamageStat;
  void Initialize(Unit& unit) override;
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

 private:
  void Strike(Unit& unit, Unit& toUnit) const;
  OverlapCircle overlapCircle;  // the radius is set when the unit is created
};

// Two to four damages, selected by the damage index.
class MultipleDamage final : public IUnitDamage {
 public:
  explicit MultipleDamage(std::vector<IUnitDamage*> damages) : multipleDamage(std::move(damages)) {}
  void Initialize(Unit& unit) override;
  void SetDamageEffect(int damageIndex, IDamageEffect* effect) override;
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

 private:
  std::vector<IUnitDamage*> multipleDamage;
};

}  // namespace battle
