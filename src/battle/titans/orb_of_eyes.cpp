/*
 * Runs several beams from one unit, each with its own target, phase and clocks. Beam 0 is bound by
 * a range, while beams 1 and 2 reach only what lies in the cone of their eye. StepMain and
 * StepSide advance a beam by one frame, and both use LandFirstHit for the wind-up and KeepHitting
 * for the hits that follow. The target finder at the end applies the same cone angles when it
 * searches for the side beams.
 */
#include "battle/titans/orb_of_eyes.h"

namespace battle {
namespace {

// Sets the cone to the field of view of the right (1) or left (2) eye.
void AimEye(ConeSearch& cone, const Unit& unit, int index, Vector2Fixed from) {
  const auto& stat = TitanStatOf<OrbOfEyesStat>(unit);
  // Any index other than 1 is taken for the left eye, so index 0 must not be passed.
  const bool right = index == 1;
  cone.SetParameters(from, unit.numbers.attacks[index].range, unit.Rotation,
                     right ? stat.rightEyeConeMinAngle : stat.leftEyeConeMinAngle,
                     right ? stat.rightEyeConeMaxAngle : stat.leftEyeConeMaxAngle);
}

}  // namespace

bool OrbOfEyesAttack::StepMain(Unit& unit, AttackerStatus& beam, int64_t elapsedMilliseconds) {
  // The order of the branches matters: the target must be known to be alive before the range check
  // dereferences it.
  if (beam.currentAttackPhase == AttackPhase::StartingAttack) {
    LandFirstHit(unit, 0, elapsedMilliseconds);
  } else if (!IsAlive(beam.currentAttackTarget)) {
    Search(unit, 0);
    ResetTimes(0);
    return false;
  } else if (!IsEnemyWithin(unit, TitanStatOf<OrbOfEyesStat>(unit).attackBreakRange, *beam.currentAttackTarget)) {
    SearchOptionally(unit, 0);
    // Going back to this phase means that a new wind-up has to complete before the beam hits
    // again.
    beam.currentAttackPhase = AttackPhase::ApproachingTarget;
    ResetTimes(0);
  } else if (unit.unitMovement->Stop(unit)) {
    KeepHitting(unit, 0, elapsedMilliseconds);
  } else {
    Search(unit, 0);
    ResetTimes(0);
  }
  return true;
}

bool OrbOfEyesAttack::StepSide(Unit& unit, int index, AttackerStatus& beam, int64_t elapsedMilliseconds) {
  const auto sees = [&](Unit& target) {
    // Aimed anew for each test, because both eyes share one coneSearch and the unit may have
    // turned since.
    AimEye(coneSearch, unit, index, unit.Position);
    return coneSearch.ObjectInShape(&target);
  };
  if (beam.currentAttackPhase == AttackPhase::ApproachingTarget) {
    // If the main target is a building or titan, all beams attack it.
    if (Unit* main = CurrentTarget(); main && !IsTroop(*main)) beam.currentAttackTarget = main;
    // Comes after the main target may have been taken over, so that target must pass the same life
    // and cone tests.
    if (!IsAlive(beam.currentAttackTarget))
      Search(unit, index);
    else if (sees(*beam.currentAttackTarget))
      Start(unit, index, elapsedMilliseconds);
    else
      SearchOptionally(unit, index);
  } else if (beam.currentAttackPhase == AttackPhase::StartingAttack) {
    LandFirstHit(unit, index, elapsedMilliseconds);
  } else if (beam.currentAttackPhase == AttackPhase::FinishingAttack) {
    if (!IsAlive(beam.currentAttackTarget)) {
      Search(unit, index);
      ResetTimes(index);
      return false;
    }
    if (sees(*beam.currentAttackTarget)) {
      KeepHitting(unit, index, elapsedMilliseconds);
    } else {
      SearchOptionally(unit, index);
      // No branch here handles this phase, so the beam rests until its phase is changed elsewhere.
      beam.currentAttackPhase = AttackPhase::WaitingForTarget;
      ResetTimes(index);
    }
  }
  return true;
}

void OrbOfEyesAttack::LandFirstHit(Unit& unit, int index, int64_t elapsedMilliseconds) {
  AttackerStatus& beam = attackerStatuses[index];
  beam.currentAttackElapsedMilliseconds += elapsedMilliseconds;
  const int64_t excess = beam.currentAttackElapsedMilliseconds - unit.numbers.attacks[index].untilDamage;
  if (excess < 0) return;
  // The first interval starts with the overshoot: with an untilDamage of 500 and a clock at 520,
  // it starts at 20, so an interval of 100 ends 80 later.
  currentTickElapsedMilliseconds[index] = excess;
  Hit(unit, index);
  beam.currentAttackPhase = AttackPhase::FinishingAttack;
}

// At most one hit per frame; the remaining time carries over.
void OrbOfEyesAttack::KeepHitting(Unit& unit, int index, int64_t elapsedMilliseconds) {
  const int64_t interval = unit.numbers.attacks[index].duration;
  // Two clocks run side by side: this one covers the whole attack, the next only the time since
  // the last hit.
  attackerStatuses[index].currentAttackElapsedMilliseconds += elapsedMilliseconds;
  currentTickElapsedMilliseconds[index] += elapsedMilliseconds;
  if (currentTickElapsedMilliseconds[index] < interval) return;
  Hit(unit, index);
  currentTickElapsedMilliseconds[index] -= interval;
}

void OrbOfEyesAttack::ResetTimes(int index) {
  attackerStatuses[index].currentAttackElapsedMilliseconds = currentTickElapsedMilliseconds[index] = 0;
}

void OrbOfEyesAttack::SideLost(Unit& unit) {
  const auto& stat = TitanStatOf<OrbOfEyesStat>(unit);
  // Angles are in thousandths of a degree. Adding or subtracting half a turn keeps the result
  // within 0 to 360000: 90000 becomes 270000, and 270000 becomes 90000.
  const int64_t back = unit.Rotation + (unit.Rotation <= 180000 ? 180000 : -180000);
  unit.unitMovement->ForceMovement(unit, stat.eyePopDuration, Vector2Fixed::Ahead(back) * stat.eyePopKnockbackVelocity);
}

void OrbOfEyesAttack::Hit(Unit& unit, int index) {
  Unit* target = attackerStatuses[index].currentAttackTarget;
  // Both side beams share damage index 1, while the visual below gets each beam's own index.
  unit.unitDamage->ApplyDamage(index == 0 ? 0 : 1, unit, target);
  ShowAttackHitTarget(unit, index, target);
}

void OrbOfEyesFindNearestEnemy::Initialize(Unit& unit) {
  // Looked up once here, so Initialize must run before Find is called for a side beam.
  verification = &Need<ITargetVerification>(unit, unit.unitAttack, UnitComponent::Special);
}

Unit* OrbOfEyesFindNearestEnemy::Find(Unit& unit, int targetIndex) {
  const Vector2Fixed from = unit.Position + unit.unitStats().attackStat->attacks[targetIndex].positionOffset;
  // One aim serves the whole search, since position and rotation are the same for each enemy
  // tested.
  if (targetIndex > 0) AimEye(coneSearch, unit, targetIndex, from);
  const auto isValid = [&](Unit& enemy) {
    // The main beam accepts any enemy offered. For a side beam the cone is tested first, so the
    // verification sees only enemies in the eye's view.
    return targetIndex == 0 || (coneSearch.ObjectInShape(&enemy) && verification->VerifyTargetObject(&enemy));
  };
  return FindPriorityEnemy(unit, from, isValid, [](Unit& enemy) { return !IsTroop(enemy); });
}

}  // namespace battle
