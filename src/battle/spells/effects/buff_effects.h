// Effects that strengthen or weaken a unit for a while through its stats and its life. Several on one unit add up.
#pragma once

#include "battle/spells/effects/timed_effect.h"

namespace battle {

// By so many per mille of speed. An opposite change undoes it exactly.
void ChangeAttackSpeed(Unit& unit, int64_t multiplierIncrease);
void ChangeMoveSpeed(Unit& unit, int64_t multiplierIncrease);

// Changes something of its unit, and takes exactly that back in the end.
class BuffEffect : public ShownEffect {
 public:
  using ShownEffect::ShownEffect;
  void EffectAdded(Unit& unit) final;
  void EffectRemoved(Unit& unit) final;

 protected:
  virtual void Change(Unit& unit, int direction) = 0;  // 1 to apply, -1 to undo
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

// Hastes the allies around its carrier for as long as they stay.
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

// Refreshes the one that the unit has, by its own amount.
void SlowMovement(Unit& victim, int64_t duration, int moveSpeedMultiplierDecrease);

// Rage: more damage dealt, less taken.
class DamageIncreaseEffect : public BuffEffect, public IUnitSpellEffect {
 public:
  DamageIncreaseEffect() : BuffEffect(UnitEffectId::DamageIncrease) {}

  int damageMultiplierIncrease = 0;
  int damageTakenMultiplierDecrease = 0;

 protected:
  void Change(Unit& unit, int direction) override;
};

class BerserkUnitEffect final : public BuffEffect {
 public:
  BerserkUnitEffect() : BuffEffect(UnitEffectId::Berserk) {}

  int64_t damageMultiplierIncrease = 0;
  int64_t attackSpeedMultiplierIncrease = 0;
  int64_t moveSpeedMultiplierIncrease = 0;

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

// Hits heal the unit.
class ReverseDamageEffect : public BuffEffect {
 public:
  ReverseDamageEffect() : BuffEffect(UnitEffectId::ReverseDamage) {}

  int reverseDamageMultiplier = 0;

 protected:
  void Change(Unit& unit, int direction) override;
};

// Less damage taken, by what kind of unit it is.
class ProtectionUnitEffect : public BuffEffect {
 public:
  explicit ProtectionUnitEffect(UnitEffectId id = UnitEffectId::Protection) : BuffEffect(id) {}  // or Crystallize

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
void RemoveSpellEffects(Unit& unit);  // good and bad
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

// A pool of extra hit points that wears off. Every such effect on a unit wears at the whole pool.
class ArmorEffect : public IUnitEffect {
 public:
  int64_t armorAdd = 0;
  int64_t armorAddPercent = 0;  // of the unit's maximum health, per mille
  int64_t armorDecayMultiplier = 1000;

  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit& unit) override { AddArmor(unit); }
  void EffectRemoved(Unit&) override {}
  void AddArmor(Unit& unit);
};

}  // namespace battle
