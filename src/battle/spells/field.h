// Helpers for spells and spawners: all units of a battle, and points around a centre.
#pragma once

#include "battle/simulation/context/game_simulation_context.h"

namespace battle {

// In the order in which they joined, including dead units that have not been removed yet.
template <class Action>
void ForAllUnits(const GameSimulationContext& context, const Action& action) {
  context.lockstepSimulation->Process([&](ILockstepSimulant* simulant) {
    if (Unit* unit = AsUnit(simulant)) action(*unit);
  });
}

// Deliberately in 32 bits, like all code that uses it.
inline Vector2Fixed OffsetAt(int distance, int degrees) {
  return {distance * Trig::Cos(degrees) / 1000, distance * Trig::Sin(degrees) / 1000};
}

// Draws two random numbers: the distance, which is below maxDistance, and the direction.
inline Vector2Fixed RandomOffset(RandomSystem& random, int maxDistance) {
  const int distance = random.genrand_intToN(maxDistance);
  return OffsetAt(distance, random.genrand_intToN(360));
}

}  // namespace battle
