// The standard attacks, apart from those in projectile.h.
#pragma once

#include <vector>

#include "battle/simulation/combat/unit_attack.h"
#include "lockstep/math/vectors.h"

namespace battle {

class MeleeAttack : public BaseAttack {
 protected:
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;
};

// Uses the second of its damages against buildings.
class SimpleAndBuildingAttack final : public BaseAttack {
 protected:
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;
};

// Shoots distant targets with the first of its damages, and strikes close ones with the second.
class MeleeAndRangedAttack final : public BaseAttack {
 public:
  using Stat = MultipleAttackStat;
  enum class ActiveAttackType : int { Melee, Ranged };
  ActiveAttackType activeAttackType = ActiveAttackType::Melee;

  void Initialize(Unit& unit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;

 protected:
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;
};

// Hits repeatedly for as long as the target stays in range.
class ContinuousAttack final : public MeleeAttack {
 public:
  using Stat = ContinuousAttackStat;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;

 private:
  int64_t currentTickElapsedMilliseconds = 0;  // since the last hit
};

// Several simultaneous attacks, each with its own target, range, timing and origin. They fire projectiles.
class MultipleRangedAttacks : public IUnitAttack, public ITargetVerification {
 public:
  using Stat = MultipleAttackStat;
  struct AttackerStatus {
    AttackPhase currentAttackPhase = AttackPhase::StartTargetSearch;
    Unit* currentAttackTarget = nullptr;  // kept after the target's death
    int64_t currentAttackElapsedMilliseconds = 0;
    int64_t currentBurstElapsedMilliseconds = 0;  // since it locked on to this target
    int64_t lastProjectileMilliseconds = 0;       // when the last projectile of the burst was due
  };
  std::vector<AttackerStatus> attackerStatuses;  // the index is also the attack, target and damage index

  AttackPhase PhaseOf(int attackIndex) const final { return attackerStatuses[size_t(attackIndex)].currentAttackPhase; }
  void Initialize(Unit& unit) override;
  void TargetFound(Unit& unit, int targetIndex, Unit* targetUnit) override;
  void OptionalTargetFound(Unit& unit, int targetIndex, Unit* targetUnit) override {
    TargetFound(unit, targetIndex, targetUnit);
  }
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;
  void InterruptAttacks(Unit& unit) override;
  bool VerifyTargetObject(ISpatialObject* spatialObject) const override;  // true if no attack targets the object yet

 protected:
  void SpawnProjectiles(Unit& unit, int attackerStatusIndex, int64_t elapsedMilliseconds);
};

}  // namespace battle
