// A unit's attack: when it looks for a target, approaches it, strikes and recovers. It never searches by itself, but
// asks the target search limiter, which answers at the end of a frame. Nor does it deal damage: that is up to the
// unit's damage, or to a projectile.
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
  bool retreating = false;  // the unit is fleeing: its pursuers need not slow down

  virtual ~IUnitAttack() = default;
  virtual AttackPhase CurrentAttackPhase() const { return AttackPhase::ApproachingTarget; }
  virtual Unit* CurrentTarget() const { return nullptr; }

  virtual void Initialize(Unit& unit) = 0;

  // The answers to a required and to an optional search; no unit if nothing was found. The index says which of several
  // attacks asked.
  virtual void TargetFound(Unit& unit, int targetIndex, Unit* targetUnit) = 0;
  virtual void OptionalTargetFound(Unit& unit, int targetIndex, Unit* targetUnit) = 0;

  // Each frame while the unit is alive, in play and not pushed about.
  virtual void Attack(Unit& unit, int64_t elapsedMilliseconds) = 0;

  virtual void InterruptAttacks(Unit& /*unit*/) {}
  virtual void KilledEnemy(Unit& /*unit*/, Unit& /*enemyUnit*/) {}
  virtual void UnitDied(Unit& /*unit*/, Unit& /*deadUnit*/) {}  // passed to death watchers, of any unit
  virtual void HandleHealthChange(Unit& /*unit*/) {}            // the unit was hurt
  virtual void OnAttackSuspended(Unit& /*unit*/) {}
};

// An attack that keeps others from being chosen as targets.
class ITargetVerification {
 public:
  virtual ~ITargetVerification() = default;
  virtual bool VerifyTargetObject(ISpatialObject* spatialObject) const = 0;  // may it be chosen?
};

class NoAttack final : public IUnitAttack {
 public:
  void Initialize(Unit&) override {}
  void TargetFound(Unit&, int, Unit*) override {}
  void OptionalTargetFound(Unit&, int, Unit*) override {}
  void Attack(Unit&, int64_t) override {}
};

// The timed cycle of an attack on one target. What starting, striking and finishing mean is up to its children.
class BaseAttack : public IUnitAttack {
 public:
  using Stat = AttackStat;             // what it reads
  Unit* currentTarget = nullptr;       // approached or attacked; stays after its death
  bool attackWithoutStopping = false;  // may start on the move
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

  // Steps that attacks with a cycle of their own are built from.
  void SearchTarget(Unit& unit);          // and wait for the answer
  void SearchOptionalTarget(Unit& unit);  // unless one is asked for already
  bool WaitsForFirstAttack(const Unit& unit, int64_t elapsedMilliseconds);
  bool HasTarget() const;  // alive
  bool TargetWithin(const Unit& unit, int64_t range) const;
  void ApproachOrStart(Unit& unit, int64_t range, int64_t elapsedMilliseconds);  // starts when it stands within range
  void Start(Unit& unit, int64_t elapsedMilliseconds);
};

}  // namespace battle
