/*
 * Drives a main head, slot 0, and two side heads, slots 1 and 2, which come and go with the unit's
 * health. Attack first updates the side heads, then steps the main head, and lets the side heads
 * act if that step returned true. Searches go out through targetSearchLimiter, and their results
 * come back in TargetFound or OptionalTargetFound. sideActive is indexed by the slot minus one.
 */
#include "battle/titans/heads.h"

#include "battle/simulation/context/target_search_limiter.h"

namespace battle {
namespace {

// Health at which side heads are lost and regained, in thousandths of the maximum.
constexpr int64_t LosesFirst = 665, LosesSecond = 332, RegainsFirst = 383, RegainsBoth = 716;

}  // namespace

void HeadsAttack::TargetFound(Unit& unit, int targetIndex, Unit* targetUnit) {
  // Results that arrive after an attack has begun are ignored, so a head does not change its
  // target in the middle of one.
  if (attackerStatuses[targetIndex].currentAttackPhase > AttackPhase::ApproachingTarget) return;
  MultipleRangedAttacks::TargetFound(unit, targetIndex, targetUnit);
  if (targetIndex == 0) unit.unitMovement->ApproachTarget(unit, targetUnit);
}

void HeadsAttack::OptionalTargetFound(Unit& unit, int targetIndex, Unit* targetUnit) {
  // Cleared even if TargetFound ignores the result, since a flag left set would block further
  // optional searches for this head.
  optionalTargetSearchScheduled[targetIndex] = false;
  TargetFound(unit, targetIndex, targetUnit);
}

void HeadsAttack::OnAttackSuspended(Unit& unit) {
  InterruptAttacks(unit);
  optionalTargetSearchScheduled = {};
}

void HeadsAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  UpdateSideHeads(unit);
  AttackerStatus& main = attackerStatuses[0];
  // Relies on the order of the AttackPhase values: search, waiting and approach have to come
  // before the attacking ones.
  if (main.currentAttackPhase <= AttackPhase::ApproachingTarget ? !Approach(unit, elapsedMilliseconds)
                                                                : !StepMain(unit, main, elapsedMilliseconds))
    return;
  for (int index = 1; index <= 2; ++index) {
    AttackerStatus& side = attackerStatuses[index];
    if (!sideActive[index - 1]) continue;
    if (side.currentAttackPhase == AttackPhase::StartTargetSearch) {
      if (IsHeld(unit)) return;
      side.currentAttackPhase = AttackPhase::ApproachingTarget;
    } else if (!StepSide(unit, index, side, elapsedMilliseconds)) {
      return;
    }
  }
}

// Changes at most once per frame. If either of two heads could change, the choice is random.
void HeadsAttack::UpdateSideHeads(Unit& unit) {
  // Losing and regaining use different thresholds, so that small changes of health do not make a
  // head flicker: at 665 one head is lost, at 700 it stays lost, at 716 it returns. A drop from
  // full health to 300 takes two frames, one per head.
  const int64_t life = unit.unitLife->currentLifeFraction();
  const int active = sideActive[0] + sideActive[1];
  const auto drawn = [&] { return unit.context->randomSystem.genrand_intToN(2); };
  if (active == 2 && life <= LosesFirst)
    sideActive[drawn()] = false;
  else if (active == 1 && life <= LosesSecond)
    sideActive = {false, false};
  else if (active == 1 && life >= RegainsBoth)
    sideActive = {true, true};
  else if (active == 0 && life >= RegainsFirst)
    sideActive[drawn()] = true;
  else
    return;
  if (unit.unitVisualizer) unit.unitVisualizer->UpdateHeadLivelyness(sideActive[0], sideActive[1]);
  // active still holds the count from before the change, so this is true for lost heads but not
  // for regained ones.
  if (sideActive[0] + sideActive[1] < active) SideLost(unit);
}

bool HeadsAttack::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  AttackerStatus& main = attackerStatuses[0];
  // Returning false ends the frame for the side heads too, as when the main target is dead; true
  // lets them act.
  if (main.currentAttackPhase == AttackPhase::WaitingForTarget) return true;
  if (main.currentAttackPhase == AttackPhase::StartTargetSearch) {
    if (IsHeld(unit)) return false;
    Search(unit, 0);
    return true;
  }
  if (!IsAlive(main.currentAttackTarget)) {
    Search(unit, 0);
    return false;
  }
  // Out of range, the head keeps its present target while an optional search looks for another.
  if (!IsEnemyWithin(unit, unit.numbers.attacks[0].range, *main.currentAttackTarget))
    SearchOptionally(unit, 0);
  else if (unit.unitMovement->Stop(unit))
    Start(unit, 0, elapsedMilliseconds);
  return true;
}

void HeadsAttack::Search(Unit& unit, int index) {
  unit.context->targetSearchLimiter->ScheduleTargetSearch(unit, index);
  // Waiting keeps Approach from scheduling another search in each frame until a result arrives.
  attackerStatuses[index].currentAttackPhase = AttackPhase::WaitingForTarget;
}

void HeadsAttack::SearchOptionally(Unit& unit, int index) {
  if (optionalTargetSearchScheduled[index]) return;
  optionalTargetSearchScheduled[index] = true;
  unit.context->targetSearchLimiter->ScheduleOptionalTargetSearch(unit, index);
}

void HeadsAttack::Start(Unit& unit, int index, int64_t elapsedMilliseconds) {
  AttackerStatus& head = attackerStatuses[index];
  ShowAttackStarted(unit, index, head.currentAttackTarget);
  // The time of this frame already counts towards the wind-up.
  head.currentAttackElapsedMilliseconds = elapsedMilliseconds;
  head.currentAttackPhase = AttackPhase::StartingAttack;
}

}  // namespace battle
