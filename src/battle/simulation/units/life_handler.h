// A unit's health, and everything that reduces or prevents damage to it. Health, damage and armour are in thousandths
// of a hit point; multipliers are in thousandths.
#pragma once

#include "battle/simulation/names.h"
#include "battle/simulation/stats/stat_modifiers.h"

namespace battle {

class LifeHandler {
 public:
  int64_t currentLife() const { return currentHitPoints; }
  int64_t currentLifeFraction() const;  // of the maximum; at least 10 while any life is left
  int64_t currentArmor() const { return currentArmorPoints; }
  int64_t currentArmorFraction() const;
  int64_t currentDamageMultiplier() const { return currentDamageTakenMultiplier; }

  void Initialize(Unit& unit);

  // Damage, and healing by an amount or percentage, only affect a living unit that is in play.
  void TakeDamage(Unit& unit, int64_t damage);
  void TakeDamageAndKnockback(Unit& unit, int64_t damage, Vector2Fixed knockbackDirection, int knockbackSpeed,
                              int knockbackDuration);
  void TakeUnresistableDamage(Unit& unit, int64_t damage);  // ignores multipliers, armour and immunities
  void Crumble(Unit& unit, int64_t damage);                 // the same, but nobody has struck it
  void HealDamage(Unit& unit, int64_t millihealthHealed);
  void HealDamagePercent(Unit& unit, int64_t millimultiplierHealed, int64_t maxMillidamageHealed);
  void HealToMaxHealth(Unit& unit);

  // Factors on the damage taken: a multiplier of 500 adds half, a divisor of 500 halves it.
  void AddDamageMultiplier(int64_t multiplier) { currentDamageTakenMultiplier.AddMultiplier(multiplier); }
  void SubtractDamageMultiplier(int64_t multiplier) { currentDamageTakenMultiplier.SubtractMultiplier(multiplier); }
  void AddDamageDivisor(int64_t divisor) { currentDamageTakenMultiplier.AddDivisor(divisor); }
  void SubtractDamageDivisor(int64_t divisor) { currentDamageTakenMultiplier.SubtractDivisor(divisor); }

  // Immunities are counted. A count can drop below 0, and then the next immunity has no effect.
  void SetDamageImmune() { ++immunityStackSize; }
  void RemoveDamageImmune() { --immunityStackSize; }
  void SetDeathImmune() { ++deathImmunityStackSize; }  // damage leaves at least 1 thousandth of a hit point
  bool isDamageImmune() const { return immunityStackSize > 0; }
  bool isDeathImmune() const { return deathImmunityStackSize > 0; }

  // While this is above 0, damage heals by that factor, and armour is inactive.
  void IncreaseReverseDamageMultiplier(int damageMultiplier) { currentReversingDamageMultiplier += damageMultiplier; }

  void AddArmor(int64_t armorPoints) { currentArmorPoints += armorPoints; }
  void AddArmorPercent(int64_t armorPercent) { currentArmorPoints += armorPercent * MaxHealth() / 1000; }
  void RemoveArmor(int64_t armorPoints) { currentArmorPoints = Max(currentArmorPoints - armorPoints, 0); }

 private:
  struct Knockback;

  int64_t MaxHealth() const;
  int64_t HealingLeft(const Unit& unit) const;
  void TakeResistibleDamage(Unit& unit, int64_t damage, const Knockback* knockback);
  void ChangeHealth(Unit& unit, int64_t damage, const Knockback* knockback, bool isStruck = true);
  void SetHealth(Unit& unit, int64_t health);

  Unit* unit = nullptr;
  int64_t currentHitPoints = 0;
  LongMultiplicativeModifier currentDamageTakenMultiplier{1000};
  int immunityStackSize = 0;
  int deathImmunityStackSize = 0;
  int currentReversingDamageMultiplier = 0;
  int64_t currentArmorPoints = 0;
};

}  // namespace battle
