/*
 * Moves a unit's attack through its phases, at most one step per call of Attack. A required search
 * parks the cycle in WaitingForTarget until TargetFound stores the result; after that it loops
 * through approach, strike and recovery without another required search for as long as the target
 * lives. Optional searches run while the target is out of range, without stopping the cycle.
 * Subclasses act through the hooks called at the transitions.
 */
#include "battle/simulation/combat/unit_attack.h"

#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/target_search_limiter.h"
#include "battle/simulation/units/unit.h"
#include "battle/simulation/units/unit_movement.h"
#include "lockstep/spatial/spatial_partition.h"

namespace battle {

void BaseAttack::SearchTarget(Unit& unit) {
  unit.context->targetSearchLimiter->ScheduleTargetSearch(unit, 0);
  currentAttackPhase = AttackPhase::WaitingForTarget;
}

void BaseAttack::SearchOptionalTarget(Unit& unit) {
  if (optionalTargetSearchScheduled) return;
  optionalTargetSearchScheduled = true;
  unit.context->targetSearchLimiter->ScheduleOptionalTargetSearch(unit, 0);
}

// Still returns true on the call that completes the delay, so the attack can proceed on the next
// call at the earliest. With a delay of 100 and steps of 50, two calls wait and the third passes.
bool BaseAttack::WaitsForFirstAttack(const Unit& unit, int64_t elapsedMilliseconds) {
  if (firstAttackDelayComplete) return false;
  const int delay = unit.unitStats().attackStat->firstAttackDelayDuration;
  if (delay < 1) return false;
  firstAttackElapsedMilliseconds += elapsedMilliseconds;
  firstAttackDelayComplete = firstAttackElapsedMilliseconds >= delay;
  return true;
}

bool BaseAttack::TargetWithin(const Unit& unit, int64_t range) const {
  return SpatialPartition::ValidObjectInRadius(unit.Position, range, currentTarget, unit.Foes());
}

bool BaseAttack::HasTarget() const { return currentTarget && currentTarget->Alive; }

void BaseAttack::ApproachOrStart(Unit& unit, int64_t range, int64_t elapsedMilliseconds) {
  if (!HasTarget()) {
    SearchTarget(unit);
  } else if (!TargetWithin(unit, range)) {
    SearchOptionalTarget(unit);
  } else if (unit.unitMovement->Stop(unit)) {
    Start(unit, elapsedMilliseconds);
  }
}

void BaseAttack::Start(Unit& unit, int64_t elapsedMilliseconds) {
  AttackStarted(unit);
  currentAttackElapsedMilliseconds = elapsedMilliseconds;
  currentAttackPhase = AttackPhase::StartingAttack;
}

void BaseAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  const UnitNumbers::Attack& own = unit.numbers.attack;
  switch (currentAttackPhase) {
    case AttackPhase::StartTargetSearch:
      // An immobilized unit stays in this phase and tries again on the next call.
      if (unit.unitMovement->movementState != MovementState::Immobilized) SearchTarget(unit);
      break;
    case AttackPhase::WaitingForTarget:
      break;
    case AttackPhase::ApproachingTarget:
      if (WaitsForFirstAttack(unit, elapsedMilliseconds)) break;
      if (!HasTarget()) {
        SearchTarget(unit);
      } else if (!TargetWithin(unit, own.range)) {
        SearchOptionalTarget(unit);
      } else if (unit.unitMovement->Stop(unit) || attackWithoutStopping) {
        currentAttackElapsedMilliseconds = elapsedMilliseconds;
        currentAttackPhase = AttackPhase::StartingAttack;
        AttackStarted(unit);
      }
      break;
    case AttackPhase::StartingAttack:
      currentAttackElapsedMilliseconds += elapsedMilliseconds;
      if (currentAttackElapsedMilliseconds < own.untilDamage) break;
      currentAttackPhase = AttackPhase::FinishingAttack;
      AttackLaunched(unit);
      break;
    case AttackPhase::FinishingAttack:
      currentAttackElapsedMilliseconds += elapsedMilliseconds;
      // The clock is not reset at the strike, so duration includes untilDamage: with 300 and 1000,
      // recovery takes the remaining 700.
      if (currentAttackElapsedMilliseconds < own.duration) break;
      currentAttackElapsedMilliseconds = 0;
      currentAttackPhase = AttackPhase::ApproachingTarget;
      AttackFinished(unit);
      break;
  }
}

void BaseAttack::TargetFound(Unit& unit, int, Unit* targetUnit) {
  // Relies on the order of AttackPhase. A late result must not swap the target in the middle of an
  // attack.
  if (currentAttackPhase >= AttackPhase::StartingAttack) return;
  // A null result also leads to ApproachingTarget, where HasTarget fails and Attack searches
  // again.
  currentTarget = targetUnit;
  unit.unitMovement->ApproachTarget(unit, targetUnit);
  currentAttackPhase = AttackPhase::ApproachingTarget;
}

void BaseAttack::OptionalTargetFound(Unit& unit, int targetIndex, Unit* targetUnit) {
  // Cleared even if TargetFound ignores the result, or SearchOptionalTarget would stay blocked.
  optionalTargetSearchScheduled = false;
  TargetFound(unit, targetIndex, targetUnit);
}

void BaseAttack::InterruptAttacks(Unit& unit) {
  // The hook runs before the phase is reset, so it can still see which part of the attack was cut
  // short.
  if (currentAttackPhase >= AttackPhase::StartingAttack) AttackInterrupted(unit);
  currentAttackPhase = AttackPhase::StartTargetSearch;
}

void BaseAttack::OnAttackSuspended(Unit& unit) {
  InterruptAttacks(unit);
  optionalTargetSearchScheduled = false;
}

}  // namespace battle
