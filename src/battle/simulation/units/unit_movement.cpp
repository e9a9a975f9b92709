/*
 * Turns orders and pushes into a unit's speed, seeking and facing. Orders only set the desired
 * state; ApplyDesiredMovement later makes it the current one and applies its side effects, and
 * Move then acts on the current state. Pushes skip this step and set both states at once, which
 * shuts out orders until they end. While a unit approaches a target, its progress is checked at
 * intervals so that it can step aside when stuck. The vehicle classes build on walking and add
 * limits on direction.
 */
#include "battle/simulation/units/unit_movement.h"

#include <algorithm>

#include "battle/simulation/combat/unit_attack.h"
#include "battle/simulation/context/hooks.h"
#include "battle/simulation/units/unit.h"
#include "lockstep/math/trig.h"

namespace battle {
namespace {

constexpr int approachDistance = 100;     // how close a unit gets to its destination
// A full turn is 360000, so this is 10 degrees.
constexpr int64_t stuckRotation = 10000;  // a unit that has turned less than this and made no progress is stuck
constexpr int64_t driveAhead = 10000;     // how far ahead of itself a forward-only unit steers

// The walking classes need a movement stat, as it is read without a check. NoMovement does without
// one.
const MovementStat& Stat(const Unit& unit) { return *unit.unitStats().movementStat; }

void Animate(const Unit& unit, bool runs) {
  if (!unit.unitVisualizer) return;
  if (runs) {
    unit.unitVisualizer->AnimateRun();
  } else {
    unit.unitVisualizer->AnimateIdle();
  }
}

// The flags are switched together: on when a steered unit accepts an order, off when it is told to
// stop.
void FaceMovement(IUnitMovement& movement, bool faces) {
  movement.forceFaceSeekPoint = movement.forceFaceVelocity = faces;
}

}  // namespace

// The rest comes from the base class, which refuses to approach anything and reports a stop as
// done at once.
void NoMovement::Initialize(Unit& unit) {
  unit.SetAvoidancePriority(0);
  unit.MaxVelocityFixed = 0;
  unit.Velocity = Vector2Fixed::Zero;
}

void WalkMovement::Initialize(Unit& unit) {
  unit.SetAvoidancePriority(unit.numbers.avoidancePriority);
  unit.MaxVelocityFixed = unit.numbers.movementSpeed;
}

// Relies on the order of the enum: Idle and FollowingAttackOrders come before the two states that
// refuse orders. Both fields are checked because SetImmobilized changes only the desired one at
// first.
bool WalkMovement::TakesOrders() const {
  return movementState < MovementState::ForcedMovement && desiredMovementState < MovementState::ForcedMovement;
}

bool WalkMovement::ApproachTarget(Unit& self, Unit* target) {
  if (!TakesOrders()) return false;
  // Only a new target restarts the tracking. Repeating the same order would otherwise reset the
  // timer each time, and a stuck unit would never be noticed.
  if (target != currentApproachTarget) StartApproachTracking(self);
  currentApproachTarget = target;
  desiredMovementState = MovementState::FollowingAttackOrders;
  stopping = false;
  // While the unit steps aside, a repeated order must not replace the side point with the target.
  // CheckApproachTracking switches back when the time is up.
  const bool stepsAside = repositioning && self.SeekBehavior == GameUnit::SeekBehaviors::SeekPoint;
  if (!stepsAside) self.SetSeekOther(target, approachDistance);
  return true;
}

bool WalkMovement::ApproachPosition(Unit& self, Vector2Fixed position) {
  if (!TakesOrders()) return false;
  desiredMovementState = MovementState::FollowingAttackOrders;
  stopping = false;
  // Compared before SetSeekPoint overwrites the old point, so that the same order given again does
  // not restart the tracking.
  if (self.SeekPoint != position) StartApproachTracking(self);
  self.SetSeekPoint(position, 0);
  return true;
}

// A unit with a target keeps walking for a moment before it stops.
bool WalkMovement::Stop(Unit& self) {
  if (!TakesOrders()) return false;
  // Returns false while the unit walks on. Move counts the time and ApplyDesiredMovement ends the
  // wait: with a duration of 200 and frames of 50, the limit is reached after four calls of Move.
  // Without a target, the unit becomes idle with the next ApplyDesiredMovement.
  if (movementState != MovementState::Idle && currentApproachTarget &&
      startStopDuration < Stat(self).stopMovementDuration) {
    // Only the first call starts the timer, so asking again in each frame does not prolong the
    // wait.
    if (!stopping) startStopDuration = 0;
    stopping = true;
    return false;
  }
  stopping = false;
  desiredMovementState = MovementState::Idle;
  return true;
}

void WalkMovement::ApplyDesiredMovement(Unit& unit) {
  if (stopping && startStopDuration >= Stat(unit).stopMovementDuration) {
    stopping = false;
    startStopDuration = 0;
    // Only a unit that is still following orders becomes idle. If it is to be immobilised
    // meanwhile, that wish is kept.
    if (desiredMovementState == MovementState::FollowingAttackOrders && movementState == desiredMovementState)
      desiredMovementState = MovementState::Idle;
  }
  // The side effects below run once per change of state. ForceMovement sets both fields itself, so
  // its pushes end here.
  if (desiredMovementState == movementState) return;
  movementState = desiredMovementState;
  const int priority = unit.numbers.avoidancePriority;
  switch (movementState) {
    case MovementState::Idle:
      // An idle unit ranks one below its moving priority, for example 4 instead of 5. At 0 the
      // priority is left alone, so it cannot become negative.
      if (priority > 0) unit.SetAvoidancePriority(priority - 1);
      unit.StopSeeking();
      unit.Velocity = Vector2Fixed::Zero;
      break;
    case MovementState::FollowingAttackOrders:
      unit.SetAvoidancePriority(priority);
      break;
    case MovementState::ForcedMovement:
      unit.SetAvoidancePriority(1);
      unit.SetMove();
      unit.Velocity = Vector2Fixed::Zero;
      for (const ForcedMovementParameters& forced : forcedMovements) unit.Velocity += forced.movementVector;
      unit.MaxVelocityFixed = static_cast<int>(unit.Velocity.Length());
      break;
    case MovementState::Immobilized:
      // The current speed is not reset, so the unit starts from it when it walks again.
      unit.MaxVelocityFixed = 0;
      unit.StopSeeking();
      break;
  }
}

void WalkMovement::Move(Unit& unit, int64_t elapsedMilliseconds) {
  if (stopping) startStopDuration += elapsedMilliseconds;
  // Uses the speed from the previous update, as UpdateCurrentSpeed runs further down. A new speed
  // therefore counts from the next call.
  unit.MaxVelocityFixed = static_cast<int>(lockstep::Clamp(currentSpeed, 0, unit.numbers.movementSpeed));
  switch (movementState) {
    case MovementState::FollowingAttackOrders:
      CheckApproachTracking(unit, elapsedMilliseconds);
      UpdateCurrentSpeed(unit, elapsedMilliseconds);
      Animate(unit, currentSpeed > 0);
      break;
    case MovementState::ForcedMovement:
      MoveForced(unit, elapsedMilliseconds);
      break;
    case MovementState::Idle:
      Animate(unit, false);
      break;
    case MovementState::Immobilized:
      // Needed again, because the limit was just set from the current speed above.
      unit.MaxVelocityFixed = 0;
      break;
  }
}

void WalkMovement::MoveForced(Unit& unit, int64_t elapsedMilliseconds) {
  // After a push the unit has to accelerate from zero again.
  currentSpeed = targetSpeed = 0;
  unit.Velocity = Vector2Fixed::Zero;
  for (ForcedMovementParameters& forced : forcedMovements) {
    unit.Velocity += forced.movementVector;
    // A push still counts in full in the frame in which it runs out. With frames of 50, a duration
    // of 100 acts in two frames and one of 120 in three.
    forced.remainingDuration -= elapsedMilliseconds;
  }
  std::erase_if(forcedMovements, [](const auto& forced) { return forced.remainingDuration < 1; });
  // The limit follows the summed velocity, so a push can be faster than the unit walks.
  unit.MaxVelocityFixed = static_cast<int>(unit.Velocity.Length());
  Animate(unit, true);
  // If the unit is to be immobilised, ApplyDesiredMovement makes that change; going idle here
  // would lose it.
  if (!forcedMovements.empty() || desiredMovementState == MovementState::Immobilized) return;

  // Both states must leave ForcedMovement first, or ApproachTarget would refuse the order below.
  movementState = desiredMovementState = MovementState::Idle;
  unit.SetAvoidancePriority(unit.numbers.avoidancePriority);
  if (currentApproachTarget && currentApproachTarget->Alive) {
    // This is a virtual call, so steered units also turn their facing flags back on.
    ApproachTarget(unit, currentApproachTarget);
  } else {
    unit.StopSeeking();
    Animate(unit, false);
  }
}

void WalkMovement::UpdateCurrentSpeed(Unit& unit, int64_t elapsedMilliseconds) {
  const MovementStat& stat = Stat(unit);
  const int fullSpeed = unit.numbers.movementSpeed;
  // The minimum speed is in thousandths of the full speed: 300 of a full speed of 2000 gives 600.
  const int slowSpeed = fullSpeed * stat.minimumMoveSpeed / 1000;
  if (unit.SeekBehavior == GameUnit::SeekBehaviors::SeekPoint ||
      unit.SeekBehavior == GameUnit::SeekBehaviors::SeekOther) {
    int slowsWithin = stat.decelerationDistance;
    // When following a unit, the slow zone starts outside the attack range. A deceleration
    // distance of 500 and a range of 1500 give 2000. An override of 800 replaces the whole sum.
    if (unit.SeekBehavior == GameUnit::SeekBehaviors::SeekOther) slowsWithin += unit.numbers.attack.range;
    if (stat.overrideDecelDistance > 0) slowsWithin = stat.overrideDecelDistance;
    targetSpeed = unit.distToDestination > slowsWithin || overrideDeceleration ? fullSpeed : slowSpeed;
  }
  // A retreating target is chased at full speed, even within the slow zone.
  if (const Unit* target = unit.unitAttack->CurrentTarget(); target && target->unitAttack->retreating)
    targetSpeed = fullSpeed;

  // The change grows as frames get shorter. Battles are balanced with this, at 50 ms per frame.
  const auto change = [&](int rate) { return static_cast<int>(Div(fullSpeed * rate / 1000, elapsedMilliseconds)); };
  if (currentSpeed < targetSpeed) {
    currentSpeed += change(stat.accelerationRate);
    if (currentSpeed > targetSpeed) currentSpeed = std::max(slowSpeed, currentSpeed);  // Move() caps the excess
  } else if (currentSpeed > targetSpeed) {
    // Slowing down ends exactly at the target speed: from 1000 with a change of 300 and a target
    // of 600, the speed goes to 700 and then to 600.
    currentSpeed = std::max(currentSpeed - change(stat.decelerationRate), targetSpeed);
  }
}

// Stores the position and rotation that the next check compares with, and ends any step aside.
void WalkMovement::StartApproachTracking(const Unit& unit) {
  repositioning = false;
  currentApproachElapsedMilliseconds = 0;
  approachLastPosition = unit.Position;
  approachLastRotation = unit.Rotation;
}

// A unit that cannot get closer to its target steps aside for a while, towards the middle of the lane.
void WalkMovement::CheckApproachTracking(Unit& unit, int64_t elapsedMilliseconds) {
  const MovementStat& stat = Stat(unit);
  currentApproachElapsedMilliseconds += elapsedMilliseconds;
  if (repositioning) {
    if (currentApproachElapsedMilliseconds < stat.repositioningDuration) return;
    unit.SetSeekOther(currentApproachTarget, approachDistance);
    StartApproachTracking(unit);
    // Has to follow StartApproachTracking, which sets the time to 0. The negative start gives the
    // unit extra time: with a repositioning duration of 1000 and a check interval of 500, the next
    // check comes after 1500.
    currentApproachElapsedMilliseconds = -stat.repositioningDuration;
    return;
  }
  // A unit that is heading for a point, or has no target, is not checked.
  if (unit.SeekBehavior != GameUnit::SeekBehaviors::SeekOther || !currentApproachTarget ||
      currentApproachElapsedMilliseconds < stat.stuckCheckInterval)
    return;
  // Turning counts as progress, so a unit that turns on the spot is not taken for stuck. Note that
  // the distance in the stat is compared with a squared length.
  int64_t turned = Abs(unit.Rotation - approachLastRotation);
  while (turned > 360000) turned -= 360000;
  const bool stuck =
      turned < stuckRotation && (unit.Position - approachLastPosition).LengthSquared() < stat.stuckCheckDistance;
  // Restarts before the result is used, so each check covers only the time since the last one.
  StartApproachTracking(unit);
  if (!stuck) return;
  // Both side points lie at a right angle to the way, as far off as the target. For a unit at (3,
  // 0) and a target at (3, 10), right is (13, 0) and left is (-7, 0), so it goes left, nearer to X
  // 0. If both are equally near, left wins.
  const Vector2Fixed way = currentApproachTarget->Position - unit.Position;
  const Vector2Fixed right = unit.Position + Vector2Fixed(way.Y, -way.X);
  const Vector2Fixed left = unit.Position + Vector2Fixed(-way.Y, way.X);
  unit.SetSeekPoint(Abs(right.X) < Abs(left.X) ? right : left, 0);
  // Set last, because StartApproachTracking clears it.
  repositioning = true;
}

void WalkMovement::ForceMovement(Unit& unit, int64_t movementDuration, Vector2Fixed movementVector,
                                 bool interruptAttacks) {
  // Units without avoidance, dead units and units that are or will be immobilised ignore pushes.
  if (!unit.doAvoidance || !unit.Alive || movementState == MovementState::Immobilized ||
      desiredMovementState == MovementState::Immobilized)
    return;
  forcedMovements.push_back({movementDuration, movementVector});
  // Takes effect at once, without waiting for ApplyDesiredMovement, so orders are refused from
  // here on. The velocity itself is set in the next Move.
  movementState = desiredMovementState = MovementState::ForcedMovement;
  unit.SetAvoidancePriority(1);
  unit.SetMove();
  if (interruptAttacks) unit.unitAttack->InterruptAttacks(unit);
  if (unit.unitVisualizer) unit.unitVisualizer->HandleForcedMovement(movementDuration);
}

// Sets both so that the unit does not drift back to an older target speed. The next update may
// still choose a new target, and Move limits the speed to the range that the unit can walk.
void WalkMovement::SetCurrentSpeed(Unit&, int speed) { currentSpeed = targetSpeed = speed; }

void WalkMovement::SetImmobilized(Unit&) {
  // The current state changes only in ApplyDesiredMovement, but running pushes are dropped right
  // away.
  desiredMovementState = MovementState::Immobilized;
  forcedMovements.clear();
}

void WalkMovement::CancelImmobilized(Unit&) {
  // The unit does not resume its old order. It becomes idle with the next ApplyDesiredMovement and
  // can take orders after that.
  if (movementState == MovementState::Immobilized || desiredMovementState == MovementState::Immobilized)
    desiredMovementState = MovementState::Idle;
}

// The position has to be stored before the unit is moved in this frame, since Move measures the
// step from here.
void VehicleMovement::PreMove(Unit& unit, int64_t) { preMovePosition = unit.Position; }

void VehicleMovement::Move(Unit& unit, int64_t elapsedMilliseconds) {
  WalkMovement::Move(unit, elapsedMilliseconds);
  if (movementState != MovementState::FollowingAttackOrders) return;
  const Vector2Fixed facing = Vector2Fixed::Ahead(unit.Rotation);
  // Keeps only the part of the step that lies along the facing: a step of (3, 4) with facing (0,
  // 1) becomes (0, 4). Pushes returned above, so they can still move a vehicle sideways.
  unit.Position = preMovePosition + facing * ((unit.Position - preMovePosition) * facing);
}

bool SteeredMovement::ApproachTarget(Unit& self, Unit* target) {
  const bool accepted = WalkMovement::ApproachTarget(self, target);
  // Only an accepted order turns the facing on; a refused one leaves the flags as they are.
  if (accepted) FaceMovement(*this, true);
  return accepted;
}

bool SteeredMovement::ApproachPosition(Unit& self, Vector2Fixed position) {
  const bool accepted = WalkMovement::ApproachPosition(self, position);
  if (accepted) FaceMovement(*this, true);
  return accepted;
}

bool SteeredMovement::Stop(Unit& self) {
  // The flags are cleared even if the base class refuses the stop or lets the unit walk on for a
  // moment.
  FaceMovement(*this, false);
  return WalkMovement::Stop(self);
}

// Otherwise a teleport between PreMove and Move would be taken for a step and cut down to its part
// along the facing.
void VehicleMovement::OnTeleport(Unit& unit) { preMovePosition = unit.Position; }

// The point is set anew in each call and lies 10000 ahead, far beyond the approach distance of
// 100, so the unit never arrives and keeps driving.
void ForwardOnlyMovement::Move(Unit& unit, int64_t elapsedMilliseconds) {
  if (movementState == MovementState::FollowingAttackOrders)
    unit.SetSeekPoint(unit.Position + Vector2Fixed::Ahead(unit.Rotation) * driveAhead, approachDistance);
  WalkMovement::Move(unit, elapsedMilliseconds);
}

// The desired state counts too, as a unit stays in its old state until ApplyDesiredMovement runs.
// For the same reason a unit is still held just after CancelImmobilized.
bool IsHeld(const Unit& unit) {
  return unit.unitMovement->movementState == MovementState::Immobilized ||
         unit.unitMovement->desiredMovementState == MovementState::Immobilized;
}

}  // namespace battle
