// What special attacks read from their unit and its surroundings, and what they tell its visual.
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
bool IsAtEnemyEnd(const Unit& unit);  // of the lane
bool IsEnemyWithin(const Unit& unit, int64_t range, Unit& other);
Vector2Fixed FromOwnSide(const Unit& unit, Vector2Fixed point);  // given as player 1 sees it

// The nearest enemy from a point, one with priority before all others.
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

// The attack index has a different meaning for each kind of unit. Units without a visual are skipped.
void ShowAttackStarted(const Unit& unit, int attackIndex, const Unit* other);
void ShowAttackHitTarget(const Unit& unit, int attackIndex, const Unit* other);
void ShowAttackInterrupted(const Unit& unit, int attackIndex);

}  // namespace battle
