// What special attacks ask of their unit, what they find around it, and what they tell its picture.
#pragma once

#include "battle/simulation/combat/damage.h"
#include "battle/simulation/combat/projectile.h"
#include "battle/simulation/context/hooks.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit_death.h"
#include "battle/simulation/units/unit_facing.h"
#include "battle/simulation/units/unit_movement.h"
#include "battle/simulation/units/units_in.h"

namespace battle {

// The unit's numbers, as the kinds of records that its ability needs. That it has them is seen to when its stats are
// made (special_abilities.cpp).
template <class Stat>
const Stat& TitanStatOf(const Unit& unit) {
  return static_cast<const Stat&>(*unit.unitStats().titanStat);
}
template <class Stat>
Stat& AttackStatOf(const Unit& unit) {
  return static_cast<Stat&>(*unit.unitStatsModifier.attackStat);
}
template <class Stat>
Stat& DamageStatOf(const Unit& unit) {
  return static_cast<Stat&>(*unit.unitStatsModifier.damageStat);
}
template <class Stat>
Stat& TargetSearchStatOf(const Unit& unit) {
  return static_cast<Stat&>(*unit.unitStatsModifier.targetSearchStat);
}
inline SingleAttackStatModifier& SingleAttack(const Unit& unit) { return AttackStatOf<SingleAttackStatModifier>(unit); }
inline MultipleAttackStatModifier& MultipleAttack(const Unit& unit) {
  return AttackStatOf<MultipleAttackStatModifier>(unit);
}

inline bool IsAlive(const Unit* unit) { return unit && unit->Alive; }
inline bool IsHeldNow(const Unit& unit) { return unit.unitMovement->movementState == MovementState::Immobilized; }
bool IsAtEnemyEnd(const Unit& unit);  // of the lane
bool IsEnemyWithin(const Unit& unit, int64_t range, Unit& other);
Vector2Fixed FromOwnSide(const Unit& unit, Vector2Fixed point);  // given as player 1 sees it

// Those around a unit, or in any shape that has been aimed.
template <class Flags>
UnitsIn<Flags> UnitsAround(const Unit& unit, OverlapCircle& circle, int64_t radius, const Flags& flagsPass) {
  circle.centerPoint = unit.Position;
  circle.shapeRadius = radius;
  return {*unit.context, circle, flagsPass};
}
inline UnitsIn<FlagCheck> EnemiesIn(const Unit& unit, IOverlapShape& shape) {
  return {*unit.context, shape, unit.unitStatsModifier.targetSearchStat->targetVerificationPredicate};
}
inline UnitsIn<FlagCheck> EnemiesAround(const Unit& unit, OverlapCircle& circle, int64_t radius) {
  return UnitsAround(unit, circle, radius, unit.unitStatsModifier.targetSearchStat->targetVerificationPredicate);
}

// The nearest enemy from a point, one with priority before all others.
template <class Valid, class Priority>
Unit* FindPriorityEnemy(const Unit& unit, Vector2Fixed from, const Valid& isValid, const Priority& hasPriority) {
  const auto& sight = TargetSearchStatOf<PriorityTargetSearchStatModifier>(unit);
  const auto asked = [](const auto& question) {
    return [&question](ISpatialObject* object) {
      Unit* other = AsUnit(object);
      return other && question(*other);
    };
  };
  return AsUnit(unit.context->spatialPartition->GetNearestObjectInRadiusPriority(
      from, sight.targetSearchRadius, sight.targetVerificationPredicate, asked(isValid), sight.prioritySearchRadius,
      asked(hasPriority)));
}

// One of all that it is shown, each with the same chance: what it takes later replaces what it took before.
class RandomPick {
 public:
  explicit RandomPick(const Unit& unit) : random(unit.context->randomSystem) {}
  bool Takes() {
    const int before = count++;
    return random.genrand_intToN(count) == before;
  }

 private:
  RandomSystem& random;
  int count = 0;
};

// A line that starts at a point, and the way out of the line ahead of a unit for somebody in it.
void AimLine(RectangleSearch& line, Vector2Fixed from, int64_t heading, int64_t length, int64_t width);
Vector2Fixed OutOfLine(const Unit& unit, const Unit& other);

Projectile& Shoot(Unit& unit, int damageIndex, Unit& target);

// The attack index means something else for each kind of unit. Nobody is told of a unit without a picture.
void ShowAttackStarted(const Unit& unit, int attackIndex, const Unit* other);
void ShowAttackHitTarget(const Unit& unit, int attackIndex, const Unit* other);
void ShowAttackInterrupted(const Unit& unit, int attackIndex);

}  // namespace battle
