/*
 * Polls a condition on each update and acts once it is met: a unit dies after a countdown, a
 * waiting unit enters play, or a mana tower is registered for its owner. The area scans run at
 * tick intervals rather than on each update, and the time beyond a tick carries over to the next
 * one.
 */
#include "battle/spells/effects/trigger_effects.h"

#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/mana_manager.h"
#include "battle/simulation/units/unit_death.h"
#include "battle/simulation/units/units_in.h"

namespace battle {

void TriggerDeathRadiusEffect::EffectAdded(Unit& unit) {
  countdownDuration =
      unit.context->randomSystem.genrand_intOnInterval(int(stat.triggerCountdownMin), int(stat.triggerCountdownMax));
}

bool TriggerDeathRadiusEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  // Activation is final: from here on neither the timer nor the enemies are looked at, even if the
  // enemy that set it off has left.
  if (activated) {
    accumulatedCountdownMilliseconds += elapsedMilliseconds;
    if (accumulatedCountdownMilliseconds < countdownDuration) return true;
    unit.unitDeath->HandleDeath(unit);
    return false;
  }
  timerDuration -= elapsedMilliseconds;
  if (timerDuration < 1) {
    // Running out of time does not kill the unit directly; the countdown still has to pass,
    // beginning with the next update.
    Activate(unit);
    return true;
  }
  accumulatedTickMilliseconds += elapsedMilliseconds;
  if (accumulatedTickMilliseconds < stat.triggerTickDuration) return true;
  accumulatedTickMilliseconds -= stat.triggerTickDuration;
  if (EnemyIsNear(unit)) Activate(unit);
  return true;
}

bool TriggerDeathRadiusEffect::EnemyIsNear(Unit& unit) {
  OverlapCircle circle;
  for (const Unit& enemy : EnemiesAround(unit, circle, stat.triggerRadius)) {
    if (IsBuilding(enemy) && !stat.triggeredByBuildings) continue;
    if ((enemy.avoidanceSearchFlags & ObjectFlags::InAir) && !stat.triggeredByFlying) continue;
    return true;
  }
  return false;
}

void TriggerDeathRadiusEffect::Activate(Unit& unit) {
  activated = true;
  if (unit.unitVisualizer) unit.unitVisualizer->SetAnimationMode(1);
}

bool EnterPlayWhenClearEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  accumulatedMilliseconds += elapsedMilliseconds;
  if (accumulatedMilliseconds > maxEnterTime) return false;
  // Tick time starts to count after the minimum. With a minimum of 1000, ticks of 500 and frames
  // of 100, the first scan comes at 1500.
  if (accumulatedMilliseconds <= minEnterTime) return true;
  accumulatedTickMilliseconds += elapsedMilliseconds;
  if (accumulatedTickMilliseconds < tickDuration) return true;
  accumulatedTickMilliseconds -= tickDuration;
  OverlapCircle circle;
  // Enemy buildings do not keep the unit waiting.
  for (const Unit& enemy : EnemiesAround(unit, circle, clearRadius))
    if (!IsBuilding(enemy)) return true;
  return false;
}

void EnterPlayWhenClearEffect::EffectRemoved(Unit& unit) {
  if (unit.unitVisualizer) unit.unitVisualizer->SetAnimationMode(2);  // starts the rising animation
}

bool ManaTowerEffect::UpdateEffect(Unit& unit, int64_t) {
  if (!manaTowerActive) {
    if (unit.Alive) Register(unit);
  } else if (unit.playerIndex() != currentPlayerIndex) {
    // Must come before Register, which overwrites the stored index that tells Unregister which
    // player loses the tower.
    Unregister(unit);
    Register(unit);
  }
  return true;
}

void ManaTowerEffect::EffectRemoved(Unit& unit) {
  // A unit that was removed before its first update as a living unit has no registration to undo.
  if (manaTowerActive) Unregister(unit);
}

void ManaTowerEffect::Register(Unit& unit) {
  manaTowerActive = true;
  currentPlayerIndex = unit.playerIndex();
  unit.context->manaManager->ManaTowerAdded(currentPlayerIndex);
}

void ManaTowerEffect::Unregister(Unit& unit) {
  manaTowerActive = false;
  unit.context->manaManager->ManaTowerRemoved(currentPlayerIndex);
}

}  // namespace battle
