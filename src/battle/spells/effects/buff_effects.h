// Effects that temporarily strengthen or weaken a unit. Several of them on one unit add up.
#pragma once

#include "battle/spells/effects/timed_effect.h"

namespace battle {

// Changes the speed by a number of thousandths. The opposite change reverts it exactly.
void ChangeAttackSpeed(Unit& unit, int64_t multiplierIncrease);
void ChangeMoveSpeed(Unit& unit, int64_t multiplierIncrease);

// Changes a unit, and reverts exactly that change when it ends.
class BuffEffect : public ShownEffect {
 public:
  using ShownEffect::ShownEffect;
  void EffectAdded(Unit& unit) final;
  void EffectRemoved(Unit& unit) final;

 protected:
  virtual void Change(Unit& unit, int direction) = 0;  // direction: 1 applies the change, -1 reverts it
};

class HasteEffect : public BuffEffect {
 public:
  HasteEffect() : BuffEffect(UnitEffectId::Haste) {}

  int attackSpeedMultiplierIncrease = 0;
  int moveSpeedMultiplierIncrease = 0;

 protected:
  void Change(Unit& unit, int direction) override;
};

class HasteSpellEffect : public HasteEffect, public IUnitSpellEffect {};
class HasteFromAuraEffect final : public HasteEffect {};

// Speeds up the allies around its unit for as long as they stay there.
class HasteAuraEffect : public AuraEffect {
 public:
  int attackSpeedMultiplierIncrease = 0;
  int moveSpeedMultiplierIncrease = 0;

  void TargetAddedToRadius(Unit& unit) override;
  void TargetRemovedFromRadius(Unit& unit) override;
  void EffectRemoved(Unit& carrier) override;
};

class HoldTheLineEffect : public BuffEffect, public IUnitSpellEffect {
 public:
  HoldTheLineEffect() : BuffEffect(UnitEffectId::HoldTheLine) {}

  int attackSpeedMultiplierIncrease = 0;

 protected:
  void Change(Unit& unit, int direction) override;
};

class SlowEffect : public BuffEffect, public IUnitSpellEffect {
 public:
  SlowEffect() : BuffEffect(UnitEffectId::Slow) {}

  int attackSpeedMultiplierDecrease = 0;
  int moveSpeedMultiplierDecrease = 0;

 protected:
  void Change(Unit& unit, int direction) override;
};

class SlowMovementEffect : public BuffEffect, public IUnitSpellEffect {
 public:
  int moveSpeedMultiplierDecrease = 0;

 protected:
  void Change(Unit& unit, int direction) override;
};

// If the unit already has this effect, restarts its duration, but keeps its strength.
void SlowMovement(Unit& victim, int64_t duration, int moveSpeedMultiplierDecrease);

// The unit deals more damage and takes less.
class DamageIncreaseEffect : public BuffEffect, public IUnitSpellEffect {
 public:
  DamageIncreaseEffect() : BuffEffect(UnitEffectId::DamageIncrease) {}

  int damageMultiplierIncrease = 0;
  int damageTakenMultiplierDecrease = 0;

 protected:
  void Change(Unit& unit, int direction) override;
};

// The rage that the rune Berserk gives to all units.
class RageEffect : public BuffEffect {
 public:
  RageEffect() : BuffEffect(UnitEffectId::Berserk) {}

  int64_t damageMultiplierIncrease = 0;
  int64_t moveSpeedMultiplierIncrease = 0;

 protected:
  void Change(Unit& unit, int direction) override;
};

// The Orc Berserker's own rage, in which it also strikes faster and is invulnerable.
class BerserkUnitEffect final : public RageEffect {
 public:
  int64_t attackSpeedMultiplierIncrease = 0;

 protected:
  void Change(Unit& unit, int direction) override;
};

class ValkyrieBuffEffect : public BuffEffect {
 public:
  ValkyrieBuffEffect() : BuffEffect(UnitEffectId::ValkyrieBuff) {}

  int damageMultiplierIncrease = 0;

 protected:
  void Change(Unit& unit, int direction) override;
};

// Hits heal the unit instead.
class ReverseDamageEffect : public BuffEffect {
 public:
  ReverseDamageEffect() : BuffEffect(UnitEffectId::ReverseDamage) {}

  int reverseDamageMultiplier = 0;

 protected:
  void Change(Unit& unit, int direction) override;
};

// Reduces the damage taken. The amount depends on the type of unit.
class ProtectionUnitEffect : public BuffEffect {
 public:
  // Also used with UnitEffectId::Crystallize.
  explicit ProtectionUnitEffect(UnitEffectId id = UnitEffectId::Protection) : BuffEffect(id) {}

  int damageTakenByBuildingsMultiplierDecrease = 0;
  int damageTakenByTitansMultiplierDecrease = 0;
  int damageTakenMultiplierDecrease = 0;

 protected:
  void Change(Unit& unit, int direction) override;
};

class ProtectionUnitSpellEffect final : public ProtectionUnitEffect, public IUnitSpellEffect {};

class SpellImmunityEffect final : public BuffEffect, public IUnitSpellEffect {
 public:
  SpellImmunityEffect() : BuffEffect(UnitEffectId::SpellImmunity) {}

 protected:
  void Change(Unit& unit, int direction) override;
};

inline bool IsSpellImmune(const Unit& unit) { return unit.numbers.isSpellImmune; }
void RemoveSpellEffects(Unit& unit);  // including beneficial ones
void AddSpellImmunity(Unit& unit, int64_t duration);

class RegenerationEffect : public ShownEffect {
 public:
  using ShownEffect::ShownEffect;
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;

  int64_t millihealthPerSecond = 0;
};

class RegenerationWithVisualEffect : public RegenerationEffect, public IUnitSpellEffect {
 public:
  using RegenerationEffect::RegenerationEffect;
};

// Additional hit points that decay over time. With several such effects on a unit, each of them reduces the whole pool.
class ArmorEffect : public IUnitEffect {
 public:
  int64_t armorAdd = 0;
  int64_t armorAddPercent = 0;  // of the unit's maximum health, in thousandths
  int64_t armorDecayMultiplier = 1000;

  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit& unit) override { AddArmor(unit); }
  void EffectRemoved(Unit&) override {}
  void AddArmor(Unit& unit);
};

}  // namespace battle
