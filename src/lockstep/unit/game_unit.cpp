/*
 * Runs a unit through the three passes of a frame. The pre-update turns the seek order into a
 * preferred velocity, gives it to the avoidance agent and adds the unit to the grid; the update
 * lets the agent look up neighbours there and choose a velocity; the post-update moves the unit.
 * Units must be in the grid before the first lookup and must not move until the last, so work has
 * to stay in its pass. AddToSimulation comes first, since the passes need simulationContext.
 */
#include "lockstep/unit/game_unit.h"

#include <algorithm>
#include <stdexcept>

#include "lockstep/spatial/spatial_partition.h"

namespace lockstep {

GameUnit::GameUnit(AvoidanceAgentParameters* avoidanceAgentParameters)
    : ISpatialObject(avoidanceAgentParameters, this), ILockstepSimulant(this) {}

void GameUnit::AddToSimulation(SimulationContext* context) {
  Alive = true;
  simulationContext = context;
  context->lockstepSimulation->AddSimulant(this);
  context->lockstepSimulation->AddHashContributor(this);
}

// Alive stays set until RemovedFromSimulation, and simulationContext is kept because the remaining
// passes still use it.
void GameUnit::RemoveFromSimulation() {
  simulationContext->lockstepSimulation->RemoveSimulant(this);
  simulationContext->lockstepSimulation->RemoveHashContributor(this);
}

void GameUnit::SetSeekPoint(Vector2Fixed point, int minimumDistanceFixed) {
  SeekPoint = point;
  MinimumSeekDistanceFixed = minimumDistanceFixed;
  SeekOther = nullptr;
  SeekBehavior = SeekBehaviors::SeekPoint;
}

void GameUnit::SetSeekOther(GameUnit* other, int minimumDistanceFixed) {
  SeekOther = other;
  MinimumSeekDistanceFixed = minimumDistanceFixed;
  SeekBehavior = SeekBehaviors::SeekOther;
}

void GameUnit::SetMove() {
  SeekOther = nullptr;
  MinimumSeekDistanceFixed = 0;
  SeekBehavior = SeekBehaviors::Move;
}

void GameUnit::StopSeeking() {
  SeekOther = nullptr;
  SeekBehavior = SeekBehaviors::None;
}

void GameUnit::SpatialAcquireNeighbors(std::vector<AvoidanceNeighbor>& neighborList, int64_t squareRange) {
  if (!doAvoidance) return;
  simulationContext->spatialPartition->AcquireNeighbors(this, neighborList, squareRange, avoidanceSearchFlags,
                                                        isForcedMovement, requiredSearchFlags);
}

Vector2Fixed GameUnit::Truncate(Vector2Fixed vector, int max) {
  // A vector within the limit is returned unchanged; (3000, 4000) has length 5000, so a max of
  // 2500 makes it (1500, 2000).
  return max >= vector.Length() ? vector : vector.Normalized() * max;
}

int64_t GameUnit::GetRotationTowardHeading(int64_t startRotation, Vector2Fixed headingVector, int turnSpeed,
                                           int64_t elapsedMilliseconds, int64_t rotationMillidegreeSlop) const {
  if (headingVector == Vector2Fixed::Zero) return startRotation;
  int64_t target = Vector2Fixed::Heading(Position, Position + headingVector);
  if (target < 0) target += 360000;
  int64_t delta = target - startRotation;
  // With startRotation and Rotation at 350000 and a target of 10000, delta goes from -340000 to
  // 340000, so the clamp below turns by +step, through north.
  if (Abs(delta) > 180000) delta = Rotation - target;  // takes the shorter way, by a full step
  if (Abs(delta) <= rotationMillidegreeSlop) return startRotation;
  const int64_t step = turnSpeed * elapsedMilliseconds / 1000;
  const int64_t rotation = startRotation + lockstep::Clamp(delta, -step, step);
  // At 355000 a step of 9000 gives 364000, which wraps to 4000.
  if (rotation > 360000) return rotation - 360000;
  return rotation < 0 ? rotation + 360000 : rotation;
}

GameUnit* GameUnit::ClosestOther() {
  // The predicate must be set, as calling an empty std::function throws.
  ISpatialObject* closest =
      simulationContext->spatialPartition->GetNearestObject(Position, targetVerificationPredicate);
  return closest ? closest->AsGameUnit() : nullptr;
}

// The remaining way, taken as a velocity per second. The unit moves at full speed until it is a second away from its
// destination, and slows down from there.
Vector2Fixed GameUnit::PreferredVelocity() {
  switch (SeekBehavior) {
    case SeekBehaviors::None:
      return Vector2Fixed::Zero;
    case SeekBehaviors::Move:
      return Velocity;
    case SeekBehaviors::SeekPoint: {
      const Vector2Fixed way = SeekPoint - Position;
      distToDestination = way.Length();
      return MinimumSeekDistanceFixed < distToDestination ? way : Vector2Fixed::Zero;
    }
    case SeekBehaviors::SeekOther:
      if (!SeekOther) return Vector2Fixed::Zero;
      // This is the gap between the two outlines, negative when they overlap, whereas the returned
      // way runs from centre to centre.
      distToDestination = SpatialPartition::GetDistanceBetweenObjects(SeekOther, this);
      return MinimumSeekDistanceFixed < distToDestination ? SeekOther->spPosition() - Position : Vector2Fixed::Zero;
  }
  throw std::out_of_range("SeekBehavior");
}

void GameUnit::SimulationPreUpdate(int64_t) {
  // Called even for a unit whose maximum speed is 0, because it also updates distToDestination.
  const Vector2Fixed preferred = PreferredVelocity();
  avoidanceAgent.SetParams(Position, Velocity, MaxVelocityFixed == 0 ? Vector2Fixed::Zero : preferred, RadiusFixed,
                           MaxVelocityFixed, AvoidancePriority);
  simulationContext->spatialPartition->AddObject(this);
}

void GameUnit::SimulationUpdate(int64_t elapsedMilliseconds) {
  avoidanceAgent.computeNewVelocity(
      elapsedMilliseconds, [this](auto& neighborList, int64_t range) { SpatialAcquireNeighbors(neighborList, range); });
  Velocity = Truncate(avoidanceAgent.newVelocity_, MaxVelocityFixed);
}

void GameUnit::SimulationPostUpdate(int64_t elapsedMilliseconds) { Position += Velocity * elapsedMilliseconds; }

void GameUnit::CleanupReferences(const std::vector<ILockstepSimulant*>& others) {
  // SeekBehavior stays SeekOther; PreferredVelocity then returns zero for the missing target, so
  // the unit stops steering.
  if (SeekOther && std::find(others.begin(), others.end(), SeekOther) != others.end()) SeekOther = nullptr;
}

uint64_t GameUnit::ContributeToHash(uint64_t hashValue) {
  const auto fold = [&](const auto& value) {
    hashValue = FNVIncrementalHash::CalculateIncrementalHash(value, hashValue);
  };
  // Each value is hashed on top of the previous result, so the order of these calls is part of the
  // hash and must match wherever hashes are compared.
  fold(static_cast<int>(SeekBehavior));
  fold(SeekPoint);
  fold(MinimumSeekDistanceFixed);
  fold(AvoidancePriority);
  fold(Position);
  fold(Rotation);
  fold(RadiusFixed);
  fold(MaxVelocityFixed);
  fold(doAvoidance);
  fold(gameUnitObjectFlags);
  fold(avoidanceSearchFlags);
  fold(Velocity);
  return hashValue;
}

}  // namespace lockstep
