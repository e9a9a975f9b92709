#include "battle/spells/effects/wisp_effect.h"

#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/unit_movement.h"
#include "lockstep/spatial/spatial_partition.h"

namespace battle {

// Known quirk: a frozen or pushed unit takes no orders, so as a wisp it stands still, even when it could move again.
void WispEffect::EffectAdded(Unit& unit) {
  unit.MoveToWispLayer();
  unit.unitMovement->ApproachTarget(unit, &unit.GetDefaultTarget());
  PauseAttack(unit);
  wispDuration = float(millisecondsTillEffectExpires) / 1000;
  IntModifier& speed = unit.numbers.movementSpeed;
  baseUnitMoveSpeed = speed.GetBaseStat();
  speed.SetNewBaseStat(wispBaseMoveSpeed);
  speed.AddMultiplier(moveSpeedMultiplierIncrease);
  unit.unitMovement->SetCurrentSpeed(unit, speed);
  unit.unitMovement->overrideDeceleration = true;
  ShownEffect::EffectAdded(unit);  // must come last: the visual reads wispDuration when it opens
}

void WispEffect::EffectRemoved(Unit& unit) {
  MoveToEnemyCastleEffect::EffectRemoved(unit);
  unit.numbers.movementSpeed.SetNewBaseStat(baseUnitMoveSpeed);
  unit.numbers.movementSpeed.SubtractMultiplier(moveSpeedMultiplierIncrease);
}

void WispAttack::Attack(Unit& unit, int64_t) {
  if (SpatialPartition::ValidObjectInRadius(unit.Position, unit.numbers.attack.range, &unit.GetDefaultTarget(),
                                            unit.Foes()))
    unit.RemoveEffect(&wispEffect);
}

}  // namespace battle
