// The units in a shape, in the order of the spatial grid: for (Unit& unit : UnitsIn(context, shape, flagsPass)). The
// shape is read at every step, so the loop body may change it.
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

// Shortcuts for the area around a unit, and for enemies.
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
