// The moving object of a battle. It steers toward a point or another unit, avoids its neighbours, adds itself to the
// spatial grid every frame and is part of the state hash. The game's units derive from it.
#pragma once

#include <cstdint>
#include <functional>

#include "lockstep/avoidance/avoidance_agent.h"
#include "lockstep/simulation/lockstep_simulation.h"
#include "lockstep/simulation/simulation_context.h"
#include "lockstep/spatial/spatial_object.h"

namespace lockstep {

class GameUnit : public ISpatialObject, public ILockstepSimulant, public IHashContributor {
 public:
  enum class SeekBehaviors { None, Move, SeekPoint, SeekOther };

  explicit GameUnit(AvoidanceAgentParameters* avoidanceAgentParameters);
  GameUnit(const GameUnit&) = delete;  // callbacks hold pointers to it
  GameUnit& operator=(const GameUnit&) = delete;

  void AddToSimulation(SimulationContext* context);
  void RemoveFromSimulation();  // leaves the hash immediately, but is updated until the end of the current passes

  void SetSeekPoint(Vector2Fixed point, int minimumDistanceFixed);
  void SetSeekOther(GameUnit* other, int minimumDistanceFixed);
  void SetMove();  // keeps moving at its current velocity
  void StopSeeking();

  // Turns toward a heading unless it is already close. Near north it may overshoot by one step and then turn back.
  int64_t GetRotationTowardHeading(int64_t startRotation, Vector2Fixed headingVector, int turnSpeed,
                                   int64_t elapsedMilliseconds, int64_t rotationMillidegreeSlop) const;
  GameUnit* ClosestOther();  // the nearest unit accepted by targetVerificationPredicate, possibly this one
  static Vector2Fixed Truncate(Vector2Fixed vector, int max);
  void SpatialAcquireNeighbors(std::vector<AvoidanceNeighbor>& neighborList, int64_t squareRange);

  void SimulationPreUpdate(int64_t elapsedMilliseconds) override;
  void SimulationUpdate(int64_t elapsedMilliseconds) override;
  void SimulationPostUpdate(int64_t elapsedMilliseconds) override;
  void CleanupReferences(const std::vector<ILockstepSimulant*>& others) override;
  void RemovedFromSimulation() override { Alive = false; }
  uint64_t ContributeToHash(uint64_t hashValue) override;

  // Position, RadiusFixed, gameUnitObjectFlags and avoidanceAgent are inherited from ISpatialObject. Speeds are per
  // second, angles in thousandths of a degree.
  SimulationContext* simulationContext = nullptr;
  bool Alive = false;
  SeekBehaviors SeekBehavior = SeekBehaviors::None;
  Vector2Fixed SeekPoint;
  GameUnit* SeekOther = nullptr;
  int MinimumSeekDistanceFixed = 100;  // closer than this, the unit stops steering
  int AvoidancePriority = 0;
  int TurnSpeed = 0;
  int64_t Rotation = 0;  // 0 is +Y, clockwise
  int MaxVelocityFixed = 0;
  int64_t distToDestination = 0;  // as of the last measurement
  bool doAvoidance = true;
  bool isForcedMovement = false;                          // avoids only huge objects
  int avoidanceSearchFlags = 0, requiredSearchFlags = 0;  // a neighbour is avoided only if it shares a bit with each
  std::function<bool(int objectFlags)> targetVerificationPredicate;
  Vector2Fixed Velocity;

 private:
  Vector2Fixed PreferredVelocity();
};

}  // namespace lockstep
