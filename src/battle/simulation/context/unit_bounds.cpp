/*
 * Registers itself as a frame handler on construction and, at the end of each frame, clamps the
 * positions of all simulants that are units.
 */
#include "battle/simulation/context/unit_bounds.h"

#include "battle/simulation/units/unit.h"

namespace battle {

UnitBounds::UnitBounds(ILockstepSimulation& lockstepSimulation) : lockstepSimulation(lockstepSimulation) {
  lockstepSimulation.AddFrameHandler(this);
}

void UnitBounds::FrameEnd() {
  lockstepSimulation.Process([](ILockstepSimulant* simulant) {
    if (Unit* unit = AsUnit(simulant)) unit->Position = GameConstants::unitBounds.Clamp(unit->Position);
  });
}

}  // namespace battle
