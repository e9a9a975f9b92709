/*
 * Applies damage and healing to a unit's health. Resistible damage passes immunity, the damage
 * multiplier, armour and death immunity in that order, while the other kinds go straight to
 * ChangeHealth. There damage may be reversed into healing, and the outcome leads to death or to a
 * damage reaction with an optional push. Each change of health ends in SetHealth, which keeps it
 * between 0 and the maximum.
 */
#include "battle/simulation/units/life_handler.h"

#include "battle/simulation/context/hooks.h"
#include "battle/simulation/units/unit.h"
#include "battle/simulation/units/unit_death.h"
#include "battle/simulation/units/unit_movement.h"

namespace battle {

struct LifeHandler::Knockback {
  Vector2Fixed direction;
  int speed;
  int duration;

  void Push(Unit& unit) const { unit.unitMovement->ForceMovement(unit, duration, direction * speed); }
};

int64_t LifeHandler::MaxHealth() const { return unit->numbers.maxHealth; }

int64_t LifeHandler::currentLifeFraction() const {
  // With 1000 of 1000000 left the quotient is 1, which is raised to 10.
  return currentHitPoints < 1 ? 0 : Max(Div(currentHitPoints * 1000, MaxHealth()), 10);
}

int64_t LifeHandler::currentArmorFraction() const {
  // Armour can exceed the maximum health, so it is clamped to keep the fraction at 1000 or less.
  return Div(Clamp(currentArmorPoints, 0, MaxHealth()) * 1000, MaxHealth());
}

void LifeHandler::Initialize(Unit& owner) {
  unit = &owner;
  currentHitPoints = MaxHealth();
}

void LifeHandler::TakeDamage(Unit& hitUnit, int64_t damage) { TakeResistibleDamage(hitUnit, damage, nullptr); }

void LifeHandler::TakeDamageAndKnockback(Unit& hitUnit, int64_t damage, Vector2Fixed knockbackDirection,
                                         int knockbackSpeed, int knockbackDuration) {
  // Normalised, so that the speed alone sets the strength of the push.
  const Knockback knockback{knockbackDirection.Normalized(), knockbackSpeed, knockbackDuration};
  TakeResistibleDamage(hitUnit, damage, &knockback);
}

void LifeHandler::TakeResistibleDamage(Unit& hitUnit, int64_t damage, const Knockback* knockback) {
  if (!hitUnit.Alive || !hitUnit.doAvoidance || isDamageImmune()) return;
  damage = damage * currentDamageTakenMultiplier / 1000;
  if (currentArmorPoints > 0 && currentReversingDamageMultiplier < 1) {
    // Damage of 700 against armour of 500 uses up the armour and passes 200 on to health. Damage
    // that the armour absorbs fully leaves health alone, but still pushes the unit.
    if (damage > currentArmorPoints) {
      damage -= currentArmorPoints;
      currentArmorPoints = 0;
    } else {
      currentArmorPoints -= damage;
      if (knockback) knockback->Push(hitUnit);
      return;
    }
  }
  // With 300 left, damage of 500 is cut to 299. With 1 left it becomes 0, and the hit ends here
  // without a push.
  if (isDeathImmune() && currentHitPoints - damage < 1) damage = currentHitPoints - 1;
  if (damage > 0) ChangeHealth(hitUnit, damage, knockback);
}

void LifeHandler::TakeUnresistableDamage(Unit& hitUnit, int64_t damage) {
  if (hitUnit.Alive && hitUnit.doAvoidance && damage > 0) ChangeHealth(hitUnit, damage, nullptr);
}

void LifeHandler::Crumble(Unit& unit, int64_t damage) {
  if (unit.Alive && unit.doAvoidance && damage > 0) ChangeHealth(unit, damage, nullptr, false);
}

void LifeHandler::ChangeHealth(Unit& hitUnit, int64_t damage, const Knockback* knockback, bool isStruck) {
  // At a multiplier of 500, damage of 200 becomes -100, so the subtraction below adds 100 to
  // health. This also applies to unresistable damage and crumbling.
  if (currentReversingDamageMultiplier >= 1) damage = -(damage * currentReversingDamageMultiplier / 1000);
  SetHealth(hitUnit, currentHitPoints - damage);
  if (currentHitPoints < 1) {
    // Must come before the death is handled, since Unit::LeavePlay clears the visualizer.
    if (knockback && hitUnit.unitVisualizer)
      hitUnit.unitVisualizer->ApplyVisualizerKnockback(knockback->direction, knockback->duration, knockback->speed);
    hitUnit.unitDeath->HandleDeath(hitUnit);
  } else {
    hitUnit.HandleDamage(isStruck);
    if (knockback) knockback->Push(hitUnit);
  }
}

void LifeHandler::SetHealth(Unit& changedUnit, int64_t health) {
  currentHitPoints = Clamp(health, 0, MaxHealth());
  changedUnit.HandleHealthChange();
}

void LifeHandler::HealDamage(Unit& healedUnit, int64_t millihealthHealed) {
  if (!healedUnit.Alive || !healedUnit.doAvoidance) return;
  SetHealth(healedUnit, currentHitPoints + HealingLeft(healedUnit) * millihealthHealed / 1000);
}

void LifeHandler::HealDamagePercent(Unit& healedUnit, int64_t millimultiplierHealed, int64_t maxMillidamageHealed) {
  if (!healedUnit.Alive || !healedUnit.doAvoidance) return;
  // The cap applies before healing is dampened, so a dampened unit can receive less than the cap.
  const int64_t amount = Min(millimultiplierHealed * MaxHealth() / 1000, maxMillidamageHealed);
  SetHealth(healedUnit, currentHitPoints + amount * HealingLeft(healedUnit) / 1000);
}

void LifeHandler::HealToMaxHealth(Unit& healedUnit) {
  // Unlike the other heals, this one also works before the unit has entered the field.
  if (!healedUnit.Alive) return;
  SetHealth(healedUnit, currentHitPoints + (MaxHealth() - currentHitPoints) * HealingLeft(healedUnit) / 1000);
}

int64_t LifeHandler::HealingLeft(const Unit& healedUnit) const {
  // Dampening effects do not add up: 300 and 500 leave 500, not 200.
  int64_t strongest = 0;
  for (const auto* effect : healedUnit.GetUnitEffects<IUnitHealDampenEffect>())
    strongest = Max(strongest, effect->GetPercentHealingReduced());
  return 1000 - strongest;
}

}  // namespace battle
