// Effects that decide where a unit goes: charges, blinks, the march from a spawner, and the ways in which a new or
// bewitched unit is kept out of the fight.
#pragma once

#include "battle/simulation/combat/unit_attack.h"
#include "battle/spells/effects/timed_effect.h"

namespace battle {

// Charges at a building as soon as it is near enough.
class ChargeBuildingEffect : public IUnitEffect {
 public:
  explicit ChargeBuildingEffect(const ChargeMovementStat& stat) : stat(stat) {}
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit&) override {}
  void EffectRemoved(Unit&) override {}

  bool usingChargeMovement = false;

 protected:
  virtual int64_t DistanceTo(const Unit& unit, const Unit& target) const;

 private:
  void SetCharging(Unit& unit, bool charging);

  const ChargeMovementStat& stat;
};

// Strikes it and dies on impact. Measures up to the building's wall, not to its centre.
class RamTargetAndDieEffect : public ChargeBuildingEffect {
 public:
  using ChargeBuildingEffect::ChargeBuildingEffect;
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;

 protected:
  int64_t DistanceTo(const Unit& unit, const Unit& target) const override;
};

// Runs for the enemy castle once enough enemies stand around it, and throws the troops in its way aside.
class ChargeCastleEffect : public IUnitEffect {
 public:
  ChargeCastleEffect(const ChargeMovementStat& stat, const KnockbackStat& knockback)
      : stat(stat), knockback(knockback) {}
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit&) override {}
  void EffectRemoved(Unit&) override {}

  bool usingChargeMovement = false;

 private:
  bool IsSurrounded(Unit& unit);
  void ThrowAside(Unit& unit);
  void SetCharging(Unit& unit, bool charging);

  const ChargeMovementStat& stat;
  const KnockbackStat& knockback;
  OverlapCircle overlapCircle;
  int64_t chargeTimeRemaining = 0, chargeCooldownRemaining = 0;
  std::vector<Unit*> unitsHit;  // by this charge
};

// Jumps behind the troop that the unit walks up to, and is immune to damage for a moment.
class AutoBlinkEffect : public IUnitEffect {
 public:
  explicit AutoBlinkEffect(const BlinkMovementStat& stat) : stat(stat) {}
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit& unit) override;
  void EffectRemoved(Unit& unit) override;

 private:
  void RemoveDamageImmunity(Unit& unit);

  const BlinkMovementStat& stat;
  int64_t currentBlinkCooldownDuration = 0;
  int64_t currentDamageImmuneDuration = 0;
  bool damageImmunityActive = false;
};

// Takes a unit out of the fight: it cannot be targeted, does not collide, and does not attack.
class WithdrawnEffect : public ShownEffect {
 public:
  using ShownEffect::ShownEffect;
  void EffectRemoved(Unit& unit) override;

 protected:
  void PauseAttack(Unit& unit);

  NoAttack noAttack;
  IUnitAttack* attackMeanwhile = &noAttack;
};

// How a unit released by another one first heads for the enemy castle.
class MoveToEnemyCastleEffect : public WithdrawnEffect, public IUnitSpellEffect {
 public:
  using WithdrawnEffect::WithdrawnEffect;
  void EffectAdded(Unit& unit) override;
};

// Hidden below the portal for a moment, then rising.
class PortalSpawnRiseEffect : public WithdrawnEffect {
 public:
  PortalSpawnRiseEffect() : WithdrawnEffect(UnitEffectId::PortalSpawn) {}
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit& unit) override;

  int64_t riseDelayRemaining = 0;

 private:
  bool effectTriggered = false;
};

// Throws a unit that was released by a dying one, which then gathers itself before it fights.
class KnockbackOnSpawnEffect : public TimeLimitedEffect {
 public:
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit& unit) override;
  void EffectRemoved(Unit& unit) override;

  int knockbackDuration = 0;
  Vector2Fixed knockbackMovementVector;

 private:
  NoAttack attack;
  bool knockbackApplied = false;
};

}  // namespace battle
