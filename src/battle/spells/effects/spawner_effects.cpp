/*
 * Counts the time passed to UpdateEffect and, when an interval is full, puts new units on the
 * field for the spawner's owner. The fixed, accelerating and random variants share one time
 * counter and SpawnUnits, which resets it; they differ in how they choose the interval. The grave
 * variant has its own counter and spawns a single unit just before it kills its carrier. A spawner
 * that is not alive spawns nothing, although its counter goes on.
 */
#include "battle/spells/effects/spawner_effects.h"

#include <algorithm>

#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit_death.h"
#include "battle/simulation/units/unit_factory.h"
#include "battle/simulation/units/units_in.h"
#include "battle/spells/effects/movement_effects.h"
#include "battle/spells/field.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

bool SpawnUnitEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  accumulatedMilliseconds += elapsedMilliseconds;
  if (accumulatedMilliseconds >= stat.spawnInMilliseconds && unit.Alive) SpawnUnits(unit);
  return true;
}

void SpawnUnitEffect::SpawnUnits(Unit& unit) {
  accumulatedMilliseconds = 0;  // excess time is dropped
  for (int i = 0; i < stat.unitsPerSpawn; ++i) SpawnUnit(unit);
}

void SpawnUnitEffect::SpawnUnit(Unit& unit) {
  GameSimulationContext& context = *unit.context;
  Vector2Fixed offset;
  // Without a configured offset no random number is drawn, so setting one also shifts the later
  // draws from the shared generator.
  if (stat.spawnPositionOffset > 0) offset = RandomOffset(context.randomSystem, stat.spawnPositionOffset);
  Unit& spawned =
      context.unitFactory->SpawnUnitOnField(unit.playerIndex(), *stat.spawnedUnitStats, unit.Position + offset);
  auto* march = context.Make<MoveToEnemyCastleEffect>();
  march->millisecondsTillEffectExpires = stat.noAvoidanceForMilliseconds;
  spawned.AddIntrinsicEffect(march);
  if (unit.unitVisualizer) unit.unitVisualizer->HandleRelease();
}

AccelerateSpawnUnitEffect::AccelerateSpawnUnitEffect(const AccelSpawnUnitStat& stat)
    : SpawnUnitEffect(stat),
      accelStat(stat),
      millisecondsTillEffectExpires(stat.spawnEffectDuration),
      spawnDuration(stat.spawnInMilliseconds) {}

bool AccelerateSpawnUnitEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  accumulatedMilliseconds += elapsedMilliseconds;
  if (accumulatedMilliseconds >= spawnDuration && unit.Alive) {
    // Shortens the next interval, down to the minimum. Starting at 3000 with 800 less per spawn
    // and a minimum of 1000, the intervals are 3000, 2200, 1400, 1000, 1000.
    spawnDuration = std::max(accelStat.minSpawnDuration, spawnDuration - accelStat.decreaseDurationPerSpawn);
    SpawnUnits(unit);
  }
  // Counted down after the spawn check, so that a spawn due in the last frame still happens before
  // the spawner dies.
  millisecondsTillEffectExpires -= elapsedMilliseconds;
  if (millisecondsTillEffectExpires > 0) return true;
  unit.unitDeath->HandleDeath(unit);
  return false;
}

// The first interval is longer than the configured one. After that, shorter and longer ones alternate.
void RandomTimeSpawnUnitEffect::SetDurationOffset(Unit& unit) {
  const int64_t offset = unit.context->randomSystem.genrand_intOnInterval(1, int(randomStat.maxDurationOffsetPerSpawn));
  // Only the sign of the previous offset matters. With a base of 5000, draws of 300 and then 200
  // give intervals of 5300 and 4800.
  prevDurationOffset = prevDurationOffset <= 0 ? offset : -offset;
  currentSpawnDuration = stat.spawnInMilliseconds + prevDurationOffset;
}

bool RandomTimeSpawnUnitEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  if (!picture.visualizer) picture.Open(UnitEffectId::BoarTowerBurn, unit);
  accumulatedMilliseconds += elapsedMilliseconds;
  // Time goes on accumulating while health is too low, so a unit that is healed above the limit
  // may spawn at once. The picture pulses the first time only, since the flag is not reset.
  if (unit.unitLife->currentLifeFraction() < randomStat.minHealthPercentToSpawn) {
    if (!minHealthEffectTriggered) picture.Tick();
    minHealthEffectTriggered = true;
  } else if (unit.Alive && accumulatedMilliseconds >= currentSpawnDuration) {
    SpawnUnits(unit);
    // Drawn after the spawn, whose position offsets may use the same generator. Swapping the two
    // calls would change both results.
    SetDurationOffset(unit);
  }
  return true;
}

TitanUnitSpawnStat::TitanUnitSpawnStat(const UnitRule& rule, const UnitStats& stats)
    : TitanStat(rule, stats), spawnUnitId(rule.SpawnsUnit) {}

bool GraveSpawnAndDieEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  if (!picture.visualizer) picture.Open(UnitEffectId::SpawnAndDie, unit);
  accumulatedMilliseconds += elapsedMilliseconds;
  if (accumulatedMilliseconds >= stat.spawnInMilliseconds && unit.Alive) {
    if (fearStat) FearUnitsInRadius(unit);
    unit.context->unitFactory->SpawnUnitOnFieldUnrestricted(unit.playerIndex(), stat.spawnUnitId, unit.Position);
    // The counter is not reset and the effect stays on the unit, so the Alive check above is what
    // prevents a second spawn.
    unit.unitDeath->HandleDeath(unit);
  } else if (accumulatedMilliseconds <= stat.spawnInMilliseconds) {
    picture.Update(unit, accumulatedMilliseconds);
  }
  return true;
}

// Stops at the first unit that is not a living troop or cannot be frightened. Towers come first in the search order.
void GraveSpawnAndDieEffect::FearUnitsInRadius(Unit& unit) {
  OverlapCircle circle;
  for (Unit& victim : EnemiesAround(unit, circle, unit.numbers.damage.splashRadius)) {
    if (!victim.Alive || !IsTroop(victim)) return;
    if (IsFearless(victim)) return;
    unit.context->extensions.effects->Frighten(victim, fearStat->fearEffectDuration);
  }
}

}  // namespace battle
