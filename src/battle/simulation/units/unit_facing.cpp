/*
 * Chooses what a unit turns toward (its target, its velocity or its seek point) and writes the new
 * angle to unit.Rotation. Initialize hands the turn speed to GameUnit. Both DoFacing methods
 * consult unitMovement through MayTurn, so the movement has to exist by then, as does unitAttack
 * for SimpleFacing.
 */
#include "battle/simulation/units/unit_facing.h"

#include "battle/simulation/combat/unit_attack.h"
#include "battle/simulation/units/unit.h"
#include "battle/simulation/units/unit_movement.h"

namespace battle {
namespace {

int TurnSpeed(const Unit& unit) {
  // Effects can change the speed, so it is read from numbers at each turn; the record only shows
  // that the rule has a facing.
  if (!unit.unitStats().facingStat) RaiseMismatch(unit, UnitComponent::Face);
  return unit.numbers.turnSpeed;
}

void TurnToward(Unit& unit, Vector2Fixed heading, int64_t elapsedMilliseconds) {
  unit.Rotation = unit.GetRotationTowardHeading(unit.Rotation, heading, TurnSpeed(unit), elapsedMilliseconds,
                                                GameConstants::rotationMillidegreeSlop);
}

bool MayTurn(const Unit& unit) {
  return !unit.unitMovement->forceNoFacing && unit.unitMovement->movementState != MovementState::Immobilized;
}

}  // namespace

void IUnitFacing::Initialize(Unit& unit) { unit.SetFacingParameters(TurnSpeed(unit)); }

void NoFacing::Initialize(Unit& unit) { unit.SetFacingParameters(0); }

void SimpleFacing::DoFacing(Unit& unit, int64_t elapsedMilliseconds, GameUnit::SeekBehaviors seekBehavior,
                            Vector2Fixed velocity) {
  if (!MayTurn(unit) || seekBehavior == GameUnit::SeekBehaviors::Move) return;  // it is being pushed
  const bool stands = seekBehavior == GameUnit::SeekBehaviors::None;
  const Unit* target = stands || FacesTargetWhileWalking() ? unit.unitAttack->CurrentTarget() : nullptr;
  if (target) {
    TurnToward(unit, target->Position - unit.Position, elapsedMilliseconds);
  } else if (!stands || unit.unitMovement->movementState != MovementState::Idle) {
    // Without a target to face, a walking unit follows its velocity. A standing one does so only
    // while its movement is not Idle; once it is, the unit keeps its angle.
    TurnToward(unit, velocity, elapsedMilliseconds);
  }
}

void SeekPointAlwaysFacing::DoFacing(Unit& unit, int64_t elapsedMilliseconds, GameUnit::SeekBehaviors seekBehavior,
                                     Vector2Fixed) {
  if (MayTurn(unit) && seekBehavior != GameUnit::SeekBehaviors::Move)
    TurnToward(unit, unit.SeekPoint - unit.Position, elapsedMilliseconds);
}

}  // namespace battle
