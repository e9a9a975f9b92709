// Where a unit steers, and how fast. It takes orders from the unit's attack, unless an effect pushes or holds the unit.
#pragma once

#include <vector>

#include "battle/simulation/names.h"
#include "lockstep/math/vectors.h"

namespace battle {

enum class MovementState : int { Idle, FollowingAttackOrders, ForcedMovement, Immobilized };

// By itself one that never moves.
class IUnitMovement {
 public:
  MovementState movementState = MovementState::Idle;
  MovementState desiredMovementState = MovementState::Idle;  // from the next ApplyDesiredMovement on
  bool overrideDeceleration = false;                         // full speed up to the destination
  bool forceFaceSeekPoint = false;
  bool forceFaceVelocity = false;
  bool forceNoFacing = false;

  virtual ~IUnitMovement() = default;
  virtual bool unitSelfControlled() const { return true; }  // nothing pushes it
  bool unitMoving() const { return movementState == MovementState::FollowingAttackOrders; }

  virtual void Initialize(Unit& unit) = 0;
  virtual void ApplyDesiredMovement(Unit& /*unit*/) {}
  virtual void PreMove(Unit& /*unit*/, int64_t /*elapsedMilliseconds*/) {}
  virtual void Move(Unit& /*unit*/, int64_t /*elapsedMilliseconds*/) {}

  // Orders. A unit that is pushed or held refuses them.
  virtual bool ApproachTarget(Unit& /*self*/, Unit* /*target*/) { return false; }
  virtual bool ApproachPosition(Unit& /*self*/, Vector2Fixed /*position*/) { return false; }
  virtual bool Stop(Unit& /*self*/) { return true; }  // true once it stands

  // Pushes at a velocity per second; several add up. The push acts on this movement's own unit, the rest on `unit`.
  virtual void ForceMovement(Unit& /*unit*/, int64_t /*movementDuration*/, Vector2Fixed /*movementVector*/) {}
  virtual void SetCurrentSpeed(Unit& /*unit*/, int /*speed*/) {}
  virtual void SetImmobilized(Unit& /*unit*/) {}
  virtual void CancelImmobilized(Unit& /*unit*/) {}
  virtual void OnTeleport(Unit& /*unit*/) {}  // its position was set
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

  std::vector<ForcedMovementParameters> forcedMovements;  // the oldest first
  Unit* currentApproachTarget = nullptr;
  bool stopping = false;
  int64_t startStopDuration = 0;
  int64_t currentApproachElapsedMilliseconds = 0;  // towards the next look whether the unit is stuck
  Vector2Fixed approachLastPosition;
  int64_t approachLastRotation = 0;
  bool repositioning = false;  // stepping around what it is stuck behind
};

// Faces the way it goes.
class SteeredMovement : public WalkMovement {
 public:
  bool ApproachTarget(Unit& self, Unit* target) override;
  bool ApproachPosition(Unit& self, Vector2Fixed position) override;
  bool Stop(Unit& self) override;
};

// Moves along its facing only: it never slides sideways.
class VehicleMovement final : public SteeredMovement {
 public:
  void PreMove(Unit& unit, int64_t elapsedMilliseconds) override;
  void Move(Unit& unit, int64_t elapsedMilliseconds) override;
  void OnTeleport(Unit& unit) override;

 private:
  Vector2Fixed preMovePosition;
};

// Always drives ahead of its facing.
class ForwardOnlyMovement final : public SteeredMovement {
 public:
  void Move(Unit& unit, int64_t elapsedMilliseconds) override;
};

bool IsHeld(const Unit& unit);  // in its place, or about to be

}  // namespace battle
