// Who is hit when an attack lands, and how hard. A unit has one damage, chosen by its rule. The damage index of a hit
// picks one of several damages; those that are alone ignore it.
//
// Every amount depends on what the victim is: a building, a titan, both (then the larger counts) or neither. All but
// healing is scaled by what the attacker deals at the time.
#pragma once

#include <array>
#include <vector>

#include "battle/simulation/combat/target_search.h"
#include "battle/simulation/names.h"
#include "battle/simulation/stats/damage_stats.h"
#include "lockstep/spatial/overlap_shapes.h"

namespace battle {

int64_t AmountByTargetType(const Unit& toUnit, int64_t plain, int64_t vsBuilding, int64_t vsTitan);

// Something that a hit does to its victim beside the damage.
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
  // `unit` attacks. A last blast has no target: only damages that spread around the attacker can do that.
  virtual void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) = 0;

 protected:
  void ApplyEffect(Unit& unit, Unit& toUnit) const {
    if (damageEffect) damageEffect->ApplyDamageEffect(unit, toUnit);
  }
  IDamageEffect* damageEffect = nullptr;
};

// The target, and all around it.
class SimpleDamage : public IUnitDamage {
 public:
  using Stat = DamageStat;  // what it reads
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

  static int64_t CalculateDamageByTargetTypeWithModifier(const Unit& fromUnit, const Unit& toUnit);
  static void ApplyDamageBasedOnTargetType(Unit& fromUnit, Unit& toUnit);
  static void ApplyDamageKnockbackBasedOnTargetType(Unit& fromUnit, Unit& toUnit, Vector2Fixed direction,
                                                    int knockbackSpeed, int knockbackDuration);

 protected:
  OverlapCircle overlapCircle;
};

// The same with the second set of values.
class SecondaryDamage final : public SimpleDamage {
 public:
  using Stat = MultiDamageStat;
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

  static int64_t CalculateSecondaryDamageByTargetTypeWithModifier(const Unit& fromUnit, const Unit& toUnit);
  static void ApplySecondaryDamageBasedOnTargetType(Unit& fromUnit, Unit& toUnit);
  static void ApplySecondaryDamageKnockbackBasedOnTargetType(Unit& fromUnit, Unit& toUnit, Vector2Fixed direction,
                                                             int knockbackSpeed, int knockbackDuration);
};

// All around the target, but not the target.
class ExtraSplashDamage final : public IUnitDamage {
 public:
  using Stat = ExtraSplashDamageStat;
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

  static void ApplyDamageBasedOnTargetType(Unit& fromUnit, Unit& toUnit);

 private:
  OverlapCircle overlapCircle;
};

// All around the attacker.
class SplashOnlyDamage final : public SimpleDamage {
 public:
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;
};

// Heals the target, then the allies around the healer.
class HealDamage final : public SimpleDamage {
 public:
  using Stat = HealDamageStat;
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

  static bool ApplyHealBasedOnTargetType(Unit& fromUnit, Unit& toUnit);  // false: this healer has nothing for it
};

// Grows with the time that the attack goes on.
class ScalingDamage final : public IUnitDamage {
 public:
  using Stat = ScalingDamageStat;
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

  static int64_t CalculateDamageByTargetTypeWithModifier(const Unit& fromUnit, const Unit& toUnit);

 private:
  OverlapCircle overlapCircle;
};

// The target, and a rectangle ahead of the attacker.
class LineDamage final : public IUnitDamage {
 public:
  using Stat = DamageStat;
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

 private:
  RectangleSearch rectangleSearch;
};

// The target, and a rectangle beyond it.
class SplashLineDamage final : public IUnitDamage {
 public:
  using Stat = SplashLineDamageStat;
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

 private:
  RectangleSearch rectangleSearch;
};

// The target, and an arc in front of the attacker, pushed away.
class ArcSplashDamage final : public IUnitDamage {
 public:
  using Stat = ArcSplashDamageStat;
  void Initialize(Unit& unit) override;
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

 private:
  void Strike(Unit& unit, Unit& toUnit) const;
  OverlapCircle overlapCircle;  // its radius is fixed when the unit is made
};

// Two to four damages, one for each damage index.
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
