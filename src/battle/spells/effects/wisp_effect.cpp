#include "battle/spells/effects/wisp_effect.h"

#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/unit_movement.h"
#include "lockstep/spatial/spatial_partition.h"

namespace battle {

void WispEffect::EffectAdded(Unit& unit) {
  unit.MoveToWispLayer();
  unit.unitMovement->ApproachTarget(unit, &unit.GetDefaultTarget());
  PauseAttack(unit);
  wispDuration = float(millisecondsTillEffectExpires) / 1000;
  if (MovementStatModifier* movement = unit.unitStatsModifier.movementStat) {
    baseUnitMoveSpeed = movement->movementSpeed.GetBaseStat();
    movement->movementSpeed.SetNewBaseStat(wispBaseMoveSpeed);
    movement->movementSpeed.AddMutiplier(moveSpeedMultiplierIncrease);
    unit.unitMovement->SetCurrentSpeed(unit, movement->movementSpeed);
    unit.unitMovement->overrideDeceleration = true;
  }
  ShownEffect::EffectAdded(unit);  // last: the picture asks for wispDuration as it opens
}

void WispEffect::EffectRemoved(Unit& unit) {
  MoveToEnemyCastleEffect::EffectRemoved(unit);
  if (MovementStatModifier* movement = unit.unitStatsModifier.movementStat) {
    movement->movementSpeed.SetNewBaseStat(baseUnitMoveSpeed);
    movement->movementSpeed.SubtractMultiplier(moveSpeedMultiplierIncrease);
  }
}

void WispAttack::Attack(Unit& unit, int64_t) {
  const AttackStatModifier* attack = unit.unitStatsModifier.attackStat;
  const int64_t radius = attack ? int(attack->attackRange) : 0;
  if (SpatialPartition::ValidObjectInRadius(unit.Position, radius, &unit.GetDefaultTarget(),
                                            unit.unitStatsModifier.targetSearchStat->targetVerificationPredicate))
    unit.RemoveEffect(&wispEffect);
}

}  // namespace battle
