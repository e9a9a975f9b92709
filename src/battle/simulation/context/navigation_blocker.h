// An immobile round obstacle that units walk around.
#pragma once

#include "battle/simulation/names.h"
#include "lockstep/simulation/lockstep_simulation.h"
#include "lockstep/spatial/spatial_object.h"

namespace battle {

// Takes part in the simulation both as a simulant and as a spatial object. SimulationPreUpdate is
// its only hook with work to do; the update, post-update, reference cleanup and removal hooks are
// empty here.
class NavigationBlocker final : public ILockstepSimulant, public ISpatialObject {
 public:
  NavigationBlocker(GameSimulationContext& context, Vector2Fixed position, int64_t radius);
  void SimulationPreUpdate(int64_t elapsedMilliseconds) override;
  void SimulationUpdate(int64_t) override {}
  void SimulationPostUpdate(int64_t) override {}
  void CleanupReferences(const std::vector<ILockstepSimulant*>&) override {}
  void RemovedFromSimulation() override {}

 private:
  GameSimulationContext& context;
};

}  // namespace battle
