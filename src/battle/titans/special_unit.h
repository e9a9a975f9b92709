// Helpers for special attacks: queries about the unit and its surroundings, and notifications for its visual.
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

inline bool IsAlive(const Unit* unit) { return unit && unit->Alive; }
inline bool IsHeldNow(const Unit& unit) { return unit.unitMovement->movementState == MovementState::Immobilized; }
bool IsAtEnemyEnd(const Unit& unit);  // at the far end of the lane
bool IsEnemyWithin(const Unit& unit, int64_t range, Unit& other);
Vector2Fixed FromOwnSide(const Unit& unit, Vector2Fixed point);  // converts a point as seen by player 1

// The nearest enemy around a point. Enemies with priority come first.
template <class Valid, class Priority>
Unit* FindPriorityEnemy(const Unit& unit, Vector2Fixed from, const Valid& isValid, const Priority& hasPriority) {
  const auto asked = [](const auto& question) {
    return [&question](ISpatialObject* object) {
      Unit* other = AsUnit(object);
      return other && question(*other);
    };
  };
  return AsUnit(unit.context->spatialPartition->GetNearestObjectInRadiusPriority(
      from, unit.numbers.targetSearchRadius, unit.Foes(), asked(isValid),
      TargetSearchStatOf<PriorityTargetSearchStat>(unit).prioritySearchRadius, asked(hasPriority)));
}

// Picks one of several candidates at random, all with the same probability. Call Takes for each candidate: if it
// returns true, the candidate replaces the previous pick.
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

// AimLine places a rectangle that starts at a point. OutOfLine is the direction to the left or right of a unit,
// depending on the side on which `other` is.
void AimLine(RectangleSearch& line, Vector2Fixed from, int64_t heading, int64_t length, int64_t width);
Vector2Fixed OutOfLine(const Unit& unit, const Unit& other);

Projectile& Shoot(Unit& unit, int damageIndex, Unit& target);

// These notify the unit's visual, if it has one. The meaning of the attack index depends on the type of unit.
void ShowAttackStarted(const Unit& unit, int attackIndex, const Unit* other);
void ShowAttackHitTarget(const Unit& unit, int attackIndex, const Unit* other);
void ShowAttackInterrupted(const Unit& unit, int attackIndex);

}  // namespace battle
