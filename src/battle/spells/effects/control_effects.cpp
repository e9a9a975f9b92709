/*
 * Takes movement and attack away from a unit while an effect lasts, and gives them back in
 * EffectRemoved. Fear and confusion share FleeingEffect::UpdateEffect, which switches between
 * running and braking and calls the virtual Flee to restart the run. PauseAttack and EffectRemoved
 * must use the same attack object.
 */
#include "battle/spells/effects/control_effects.h"

#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/unit_movement.h"

namespace battle {

void StunEffect::EffectAdded(Unit& unit) {
  ShownEffect::EffectAdded(unit);
  unit.unitAttack->InterruptAttacks(unit);
  unit.unitMovement->SetImmobilized(unit);
}

// If two stuns overlap, the first to end finds the other one here and leaves the unit immobilized.
void StunEffect::EffectRemoved(Unit& unit) {
  picture.Close();
  if (!unit.GetUnitEffect<StunEffect>()) unit.unitMovement->CancelImmobilized(unit);
}

void FleeingEffect::PauseAttack(Unit& unit) {
  unit.OverwriteAttackVerb(&attack);
  attack.retreating = true;  // makes pursuers keep their full speed
}

bool FleeingEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  // The stopping flag makes each change happen once, not in every frame. With a stopDuration of
  // 1000, an effect of 3000 ms runs for about 2000 ms and then brakes; one of 800 ms brakes at its
  // first update.
  const bool ending = millisecondsTillEffectExpires <= stopDuration;
  if (ending && !stopping) {
    stopping = true;
    picture.Close();
    Brake(unit);
  } else if (!ending && stopping) {
    stopping = false;
    Flee(unit);
    if (!picture.visualizer) picture.Open(effectId, unit);
  }
  return TimeLimitedEffect::UpdateEffect(unit, elapsedMilliseconds);
}

void FleeingEffect::Brake(Unit& unit) {
  const Vector2Fixed ahead = Vector2Fixed::Ahead(Vector2Fixed::Heading(unit.Position, unit.GetHomeBase().Position));
  unit.unitMovement->ApproachPosition(
      unit, unit.Position + ahead * (unit.unitStats().movementStat->decelerationDistance / 2));
}

void FleeingEffect::EffectRemoved(Unit& unit) {
  unit.StopSeeking();
  unit.unitMovement->Stop(unit);
  unit.RevertAttackVerb(&attack);
  picture.Close();
}

void FearEffect::Flee(Unit& unit) {
  unit.unitMovement->ApproachTarget(unit, &unit.GetHomeBase());
  unit.unitMovement->SetCurrentSpeed(unit, unit.numbers.movementSpeed);
}

void FearEffect::EffectAdded(Unit& unit) {
  Flee(unit);
  // Comes before PauseAttack, so that the call reaches the attack that is about to be overwritten.
  unit.unitAttack->OnAttackSuspended(unit);
  PauseAttack(unit);
  picture.Open(effectId, unit);
}

void ConfusionUnitEffect::Wander(Unit& unit) {
  millisecondsTillNextTarget = 1000;
  const Vector2Fixed field = GameConstants::unitBounds;
  RandomSystem& random = unit.context->randomSystem;
  // A draw between 0 and twice the bound is shifted by the bound: for X = 100, 30 becomes -70.
  // Separate statements fix the order of the two draws, which constructor arguments would not.
  const int64_t x = random.genrand_intToN(int(2 * field.X));
  const int64_t y = random.genrand_intToN(int(2 * field.Y));
  unit.SetSeekPoint(Vector2Fixed(x, y) - field, 100);
}

void ConfusionUnitEffect::Flee(Unit& unit) {
  Wander(unit);
  unit.unitMovement->SetCurrentSpeed(unit, unit.numbers.movementSpeed);
}

void ConfusionUnitEffect::EffectAdded(Unit& unit) {
  Flee(unit);
  unit.unitAttack->InterruptAttacks(unit);
  unit.unitAttack->OnAttackSuspended(unit);
  PauseAttack(unit);
  picture.Open(effectId, unit);
}

bool ConfusionUnitEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  millisecondsTillNextTarget -= elapsedMilliseconds;
  if (millisecondsTillNextTarget < 1) Wander(unit);  // also during the braking phase
  return FleeingEffect::UpdateEffect(unit, elapsedMilliseconds);
}

}  // namespace battle
