/*
 * Drives attacks through their phases: search, wait for a target, approach, wind up, finish, and
 * approach again. Attacks on a single target fill in the hooks that announce, launch and interrupt
 * an attack, and two of them replace the phase loop with their own. MultipleRangedAttacks runs a
 * separate set of phases for each of its attacks. A launch either applies the unit's damage
 * component at once or sends off a projectile that carries the damage index.
 */
#include "battle/simulation/combat/attacks.h"

#include "battle/simulation/combat/damage.h"
#include "battle/simulation/combat/projectile.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/target_search_limiter.h"
#include "battle/simulation/units/unit.h"
#include "battle/simulation/units/unit_movement.h"
#include "lockstep/spatial/spatial_partition.h"

namespace battle {
namespace {

// ActiveAttackType counts the other way round, with Melee first, so its values must not be used as
// indices.
constexpr int rangedMove = 0;  // the attack and damage indices of units with both attacks
constexpr int meleeMove = 1;

// These notify the visual of an attack. A unit without a visual, or whose visual is gone, is skipped.
void ShowStart(const Unit& unit, int attackIndex, const Unit& target) {
  if (unit.unitVisualizer) unit.unitVisualizer->AttackStarted(attackIndex, target.unitVisualizer);
}
void ShowHit(const Unit& unit, int attackIndex, const Unit& target) {
  if (unit.unitVisualizer) unit.unitVisualizer->AttackHitTarget(attackIndex, target.unitVisualizer);
}
void ShowInterruption(const Unit& unit, int attackIndex) {
  if (unit.unitVisualizer) unit.unitVisualizer->AttackInterrupted(attackIndex);
}

// One index serves both as the damage to apply and as the attack to show.
void Strike(Unit& unit, int damageIndex, Unit& target) {
  Need<IUnitDamage>(unit, unit.unitDamage, UnitComponent::Damage).ApplyDamage(damageIndex, unit, &target);
  ShowHit(unit, damageIndex, target);
}

// Uses the second of the unit's damages.
void StrikeWithSecond(Unit& unit, Unit& target) {
  // Called for its check alone. Damages such as SimpleDamage ignore the index, so in Strike a
  // wrong component would go unnoticed and deal its only damage.
  Need<MultipleDamage>(unit, unit.unitDamage, UnitComponent::Damage);
  Strike(unit, 1, target);
}

// Nothing is dealt here; the index of the damage goes along with the projectile.
void Shoot(Unit& unit, int damageIndex, Unit& target) {
  const auto& stat = Need<ProjectileStat>(unit, unit.unitStats().projectileStat, UnitComponent::Attack);
  unit.context->projectileFactory->SpawnProjectile(damageIndex, unit, target, stat.projectileVelocity, unit.Position);
}

}  // namespace

// Start and launch need a current target, while an interruption has to work without one.
void MeleeAttack::AttackStarted(Unit& unit) { ShowStart(unit, 0, *currentTarget); }
void MeleeAttack::AttackLaunched(Unit& unit) { Strike(unit, 0, *currentTarget); }
void MeleeAttack::AttackInterrupted(Unit& unit) { ShowInterruption(unit, 0); }

void SimpleAndBuildingAttack::AttackStarted(Unit& unit) {
  ShowStart(unit, IsBuilding(*currentTarget) ? 1 : 0, *currentTarget);
}

void SimpleAndBuildingAttack::AttackLaunched(Unit& unit) {
  if (IsBuilding(*currentTarget)) {
    StrikeWithSecond(unit, *currentTarget);
  } else {
    Strike(unit, 0, *currentTarget);
  }
}

void SimpleAndBuildingAttack::AttackInterrupted(Unit& unit) {
  // The target may be gone by now, in which case the plain attack is reported.
  ShowInterruption(unit, currentTarget && IsBuilding(*currentTarget) ? 1 : 0);
}

void MeleeAndRangedAttack::Initialize(Unit& unit) {
  // Attack and its hooks use the entries 0 and 1 without a further check.
  if (unit.numbers.attacks.size() < 2) RaiseMismatch(unit, UnitComponent::Attack);
}

// Makes at most one change of phase per call, even if the elapsed time would cover more.
void MeleeAndRangedAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  // The timing follows the move that AttackStarted has chosen.
  const auto move = [&]() -> const UnitNumbers::Attack& {
    return unit.numbers.attacks[activeAttackType == ActiveAttackType::Melee ? meleeMove : rangedMove];
  };
  switch (currentAttackPhase) {
    case AttackPhase::StartTargetSearch:
      // A held unit stays in this phase and tries again at the next call.
      if (!IsHeld(unit)) SearchTarget(unit);
      break;
    case AttackPhase::WaitingForTarget:
      break;
    case AttackPhase::ApproachingTarget:
      // The longer way of attacking sets the distance; whether to strike instead is decided when
      // the attack starts.
      ApproachOrStart(unit, unit.numbers.attacks[rangedMove].range, elapsedMilliseconds);
      break;
    case AttackPhase::StartingAttack:
      currentAttackElapsedMilliseconds += elapsedMilliseconds;
      if (currentAttackElapsedMilliseconds < move().untilDamage) break;
      AttackLaunched(unit);
      // The clock runs on, since the duration includes the wind-up. With untilDamage 300 and
      // duration 1000, the unit is busy for another 700 ms after the hit.
      currentAttackPhase = AttackPhase::FinishingAttack;
      break;
    case AttackPhase::FinishingAttack:
      currentAttackElapsedMilliseconds += elapsedMilliseconds;
      if (currentAttackElapsedMilliseconds < move().duration) break;
      AttackFinished(unit);
      currentAttackPhase = AttackPhase::ApproachingTarget;
      currentAttackElapsedMilliseconds = 0;
      break;
  }
}

// The choice holds until the next start. A target that steps away during the wind-up of a melee
// attack is still struck, and with the melee timing.
void MeleeAndRangedAttack::AttackStarted(Unit& unit) {
  const bool near = TargetWithin(unit, unit.numbers.attacks[meleeMove].range);
  activeAttackType = near ? ActiveAttackType::Melee : ActiveAttackType::Ranged;
  ShowStart(unit, near ? meleeMove : rangedMove, *currentTarget);
}

void MeleeAndRangedAttack::AttackLaunched(Unit& unit) {
  if (activeAttackType == ActiveAttackType::Melee) {
    StrikeWithSecond(unit, *currentTarget);
  } else {
    Shoot(unit, rangedMove, *currentTarget);
    // Reported when the projectile leaves, not when it arrives.
    ShowHit(unit, rangedMove, *currentTarget);
  }
}

void MeleeAndRangedAttack::AttackInterrupted(Unit& unit) {
  ShowInterruption(unit, activeAttackType == ActiveAttackType::Melee ? meleeMove : rangedMove);
}

// Replaces the single launch by a series of hits. The first comes after the wind-up, the next ones
// follow at intervals of the attack's duration until the target dies, gets beyond the break range
// or the unit cannot stop.
void ContinuousAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  const UnitNumbers::Attack& own = unit.numbers.attack;
  switch (currentAttackPhase) {
    case AttackPhase::StartTargetSearch:
    case AttackPhase::WaitingForTarget:
      MeleeAttack::Attack(unit, elapsedMilliseconds);
      break;
    case AttackPhase::ApproachingTarget:
      if (!WaitsForFirstAttack(unit, elapsedMilliseconds)) ApproachOrStart(unit, own.range, elapsedMilliseconds);
      break;
    case AttackPhase::StartingAttack:
      currentAttackElapsedMilliseconds += elapsedMilliseconds;
      if (currentAttackElapsedMilliseconds < own.untilDamage) break;
      // Time beyond the wind-up already counts towards the next hit: with untilDamage 250 reached
      // at 300, the tick starts at 50.
      currentTickElapsedMilliseconds = currentAttackElapsedMilliseconds - own.untilDamage;
      AttackLaunched(unit);
      currentAttackPhase = AttackPhase::FinishingAttack;
      break;
    case AttackPhase::FinishingAttack: {
      const bool targetLives = currentTarget && currentTarget->Alive;
      // Starting an attack depends on the normal range, keeping it up on the break range.
      const bool outOfRange = targetLives && !TargetWithin(unit, AttackStatOf<Stat>(unit).attackBreakRange);
      if (targetLives && !outOfRange && unit.unitMovement->Stop(unit)) {
        // Not reset between hits, because ScalingDamage derives its growth from this clock.
        currentAttackElapsedMilliseconds += elapsedMilliseconds;
        currentTickElapsedMilliseconds += elapsedMilliseconds;
        if (currentTickElapsedMilliseconds < own.duration) break;
        AttackLaunched(unit);
        // Subtracting instead of resetting keeps the remainder, so the rhythm does not drift: 300
        // of 250 ms leaves 50. There is still no more than one hit per call.
        currentTickElapsedMilliseconds -= own.duration;
        break;
      }
      AttackFinished(unit);
      // A living target that got away is approached while an optional search looks for another.
      // After a death or a failed stop, the unit needs a regular search.
      if (outOfRange) {
        SearchOptionalTarget(unit);
        currentAttackPhase = AttackPhase::ApproachingTarget;
      } else {
        SearchTarget(unit);
      }
      currentAttackElapsedMilliseconds = currentTickElapsedMilliseconds = 0;
      break;
    }
  }
}

// Gives each attack a fresh status that begins with a target search.
void MultipleRangedAttacks::Initialize(Unit& unit) { attackerStatuses.assign(unit.numbers.attacks.size(), {}); }

void MultipleRangedAttacks::TargetFound(Unit&, int targetIndex, Unit* targetUnit) {
  AttackerStatus& status = attackerStatuses.at(targetIndex);
  // A result that arrives during a running attack is dropped, so the target cannot change between
  // wind-up and launch. The comparison relies on the phases of a running attack coming last in
  // AttackPhase.
  if (status.currentAttackPhase >= AttackPhase::StartingAttack) return;
  status.currentAttackTarget = targetUnit;
  status.currentAttackPhase = AttackPhase::ApproachingTarget;
  // A burst is timed from the moment of locking on, so nothing is due from an earlier target.
  status.currentBurstElapsedMilliseconds = 0;
  status.lastProjectileMilliseconds = 0;
}

// The attacks advance independently of each other, so one can search while another fires.
void MultipleRangedAttacks::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  const auto search = [&unit](AttackerStatus& status, int index) {
    unit.context->targetSearchLimiter->ScheduleTargetSearch(unit, index);
    status.currentAttackPhase = AttackPhase::WaitingForTarget;
  };
  // Keeps the target and the burst clock, so the next attack on the same target continues the
  // burst.
  const auto finish = [](AttackerStatus& status) {
    status.currentAttackPhase = AttackPhase::ApproachingTarget;
    status.currentAttackElapsedMilliseconds = 0;
  };
  for (int i = 0; i < static_cast<int>(attackerStatuses.size()); ++i) {
    AttackerStatus& status = attackerStatuses[i];
    const Unit* target = status.currentAttackTarget;
    const UnitNumbers::Attack& own = unit.numbers.attacks[i];
    switch (status.currentAttackPhase) {
      case AttackPhase::StartTargetSearch:
        if (IsHeld(unit)) return;  // the remaining attacks wait as well
        search(status, i);
        break;
      case AttackPhase::WaitingForTarget:
        break;
      case AttackPhase::ApproachingTarget:
        // The range is measured from the origin of this attack, not from the unit's centre. A
        // target that is missing, dead or out of range leads to a new search, as this attack does
        // not move the unit.
        if (target && target->Alive &&
            SpatialPartition::ValidObjectInRadius(
                unit.Position + unit.unitStats().attackStat->attacks[i].positionOffset, own.range, target,
                unit.Foes())) {
          ShowStart(unit, i, *target);
          status.currentAttackPhase = AttackPhase::StartingAttack;
          // The current frame already counts as part of the wind-up.
          status.currentAttackElapsedMilliseconds = elapsedMilliseconds;
        } else {
          search(status, i);
        }
        break;
      case AttackPhase::StartingAttack:
        status.currentAttackElapsedMilliseconds += elapsedMilliseconds;
        if (status.currentAttackElapsedMilliseconds < own.untilDamage) break;
        // If wind-up and duration are both over in the same call, a single shot could be too few,
        // so the burst clock decides how many are due.
        if (status.currentAttackElapsedMilliseconds >= own.duration) {
          SpawnProjectiles(unit, i, elapsedMilliseconds);
          finish(status);
        } else {
          Shoot(unit, i, *status.currentAttackTarget);
          status.currentAttackPhase = AttackPhase::FinishingAttack;
        }
        break;
      case AttackPhase::FinishingAttack:
        status.currentAttackElapsedMilliseconds += elapsedMilliseconds;
        if (status.currentAttackElapsedMilliseconds >= own.duration) finish(status);
        break;
    }
  }
}

// Fires all projectiles that are due since the last call, for intervals shorter than a frame. Each one starts as far
// along its path as if it had been fired on time. Projectiles beyond the limit per frame are skipped.
void MultipleRangedAttacks::SpawnProjectiles(Unit& unit, int attackerStatusIndex, int64_t elapsedMilliseconds) {
  AttackerStatus& status = attackerStatuses[attackerStatusIndex];
  const auto& projectileStat = Need<ProjectileStat>(unit, unit.unitStats().projectileStat, UnitComponent::Attack);
  const int interval = unit.numbers.attacks[attackerStatusIndex].duration;
  status.currentBurstElapsedMilliseconds += elapsedMilliseconds;
  for (int fired = 0; fired <= projectileStat.maxProjectilesPerFrame; ++fired) {
    if (fired == projectileStat.maxProjectilesPerFrame) {
      // Marks the skipped projectiles as done, so they do not pile up for the next call. With
      // interval 25, a limit of 1 and the clock at 100, the shot due at 25 is fired, and 75 / 25 =
      // 3 more are skipped, which moves the mark to 100.
      const int64_t due = status.currentBurstElapsedMilliseconds - status.lastProjectileMilliseconds;
      status.lastProjectileMilliseconds += interval * static_cast<int>(Div(due, interval));
      break;
    }
    const int64_t due = status.lastProjectileMilliseconds + interval;
    if (due > status.currentBurstElapsedMilliseconds) break;
    Unit& target = *status.currentAttackTarget;
    const int64_t velocity = projectileStat.projectileVelocity;
    // Velocity is per second and time in milliseconds. With interval 40, velocity 1000 and the
    // clock at 100, the shots due at 40 and 80 have already flown 60 and 20.
    const int64_t flown = velocity * (status.currentBurstElapsedMilliseconds - due) / 1000;
    unit.context->projectileFactory->SpawnProjectile(
        attackerStatusIndex, unit, target, velocity,
        unit.Position + (target.Position - unit.Position).Normalized() * flown);
    status.lastProjectileMilliseconds = due;
  }
}

void MultipleRangedAttacks::InterruptAttacks(Unit& unit) {
  for (size_t i = 0; i < attackerStatuses.size(); ++i) {
    AttackPhase& phase = attackerStatuses[i].currentAttackPhase;
    // Only an attack that was announced as started is reported as interrupted.
    if (phase >= AttackPhase::StartingAttack) ShowInterruption(unit, static_cast<int>(i));
    phase = AttackPhase::StartTargetSearch;
  }
}

// Spreads the attacks over different targets. An object counts as taken from the time TargetFound
// stores it until another target replaces it.
bool MultipleRangedAttacks::VerifyTargetObject(ISpatialObject* spatialObject) const {
  const Unit* unit = AsUnit(spatialObject);
  return std::ranges::none_of(attackerStatuses,
                              [&](const AttackerStatus& status) { return status.currentAttackTarget == unit; });
}

}  // namespace battle
