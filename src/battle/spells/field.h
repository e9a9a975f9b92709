// All units of a battle, and points around a centre, as spells and spawners scatter them.
#pragma once

#include "battle/simulation/context/game_simulation_context.h"

namespace battle {

// In the order in which they entered; also the dead that have not left yet.
template <class Action>
void ForAllUnits(const GameSimulationContext& context, const Action& action) {
  context.lockstepSimulation->Process([&](ILockstepSimulant* simulant) {
    if (Unit* unit = AsUnit(simulant)) action(*unit);
  });
}

// In 32 bits, as all of it.
inline Vector2Fixed OffsetAt(int distance, int degrees) {
  return {distance * Trig::Cos(degrees) / 1000, distance * Trig::Sin(degrees) / 1000};
}

// Two draws: the distance, below the maximum, then the direction.
inline Vector2Fixed RandomOffset(RandomSystem& random, int maxDistance) {
  const int distance = random.genrand_intToN(maxDistance);
  return OffsetAt(distance, random.genrand_intToN(360));
}

}  // namespace battle
