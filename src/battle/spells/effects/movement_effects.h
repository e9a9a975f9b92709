// Effects that control a unit's movement: charges, blinks, the march from a spawner, and several ways to keep a new or
// enchanted unit out of the fight.
#pragma once

#include "battle/simulation/combat/unit_attack.h"
#include "battle/spells/effects/timed_effect.h"

namespace battle {

// Makes the unit charge at a building as soon as one is close enough.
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

// Hits the building and dies on impact. Distances are measured to the building's edge, not to its centre.
class RamTargetAndDieEffect : public ChargeBuildingEffect {
 public:
  using ChargeBuildingEffect::ChargeBuildingEffect;
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;

 protected:
  int64_t DistanceTo(const Unit& unit, const Unit& target) const override;
};

// Makes the unit charge at the enemy castle when enough enemies surround it. Troops in its way are knocked aside.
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
  std::vector<Unit*> unitsHit;  // during the current charge
};

// Teleports the unit behind the troop it is approaching, and makes it immune to damage for a moment.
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

// Keeps a unit out of the fight: it cannot be targeted, does not collide and does not attack.
class WithdrawnEffect : public ShownEffect {
 public:
  using ShownEffect::ShownEffect;
  void EffectRemoved(Unit& unit) override;

 protected:
  void PauseAttack(Unit& unit);

  NoAttack noAttack;
  IUnitAttack* attackMeanwhile = &noAttack;
};

// Sends newly spawned units towards the enemy castle before they start to fight.
class MoveToEnemyCastleEffect : public WithdrawnEffect, public IUnitSpellEffect {
 public:
  using WithdrawnEffect::WithdrawnEffect;
  void EffectAdded(Unit& unit) override;
};

// Hides a unit below the portal for a moment, then makes it rise.
class PortalSpawnRiseEffect : public WithdrawnEffect {
 public:
  PortalSpawnRiseEffect() : WithdrawnEffect(UnitEffectId::PortalSpawn) {}
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit& unit) override;

  int64_t riseDelayRemaining = 0;

 private:
  bool effectTriggered = false;
};

// Knocks back a unit spawned by a dying one. The unit needs a moment to recover before it fights.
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
