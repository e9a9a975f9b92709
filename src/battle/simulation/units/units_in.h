// for (Unit& unit : UnitsIn(context, shape, flagsPass)): the units in a shape, one by one in the order of the grid. The
// shape is read as the walk goes on.
#pragma once

#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/unit.h"
#include "lockstep/spatial/spatial_partition.h"

namespace battle {

template <class Flags>
class UnitsIn {
 public:
  UnitsIn(const GameSimulationContext& context, IOverlapShape& shape, const Flags& matchesObjectFlags)
      : objects(context.spatialPartition->ListOverlappedObjects(shape, matchesObjectFlags)) {}

  struct Iterator {
    OverlappedObjects<Flags>* objects;
    Unit* unit;
    Unit& operator*() const { return *unit; }
    void operator++() { unit = NextUnit(*objects); }
    bool operator==(std::nullptr_t) const { return unit == nullptr; }
  };
  Iterator begin() { return {&objects, NextUnit(objects)}; }
  std::nullptr_t end() const { return nullptr; }

 private:
  static Unit* NextUnit(OverlappedObjects<Flags>& objects) {
    while (ISpatialObject* object = objects.Next())
      if (Unit* unit = AsUnit(object)) return unit;
    return nullptr;
  }

  OverlappedObjects<Flags> objects;
};

// Those around a unit, or in any shape that has been aimed.
template <class Flags>
UnitsIn<Flags> UnitsAround(const Unit& unit, OverlapCircle& circle, int64_t radius, const Flags& flagsPass) {
  circle.centerPoint = unit.Position;
  circle.shapeRadius = radius;
  return {*unit.context, circle, flagsPass};
}
inline UnitsIn<FlagCheck> EnemiesIn(const Unit& unit, IOverlapShape& shape) {
  return {*unit.context, shape, unit.Foes()};
}
inline UnitsIn<FlagCheck> EnemiesAround(const Unit& unit, OverlapCircle& circle, int64_t radius) {
  return UnitsAround(unit, circle, radius, unit.Foes());
}

}  // namespace battle
