/*
 * Carries out a unit's death and what it does to others. Every handler runs
 * DeathHandler::HandleDeath, which marks the unit dead, settles its place on the field and reports
 * a lost tower or castle. Blasts, fear and final damage follow after that; spawned units come
 * before it. Handlers still read the unit's position and stats after its removal, so the object
 * has to outlive the call.
 */
#include "battle/simulation/units/unit_death.h"

#include "battle/simulation/combat/damage.h"
#include "battle/simulation/context/extensions.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit_factory.h"
#include "battle/simulation/units/units_in.h"

namespace battle {
namespace {

// The enemies around a dying unit.
auto EnemiesAround(const Unit& unit, OverlapCircle& circle, int64_t radius, bool canTargetAir) {
  const int flags = ObjectFlags::Enemy(unit.unitStats().playerIndex) | ObjectFlags::OnGround |
                    (canTargetAir ? ObjectFlags::InAir : ObjectFlags::None);
  return UnitsAround(unit, circle, radius, FlagCheck{flags});
}

// Alive is tested when the loop reaches the unit, so one that died since the blast began is
// skipped. A unit that is both building and titan must pass both tests.
bool IsVictim(const Unit& unit, const ExplosionDeathStat& stat) {
  return unit.Alive && (stat.canTargetBuildings || !IsBuilding(unit)) && (stat.canTargetTitans || !IsTitan(unit));
}

SpawnUnitStat& SpawnStat(const Unit& unit) {
  return Need<SpawnUnitStat>(unit, unit.unitStats().spawnStat, UnitComponent::Spawn);
}

}  // namespace

void DeathHandler::HandleDeath(Unit& unit) {
  unit.Alive = false;
  unit.HandleDeath();
  unit.lastSimulationPosition = unit.Position;
  unit.lastSimulationRotation = unit.Rotation;
  const LifeStat& life = *unit.unitStats().lifeStat;
  if (life.isTower) {
    unit.context->TowerDestroyed(unit.unitStats().playerIndex);
    // The ruin stays in the simulation. Without team flags, searches by enemy flag such as
    // EnemiesAround no longer find it.
    unit.RemoveTeamFlags();
  } else {
    unit.RemoveFromSimulation();
  }
  if (life.isCastle) unit.context->CastleDestroyed(unit.unitStats().playerIndex);
}

void DamageDeathHandler::HandleDeath(Unit& unit) {
  DeathHandler::HandleDeath(unit);
  Need<IUnitDamage>(unit, unit.unitDamage, UnitComponent::Death).ApplyDamage(0, unit, nullptr);
}

void ExplosionDeathHandler::HandleDeath(Unit& unit) {
  DeathHandler::HandleDeath(unit);
  const auto& stats = DeathStatOf<Stat>(unit);
  for (Unit& victim : EnemiesAround(unit, overlapCircle, stats.explosionRadius, stats.canTargetAir)) {
    if (!IsVictim(victim, stats)) continue;
    if (stats.explosionIsSpell && unit.context->extensions.effects->HasSpellImmunity(victim)) continue;
    // The unit's multiplier still applies after its death: 200 damage at 1500 becomes 200 * 1500 /
    // 1000 = 300.
    const int64_t toTitan = unit.AdjustDamageDealt(stats.explosionTitanDamage);
    const int64_t toBuilding = unit.AdjustDamageDealt(stats.explosionDamageVsBuilding);
    // Buildings go first because a titan that is also a building takes the larger amount: 300
    // against titans and 200 against buildings gives 300. Only the last branch, for troops, throws
    // the victim back.
    if (IsBuilding(victim))
      victim.unitLife->TakeDamage(victim, IsTitan(victim) ? Max(toTitan, toBuilding) : toBuilding);
    else if (IsTitan(victim))
      victim.unitLife->TakeDamage(victim, toTitan);
    else
      victim.unitLife->TakeDamageAndKnockback(victim, unit.AdjustDamageDealt(stats.explosionDamage),
                                              (victim.Position - unit.Position).Normalized(), stats.knockbackSpeed,
                                              stats.knockbackDuration);
  }
}

void StoneExplosionDeathHandler::HandleDeath(Unit& unit) {
  DeathHandler::HandleDeath(unit);
  const auto& stats = DeathStatOf<Stat>(unit);
  for (Unit& victim : EnemiesAround(unit, overlapCircle, stats.explosionRadius, stats.canTargetAir)) {
    if (!IsVictim(victim, stats)) continue;
    unit.context->extensions.effects->Petrify(victim, stats.stoneEffectDuration);
    const int64_t damage =
        AmountByTargetType(victim, stats.explosionDamage, stats.explosionDamageVsBuilding, stats.explosionTitanDamage);
    // The amount for the target type can only raise the damage: if explosionDamage is 100, an
    // amount of 40 still deals 100, and 150 deals 150.
    victim.unitLife->TakeDamage(victim, unit.AdjustDamageDealt(Max(stats.explosionDamage, damage)));
  }
}

void FearDeathHandler::HandleDeath(Unit& unit) {
  DeathHandler::HandleDeath(unit);
  const auto& stats = DeathStatOf<Stat>(unit);
  for (Unit& victim : EnemiesAround(unit, overlapCircle, stats.fearEffectRange, stats.canTargetAir)) {
    // This skips fearless buildings and titans before the next test sees them, so only a fearless
    // troop can end the loop.
    if (!victim.Alive || !IsTroop(victim)) continue;
    // Battles are balanced with this: the first fearless unit also protects all units after it.
    if (IsFearless(victim)) return;
    unit.context->extensions.effects->Frighten(victim, stats.fearEffectDuration);
  }
}

void UnitSpawnDeathHandler::HandleDeath(Unit& unit) {
  const SpawnUnitStat& stat = SpawnStat(unit);
  for (int i = 0; i < stat.unitsPerSpawn; ++i) SpawnUnit(unit, stat);
  DeathHandler::HandleDeath(unit);
}

void UnitSpawnDeathHandler::SpawnUnit(Unit& unit, const SpawnUnitStat& stat) {
  // Each draw advances the generator of the whole battle, and a lockstep simulation needs the same
  // sequence on all machines. Adding, removing or reordering draws changes the results that
  // follow.
  RandomSystem& random = unit.context->randomSystem;
  Vector2Fixed position = unit.Position;
  if (stat.spawnPositionOffset > 0) {
    const int angle = random.genrand_intToN(360);
    position += Vector2Fixed(stat.spawnPositionOffset * Trig::Cos(angle) / 1000,
                             stat.spawnPositionOffset * Trig::Sin(angle) / 1000);
  }
  Unit& spawned =
      unit.context->unitFactory->SpawnUnitOnField(unit.playerIndex(), *stat.spawnedUnitStats, position, unit.Rotation);
  if (stat.spawnKnockbackVelocity < 1) return;
  // With 1000 ms, half is 500 and the duration runs from 500 to about 1000, so the units spawned
  // by one death can get different durations.
  const int half = static_cast<int>(stat.noAvoidanceForMilliseconds) / 2;
  const int64_t duration = half + random.genrand_intToN(half);
  unit.context->extensions.effects->PushAtSpawn(spawned, duration, stat.spawnKnockbackDuration,
                                                (position - unit.Position).Normalized() * stat.spawnKnockbackVelocity);
  if (spawned.unitVisualizer) spawned.unitVisualizer->SetAnimationMode(2);
}

// Uses only spawnedUnitStats of the spawn record: one unit appears, at the same spot and rotation,
// whatever unitsPerSpawn and the offset say.
void ZombieSpawnDeathHandler::HandleDeath(Unit& unit) {
  Unit& zombie = unit.context->unitFactory->SpawnUnitOnField(unit.playerIndex(), *SpawnStat(unit).spawnedUnitStats,
                                                             unit.Position, unit.Rotation);
  if (unit.unitVisualizer && zombie.unitVisualizer) zombie.unitVisualizer->SetAnimationMode(1);
  DeathHandler::HandleDeath(unit);
}

}  // namespace battle
