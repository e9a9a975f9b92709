#include "battle/titans/heads.h"

#include "battle/simulation/context/target_search_limiter.h"

namespace battle {
namespace {

// Life fractions, in thousandths.
constexpr int64_t LosesFirst = 665, LosesSecond = 332, RegainsFirst = 383, RegainsBoth = 716;

}  // namespace

void HeadsAttack::TargetFound(Unit& unit, int targetIndex, Unit* targetUnit) {
  if (attackerStatuses[targetIndex].currentAttackPhase > AttackPhase::ApproachingTarget) return;
  MultipleRangedAttacks::TargetFound(unit, targetIndex, targetUnit);
  if (targetIndex == 0) unit.unitMovement->ApproachTarget(unit, targetUnit);
}

void HeadsAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  CountSides(unit);
  if (!StepMain(unit, attackerStatuses[0], elapsedMilliseconds)) return;
  for (int side = 0; side < 2; ++side)
    if (sideActive[side] && !StepSide(unit, side + 1, attackerStatuses[side + 1], elapsedMilliseconds)) return;
}

// At most one change a frame. Which of two heads it is, is left to chance.
void HeadsAttack::CountSides(Unit& unit) {
  const int64_t life = unit.unitLife->currentLifeFraction();
  const int active = sideActive[0] + sideActive[1];
  const auto drawn = [&] { return unit.context->randomSystem.genrand_intToN(2); };
  if (active == 2 && life <= LosesFirst)
    sideActive[drawn()] = false;
  else if (active == 1 && life <= LosesSecond)
    sideActive[0] = sideActive[1] = false;
  else if (active == 1 && life >= RegainsBoth)
    sideActive[0] = sideActive[1] = true;
  else if (active == 0 && life >= RegainsFirst)
    sideActive[drawn()] = true;
  else
    return;
  if (unit.unitVisualizer) unit.unitVisualizer->UpdateHeadLivelyness(sideActive[0], sideActive[1]);
  if (sideActive[0] + sideActive[1] < active) SideLost(unit);
}

void HeadsAttack::Search(Unit& unit, int index) {
  unit.context->targetSearchLimiter->ScheduleTargetSearch(unit, index);
  attackerStatuses[index].currentAttackPhase = AttackPhase::WaitingForTarget;
}

}  // namespace battle
