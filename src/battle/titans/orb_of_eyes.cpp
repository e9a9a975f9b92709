#include "battle/titans/orb_of_eyes.h"

#include "battle/simulation/context/target_search_limiter.h"

namespace battle {
namespace {

// What the right (1) or the left eye sees from a point.
void AimEye(ConeSearch& cone, const Unit& unit, int index, Vector2Fixed from) {
  const auto& stat = TitanStatOf<OrbOfEyesStat>(unit);
  const bool right = index == 1;
  cone.SetParameters(from, MultipleAttack(unit).attackRanges[index], unit.Rotation,
                     right ? stat.rightEyeConeMinAngle : stat.leftEyeConeMinAngle,
                     right ? stat.rightEyeConeMaxAngle : stat.leftEyeConeMaxAngle);
}

}  // namespace

void OrbOfEyesAttack::OptionalTargetFound(Unit& unit, int targetIndex, Unit* targetUnit) {
  optionalTargetSearchScheduled[targetIndex] = false;
  TargetFound(unit, targetIndex, targetUnit);
}

void OrbOfEyesAttack::OnAttackSuspended(Unit& unit) {
  InterruptAttacks(unit);
  for (bool& scheduled : optionalTargetSearchScheduled) scheduled = false;
}

bool OrbOfEyesAttack::StepMain(Unit& unit, AttackerStatus& beam, int64_t elapsedMilliseconds) {
  const auto& stat = MultipleAttack(unit);
  const auto rest = [&] { beam.currentAttackElapsedMilliseconds = currentTickElapsedMilliseconds[0] = 0; };
  switch (beam.currentAttackPhase) {
    case AttackPhase::StartTargetSearch:
      if (IsHeld(unit)) return false;
      Search(unit, 0);
      break;
    case AttackPhase::WaitingForTarget:
      break;
    case AttackPhase::ApproachingTarget:
      if (!IsAlive(beam.currentAttackTarget)) {
        Search(unit, 0);
        return false;
      }
      if (!IsEnemyWithin(unit, stat.attackRanges[0], *beam.currentAttackTarget)) {
        SearchOptionally(unit, 0);
      } else if (unit.unitMovement->Stop(unit)) {
        ShowAttackStarted(unit, 0, beam.currentAttackTarget);
        beam.currentAttackElapsedMilliseconds = elapsedMilliseconds;
        beam.currentAttackPhase = AttackPhase::StartingAttack;
      }
      break;
    case AttackPhase::StartingAttack:
      beam.currentAttackElapsedMilliseconds += elapsedMilliseconds;
      if (beam.currentAttackElapsedMilliseconds < stat.durationsUntilDamage[0]) break;
      currentTickElapsedMilliseconds[0] = beam.currentAttackElapsedMilliseconds - stat.durationsUntilDamage[0];
      Hit(unit, 0);
      beam.currentAttackPhase = AttackPhase::FinishingAttack;
      break;
    case AttackPhase::FinishingAttack:
      if (!IsAlive(beam.currentAttackTarget)) {
        Search(unit, 0);
        rest();
        return false;
      }
      if (!IsEnemyWithin(unit, TitanStatOf<OrbOfEyesStat>(unit).attackBreakRange, *beam.currentAttackTarget)) {
        SearchOptionally(unit, 0);
        rest();
        beam.currentAttackPhase = AttackPhase::ApproachingTarget;
      } else if (unit.unitMovement->Stop(unit)) {
        beam.currentAttackElapsedMilliseconds += elapsedMilliseconds;
        currentTickElapsedMilliseconds[0] += elapsedMilliseconds;
        if (currentTickElapsedMilliseconds[0] < stat.attackDurations[0]) break;
        Hit(unit, 0);
        currentTickElapsedMilliseconds[0] -= stat.attackDurations[0];
      } else {
        Search(unit, 0);
        rest();
      }
      break;
  }
  return true;
}

bool OrbOfEyesAttack::StepSide(Unit& unit, int index, AttackerStatus& beam, int64_t elapsedMilliseconds) {
  const auto& stat = MultipleAttack(unit);
  const auto sees = [&](Unit& target) {
    AimEye(coneSearch, unit, index, unit.Position);
    return coneSearch.ObjectInShape(&target);
  };
  switch (beam.currentAttackPhase) {
    case AttackPhase::StartTargetSearch:
      if (IsHeld(unit)) return false;
      beam.currentAttackPhase = AttackPhase::ApproachingTarget;
      break;
    case AttackPhase::WaitingForTarget:
      break;
    case AttackPhase::ApproachingTarget: {
      // A building or a titan draws all beams.
      Unit* main = CurrentTarget();
      if (main && (IsBuilding(*main) || IsTitan(*main))) beam.currentAttackTarget = main;
      if (!IsAlive(beam.currentAttackTarget)) {
        Search(unit, index);
      } else if (sees(*beam.currentAttackTarget)) {
        ShowAttackStarted(unit, index, beam.currentAttackTarget);
        beam.currentAttackPhase = AttackPhase::StartingAttack;
        beam.currentAttackElapsedMilliseconds = elapsedMilliseconds;
      } else {
        SearchOptionally(unit, index);
      }
      break;
    }
    case AttackPhase::StartingAttack:
      beam.currentAttackElapsedMilliseconds += elapsedMilliseconds;
      if (beam.currentAttackElapsedMilliseconds < stat.durationsUntilDamage[index]) break;
      currentTickElapsedMilliseconds[index] = beam.currentAttackElapsedMilliseconds - stat.durationsUntilDamage[index];
      Hit(unit, index);
      beam.currentAttackPhase = AttackPhase::FinishingAttack;
      break;
    case AttackPhase::FinishingAttack: {
      const bool lives = IsAlive(beam.currentAttackTarget);
      if (lives && sees(*beam.currentAttackTarget)) {
        beam.currentAttackElapsedMilliseconds += elapsedMilliseconds;
        currentTickElapsedMilliseconds[index] += elapsedMilliseconds;
        if (currentTickElapsedMilliseconds[index] < stat.attackDurations[index]) break;
        Hit(unit, index);
        currentTickElapsedMilliseconds[index] -= stat.attackDurations[index];
        break;
      }
      if (lives) {
        SearchOptionally(unit, index);
        beam.currentAttackPhase = AttackPhase::WaitingForTarget;
      } else {
        Search(unit, index);
      }
      beam.currentAttackElapsedMilliseconds = currentTickElapsedMilliseconds[index] = 0;
      return lives;
    }
  }
  return true;
}

void OrbOfEyesAttack::SideLost(Unit& unit) {
  const auto& stat = TitanStatOf<OrbOfEyesStat>(unit);
  const int back = int((unit.Rotation + 180000 <= 360000 ? unit.Rotation + 180000 : unit.Rotation - 180000) / 1000);
  unit.unitMovement->ForceMovement(unit, stat.eyePopDuration,
                                   Vector2Fixed(Trig::Sin(back), Trig::Cos(back)) * stat.eyePopKnockbackVelocity);
}

void OrbOfEyesAttack::SearchOptionally(Unit& unit, int index) {
  if (optionalTargetSearchScheduled[index]) return;
  optionalTargetSearchScheduled[index] = true;
  unit.context->targetSearchLimiter->ScheduleOptionalTargetSearch(unit, index);
}

void OrbOfEyesAttack::Hit(Unit& unit, int index) {
  Unit* target = attackerStatuses[index].currentAttackTarget;
  unit.unitDamage->ApplyDamage(index == 0 ? 0 : 1, unit, target);
  ShowAttackHitTarget(unit, index, target);
}

void OrbOfEyesFindNearestEnemy::Initialize(Unit& unit) {
  verification = &Need<ITargetVerification>(unit, unit.unitAttack, UnitComponent::Special);
}

Unit* OrbOfEyesFindNearestEnemy::Find(Unit& unit, int targetIndex) {
  const Vector2Fixed from = unit.Position + MultipleAttack(unit).attackPositionOffsets[targetIndex];
  if (targetIndex > 0) AimEye(coneSearch, unit, targetIndex, from);
  const auto isValid = [&](Unit& enemy) {
    return targetIndex == 0 || (coneSearch.ObjectInShape(&enemy) && verification->VerifyTargetObject(&enemy));
  };
  return FindPriorityEnemy(unit, from, isValid, [](Unit& enemy) { return IsBuilding(enemy) || IsTitan(enemy); });
}

}  // namespace battle
