// Controls where a unit moves, and how fast. It follows the orders of the unit's attack, unless an effect pushes or
// immobilises the unit.
#pragma once

#include <vector>

#include "battle/simulation/names.h"
#include "lockstep/math/vectors.h"

namespace battle {

enum class MovementState : int { Idle, FollowingAttackOrders, ForcedMovement, Immobilized };

// The base class never moves the unit.
class IUnitMovement {
 public:
  MovementState movementState = MovementState::Idle;
  MovementState desiredMovementState = MovementState::Idle;  // takes effect in the next ApplyDesiredMovement
  bool overrideDeceleration = false;                         // keeps full speed until the destination
  bool forceFaceSeekPoint = false;
  bool forceFaceVelocity = false;
  bool forceNoFacing = false;

  virtual ~IUnitMovement() = default;
  virtual bool unitSelfControlled() const { return true; }  // false while something pushes it
  bool unitMoving() const { return movementState == MovementState::FollowingAttackOrders; }

  virtual void Initialize(Unit& unit) = 0;
  virtual void ApplyDesiredMovement(Unit& /*unit*/) {}
  virtual void PreMove(Unit& /*unit*/, int64_t /*elapsedMilliseconds*/) {}
  virtual void Move(Unit& /*unit*/, int64_t /*elapsedMilliseconds*/) {}

  // Orders from the unit's attack. They return false, and are ignored, while the unit is pushed or immobilised.
  virtual bool ApproachTarget(Unit& /*self*/, Unit* /*target*/) { return false; }
  virtual bool ApproachPosition(Unit& /*self*/, Vector2Fixed /*position*/) { return false; }
  virtual bool Stop(Unit& /*self*/) { return true; }  // true once the unit stands still

  // Pushes at a velocity per second; simultaneous pushes add up. The push moves the unit that owns this movement, all
  // side effects apply to `unit`.
  virtual void ForceMovement(Unit& /*unit*/, int64_t /*movementDuration*/, Vector2Fixed /*movementVector*/) {}
  virtual void SetCurrentSpeed(Unit& /*unit*/, int /*speed*/) {}
  virtual void SetImmobilized(Unit& /*unit*/) {}
  virtual void CancelImmobilized(Unit& /*unit*/) {}
  virtual void OnTeleport(Unit& /*unit*/) {}  // call this after setting its position
};

class NoMovement final : public IUnitMovement {
 public:
  void Initialize(Unit& unit) override;
};

class WalkMovement : public IUnitMovement {
 public:
  int currentSpeed = 0;  // per second
  int targetSpeed = 0;

  bool unitSelfControlled() const override { return forcedMovements.empty(); }
  void Initialize(Unit& unit) override;
  void ApplyDesiredMovement(Unit& unit) override;
  void Move(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ApproachTarget(Unit& self, Unit* target) override;
  bool ApproachPosition(Unit& self, Vector2Fixed position) override;
  bool Stop(Unit& self) override;
  void ForceMovement(Unit& unit, int64_t movementDuration, Vector2Fixed movementVector) override {
    ForceMovement(unit, movementDuration, movementVector, true);
  }
  void ForceMovement(Unit& unit, int64_t movementDuration, Vector2Fixed movementVector, bool interruptAttacks);
  void SetCurrentSpeed(Unit& unit, int speed) override;
  void SetImmobilized(Unit& unit) override;
  void CancelImmobilized(Unit& unit) override;

 private:
  struct ForcedMovementParameters {
    int64_t remainingDuration;
    Vector2Fixed movementVector;
  };

  bool TakesOrders() const;
  void StartApproachTracking(const Unit& unit);
  void CheckApproachTracking(Unit& unit, int64_t elapsedMilliseconds);
  void UpdateCurrentSpeed(Unit& unit, int64_t elapsedMilliseconds);
  void MoveForced(Unit& unit, int64_t elapsedMilliseconds);

  std::vector<ForcedMovementParameters> forcedMovements;  // oldest first
  Unit* currentApproachTarget = nullptr;
  bool stopping = false;
  int64_t startStopDuration = 0;
  int64_t currentApproachElapsedMilliseconds = 0;  // time since the last check whether the unit is stuck
  Vector2Fixed approachLastPosition;
  int64_t approachLastRotation = 0;
  bool repositioning = false;  // stepping around an obstacle
};

// Faces the direction of movement.
class SteeredMovement : public WalkMovement {
 public:
  bool ApproachTarget(Unit& self, Unit* target) override;
  bool ApproachPosition(Unit& self, Vector2Fixed position) override;
  bool Stop(Unit& self) override;
};

// Moves only along its facing, never sideways.
class VehicleMovement final : public SteeredMovement {
 public:
  void PreMove(Unit& unit, int64_t elapsedMilliseconds) override;
  void Move(Unit& unit, int64_t elapsedMilliseconds) override;
  void OnTeleport(Unit& unit) override;

 private:
  Vector2Fixed preMovePosition;
};

// Always moves forward along its facing.
class ForwardOnlyMovement final : public SteeredMovement {
 public:
  void Move(Unit& unit, int64_t elapsedMilliseconds) override;
};

bool IsHeld(const Unit& unit);  // immobilised, or about to be

}  // namespace battle
