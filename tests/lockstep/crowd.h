// Moving units that avoid each other, on a grid of the same size as in a battle.
#pragma once

#include <memory>
#include <vector>

#include "lockstep/math/random_system.h"
#include "lockstep/simulation/lockstep_simulation.h"
#include "lockstep/spatial/spatial_partition.h"
#include "lockstep/unit/game_unit.h"

namespace lockstep {

// The context points to the members next to it, and the units are given that context, so a crowd
// must stay at one address. The units are declared last and thus destroyed first, while the
// simulation and the grid still exist.
struct Crowd {
  LockstepSimulation simulation;
  SpatialPartition grid;
  AvoidanceAgentParameters avoidance;
  SimulationContext context;
  std::vector<std::unique_ptr<GameUnit>> units;

  Crowd() {
    context.lockstepSimulation = &simulation;
    context.spatialPartition = &grid;
    simulation.SetSimulationFramesPerSecond(20);
    // Ten boxes of 2000 make a width of 20000 and eighty a length of 160000. The offsets are half
    // of each, so the grid is centred on zero.
    grid.InitializePartition({.boxDimension = 2000,
                              .boxesPerRow = 10,
                              .boxesPerColumn = 80,
                              .xCoordinateOffset = 10000,
                              .yCoordinateOffset = 80000,
                              .maximumSmallObjectRadius = 1000,
                              .minimumHugeObjectRadius = 4000,
                              .doDistanceCheckForNeighbors = true},
                             simulation);
  }

  GameUnit& Add(Vector2Fixed position, int64_t radius, int speed) {
    GameUnit& unit = *units.emplace_back(std::make_unique<GameUnit>(&avoidance));
    unit.Position = position;
    unit.RadiusFixed = radius;
    unit.MaxVelocityFixed = speed;
    // The shared flag lets units find each other across both armies. All fields are set before the
    // unit joins the simulation.
    unit.gameUnitObjectFlags = unit.avoidanceSearchFlags = unit.requiredSearchFlags = 4;
    unit.AddToSimulation(&context);
    return unit;
  }

  // Adds two armies that walk through each other.
  void AddArmies(int count, uint32_t seed) {
    RandomSystem random;
    random.init_genrand(seed);
    for (int i = 0; i < count; ++i) {
      const int side = i % 2 == 0 ? 1 : -1;
      // Side 1 starts between -25000 and 0 and seeks 30000; the other side mirrors it, so they
      // meet. The draws stand in a fixed order, since the same seed must always give the same
      // crowd.
      const int along = -side * random.genrand_intOnInterval(0, 25000);
      const Vector2Fixed start(random.genrand_intOnInterval(-9000, 9000), along);
      const int speed = random.genrand_intOnInterval(800, 2500);
      GameUnit& unit = Add(start, random.genrand_intOnInterval(200, 700), speed);
      unit.AvoidancePriority = i % 3;
      unit.gameUnitObjectFlags |= side > 0 ? 1 : 2;
      unit.SetSeekPoint({start.X, side * 30000}, 100);
    }
  }
};

}  // namespace lockstep
