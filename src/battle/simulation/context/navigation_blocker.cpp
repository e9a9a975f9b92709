/*
 * Puts a fixed, round obstacle into the avoidance and the spatial partition.
 */
#include "battle/simulation/context/navigation_blocker.h"

#include "battle/simulation/context/game_simulation_context.h"
#include "lockstep/spatial/spatial_partition.h"

namespace battle {

NavigationBlocker::NavigationBlocker(GameSimulationContext& context, Vector2Fixed position, int64_t radius)
    : ISpatialObject(&context.avoidanceAgentParameters), context(context) {
  Position = position;
  RadiusFixed = radius;
  gameUnitObjectFlags = ObjectFlags::LayerMask;
  avoidanceAgent.SetParams(position, {}, {}, radius, 0, 0);
  context.lockstepSimulation->AddSimulant(this);
}

// Adds the blocker again before each update, although its position and radius remain as the
// constructor set them.
void NavigationBlocker::SimulationPreUpdate(int64_t) { context.spatialPartition->AddObject(this); }

}  // namespace battle
