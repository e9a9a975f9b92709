/*
 * Runs a unit that must set up before it fires and pack up before it moves. Attack counts down the
 * buffers and updates the retreat state, then the base class takes over and Approach decides
 * between walking, Setup, Attack and Takedown. These three all run as attacks, timed by the stats
 * at their own index, and AttackFinished turns a completed Setup or Takedown into the new value of
 * isSetUp.
 */
#include "battle/titans/mortar.h"

namespace battle {
namespace {

int64_t MinimumRange(const Unit& unit) {
  return TargetSearchStatOf<PriorityMinimumSearchStat>(unit).minimumSearchRadius;
}

}  // namespace

void MortarAttack::Initialize(Unit& unit) { mortarStat = &TitanStatOf<MortarStat>(unit); }

void MortarAttack::TargetFound(Unit& unit, int, Unit* targetUnit) {
  // A target found during an attack is ignored, so the attack in progress keeps the one it started
  // with.
  if (currentAttackPhase > AttackPhase::ApproachingTarget) return;
  currentTarget = targetUnit;
  if (!isSetUp) unit.unitMovement->ApproachTarget(unit, targetUnit);
  currentAttackPhase = AttackPhase::ApproachingTarget;
}

void MortarAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  // A buffer can end below 0, as 20 less a frame of 33 leaves -13, so the checks elsewhere compare
  // with 0 by sign and not by equality.
  if (setupBufferRemaining >= 1) setupBufferRemaining -= elapsedMilliseconds;
  if (takedownBufferRemaining >= 1) takedownBufferRemaining -= elapsedMilliseconds;
  // Comes before the base call so that Approach acts on this frame's retreat state.
  UpdateRetreat(unit, elapsedMilliseconds);
  SpecialAttack::Attack(unit, elapsedMilliseconds);
}

void MortarAttack::UpdateRetreat(Unit& unit, int64_t elapsedMilliseconds) {
  // Mirrors Y so that one limit serves both sides: with a retreatMaxY of 5000, one player's unit
  // stops retreating at -5000 and the other's at 5000.
  const int64_t advance = unit.playerIndex() == 0 ? unit.Position.Y : -unit.Position.Y;
  if (advance <= -mortarStat->retreatMaxY) {
    retreating = false;
    return;
  }
  retreatTickMilliseconds += elapsedMilliseconds;
  if (retreatTickMilliseconds >= mortarStat->retreatTickDuration) {
    // Carries the excess over to the next check.
    retreatTickMilliseconds -= mortarStat->retreatTickDuration;
    enemiesInRetreatRadius = false;
    // Two radii keep the unit from wavering: with 3000 to start and 5000 to stop, an enemy at 4000
    // does not trigger a retreat but prolongs one.
    for (Unit& enemy : EnemiesAround(unit, overlapCircle,
                                     retreating ? mortarStat->retreatStopRadius : mortarStat->retreatStartRadius)) {
      if (IsBuilding(enemy)) continue;
      enemiesInRetreatRadius = true;
      break;
    }
  }
  // Between checks this repeats the last result.
  retreating = enemiesInRetreatRadius;
}

void MortarAttack::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  IUnitMovement& movement = *unit.unitMovement;
  const auto takeDown = [&] {
    movement.Stop(unit);
    if (takedownBufferRemaining > 0) return;
    activeAttackType = ActiveAttackType::Takedown;
    Start(unit, elapsedMilliseconds);
  };
  if (retreating && !isSetUp) {
    movement.ApproachPosition(unit, unit.GetHomeBase().Position);
    return;
  }
  // Only a set-up unit gets this far while retreating. It has to pack up first, and not before its
  // takedown buffer has run out.
  if (retreating && takedownBufferRemaining <= 0) return takeDown();
  if (activeAttackType == ActiveAttackType::Takedown) return;
  if (WaitsForFirstAttack(unit, elapsedMilliseconds)) return;
  if (!HasTarget() || TargetWithin(unit, MinimumRange(unit))) return SearchTarget(unit);
  // After packing up, the unit keeps walking until this buffer is used up, even with a target in
  // range.
  if (!isSetUp && setupBufferRemaining > 0) return;
  if (!TargetWithin(unit, isSetUp ? mortarStat->attackRangeWhileSetup : Range(unit))) {
    if (isSetUp) return takeDown();
    return SearchOptionalTarget(unit);
  }
  if (!movement.Stop(unit)) return;
  // The first attack in range is the Setup. Once AttackFinished has set isSetUp, the same path
  // starts a real Attack.
  if (!isSetUp) activeAttackType = ActiveAttackType::Setup;
  Start(unit, elapsedMilliseconds);
}

void MortarAttack::AttackStarted(Unit& unit) {
  if (activeAttackType == ActiveAttackType::Setup && !attackSpeedSet) OffsetAttackSpeed(unit);
  ShowAttackStarted(unit, int(activeAttackType), currentTarget);
}

// Prevents mortars that were set up together from firing in sync.
void MortarAttack::OffsetAttackSpeed(Unit& unit) {
  attackSpeedSet = true;
  // One draw applies to all of the unit's attacks, and attackSpeedSet keeps later setups from
  // hastening them again.
  const int faster = unit.context->randomSystem.genrand_intToN(mortarStat->attackSpeedOffset);
  for (UnitNumbers::Attack& attack : unit.numbers.attacks) attack.Hasten(faster);
  if (unit.unitVisualizer) unit.unitVisualizer->HandleAttackSpeedChange(faster);
}

bool MortarAttack::ReachedHit(Unit& unit, int64_t) {
  return currentAttackElapsedMilliseconds >= unit.numbers.attacks[int(activeAttackType)].untilDamage;
}

void MortarAttack::AttackLaunched(Unit& unit) {
  if (activeAttackType != ActiveAttackType::Attack) return;
  const ProjectileStat& shell = *unit.unitStats().projectileStat;
  unit.context->projectileFactory->SpawnProjectile(0, unit, *currentTarget, shell.projectileVelocity, unit.Position,
                                                   false, shell.projectileOffsetRadius);
  ShowAttackHitTarget(unit, 0, currentTarget);
}

bool MortarAttack::ReachedEnd(Unit& unit, int64_t) {
  return currentAttackElapsedMilliseconds >= unit.numbers.attacks[int(activeAttackType)].duration;
}

void MortarAttack::AttackFinished(Unit& unit) {
  if (activeAttackType == ActiveAttackType::Attack) return;
  // Has to read activeAttackType before the next line resets it.
  isSetUp = activeAttackType == ActiveAttackType::Setup;
  activeAttackType = ActiveAttackType::Attack;
  if (isSetUp) {
    takedownBufferRemaining = mortarStat->takedownBufferDuration;
    return;
  }
  setupBufferRemaining = mortarStat->setupBufferDuration;
  if (retreating)
    unit.unitMovement->ApproachPosition(unit, unit.GetHomeBase().Position);
  else
    unit.unitMovement->ApproachTarget(unit, currentTarget);
}

void MortarAttack::AttackInterrupted(Unit& unit) {
  // isSetUp stays as it was: a broken-off Setup leaves the unit packed, a broken-off Takedown
  // leaves it set up.
  activeAttackType = ActiveAttackType::Attack;
  ShowAttackInterrupted(unit, 0);
}

}  // namespace battle
