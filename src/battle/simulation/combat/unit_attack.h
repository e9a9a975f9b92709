// A unit's attack cycle: search for a target, approach, strike, recover. Searches go through the target search limiter,
// which answers at the end of a frame. The damage itself is dealt by the unit's IUnitDamage or by a projectile.
#pragma once

#include "battle/simulation/names.h"
#include "lockstep/spatial/spatial_object.h"

namespace battle {

struct AttackStat;
struct ContinuousAttackStat;
struct MultipleAttackStat;

enum class AttackPhase : int {
  StartTargetSearch,
  WaitingForTarget,
  ApproachingTarget,
  StartingAttack,
  FinishingAttack
};

class IUnitAttack {
 public:
  bool retreating = false;  // the unit is fleeing, so its pursuers do not slow down

  virtual ~IUnitAttack() = default;
  virtual AttackPhase CurrentAttackPhase() const { return AttackPhase::ApproachingTarget; }
  virtual Unit* CurrentTarget() const { return nullptr; }
  // Of one of several simultaneous attacks; of the only one otherwise.
  virtual AttackPhase PhaseOf(int /*attackIndex*/) const { return CurrentAttackPhase(); }

  virtual void Initialize(Unit& unit) = 0;

  // The results of required and optional searches; targetUnit is null if nothing was found. The index says which of
  // several attacks requested the search.
  virtual void TargetFound(Unit& unit, int targetIndex, Unit* targetUnit) = 0;
  virtual void OptionalTargetFound(Unit& unit, int targetIndex, Unit* targetUnit) = 0;

  // Called every frame while the unit is alive, in play and not subject to forced movement.
  virtual void Attack(Unit& unit, int64_t elapsedMilliseconds) = 0;

  virtual void InterruptAttacks(Unit& /*unit*/) {}
  virtual void KilledEnemy(Unit& /*unit*/, Unit& /*enemyUnit*/) {}
  virtual void UnitDied(Unit& /*unit*/, Unit& /*deadUnit*/) {}  // any unit has died; only for death watchers
  virtual void HandleHealthChange(Unit& /*unit*/) {}            // the unit has taken damage
  virtual void OnAttackSuspended(Unit& /*unit*/) {}
};

// An attack that can rule out objects as targets.
class ITargetVerification {
 public:
  virtual ~ITargetVerification() = default;
  virtual bool VerifyTargetObject(ISpatialObject* spatialObject) const = 0;  // true if the object may be chosen
};

class NoAttack final : public IUnitAttack {
 public:
  void Initialize(Unit&) override {}
  void TargetFound(Unit&, int, Unit*) override {}
  void OptionalTargetFound(Unit&, int, Unit*) override {}
  void Attack(Unit&, int64_t) override {}
};

// The timed attack cycle against a single target. Subclasses define what starting, striking and finishing do.
class BaseAttack : public IUnitAttack {
 public:
  using Stat = AttackStat;             // the record it reads
  Unit* currentTarget = nullptr;       // being approached or attacked; kept after its death
  bool attackWithoutStopping = false;  // can start while moving
  AttackPhase currentAttackPhase = AttackPhase::StartTargetSearch;
  int64_t currentAttackElapsedMilliseconds = 0;  // since the attack started
  bool optionalTargetSearchScheduled = false;
  bool firstAttackDelayComplete = false;
  int64_t firstAttackElapsedMilliseconds = 0;

  AttackPhase CurrentAttackPhase() const final { return currentAttackPhase; }
  Unit* CurrentTarget() const final { return currentTarget; }

  void Initialize(Unit&) override {}
  void TargetFound(Unit& unit, int targetIndex, Unit* targetUnit) override;
  void OptionalTargetFound(Unit& unit, int targetIndex, Unit* targetUnit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;
  void InterruptAttacks(Unit& unit) override;
  void OnAttackSuspended(Unit& unit) override;

 protected:
  virtual void AttackStarted(Unit& /*unit*/) {}
  virtual void AttackLaunched(Unit& /*unit*/) {}
  virtual void AttackFinished(Unit& /*unit*/) {}
  virtual void AttackInterrupted(Unit& /*unit*/) {}

  // Building blocks for attacks with a cycle of their own.
  void SearchTarget(Unit& unit);          // sets the phase to waiting for the result
  void SearchOptionalTarget(Unit& unit);  // does nothing if a search is already pending
  bool WaitsForFirstAttack(const Unit& unit, int64_t elapsedMilliseconds);
  bool HasTarget() const;  // false if the target is dead
  bool TargetWithin(const Unit& unit, int64_t range) const;
  void ApproachOrStart(Unit& unit, int64_t range, int64_t elapsedMilliseconds);  // starts once in range and standing
  void Start(Unit& unit, int64_t elapsedMilliseconds);
};

}  // namespace battle
