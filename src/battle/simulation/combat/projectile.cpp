/*
 * Fires projectiles, moves them and deals their damage on arrival. An attack's AttackLaunched asks
 * the factory for a projectile, which registers itself with the simulation and moves in
 * SimulationPostUpdate until it arrives. ApplyProjectile then deals the damage through the source
 * unit's own damage rule and takes the projectile out of the simulation. Source and target are
 * held as plain pointers, so the units must stay in memory during the flight, even when dead.
 */
#include "battle/simulation/combat/projectile.h"

#include "battle/simulation/combat/damage.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/unit.h"
#include "battle/simulation/units/units_in.h"
#include "lockstep/math/trig.h"

namespace battle {
namespace {

const ProjectileStat& ShotOf(const Unit& unit) {
  return Need<ProjectileStat>(unit, unit.unitStats().projectileStat, UnitComponent::Attack);
}

}  // namespace

void Projectile::InitializeProjectile(GameSimulationContext& battle, Vector2Fixed position, int64_t speed, int damage,
                                      Unit& source, Unit& target, bool tracking, int64_t offsetRadius) {
  context = &battle;
  Position = lastSimulationPosition = position;
  damageIndex = damage;
  sourceUnit = &source;
  targetUnit = &target;
  velocity = speed;
  Alive = true;
  trackTargetUnit = tracking;
  targetPosition = target.Position;
  // Aims at the edge of the target that faces the source, not at its centre: with a radius of 500,
  // the point lies 500 from the centre towards the source.
  if (!tracking) targetPosition += (source.Position - target.Position).Normalized() * target.spRadius();
  if (offsetRadius > 0) {
    // Both numbers come from the battle's shared generator, so the count and order of these calls
    // affect later draws and must be the same in each run of a lockstep battle.
    const int distance = battle.randomSystem.genrand_intToN(static_cast<int>(offsetRadius));
    const int direction = battle.randomSystem.genrand_intToN(360);
    targetPosition += Vector2Fixed(distance * Trig::Cos(direction) / 1000, distance * Trig::Sin(direction) / 1000);
  }
  // Divided by 1000 to stay in thousandths: a radius of 500 gives 250, which is 0.25.
  targetUnitSqRadius = target.spRadius() * target.spRadius() / 1000;
  battle.lockstepSimulation->AddSimulant(this);
  battle.lockstepSimulation->AddHashContributor(this);
}

void Projectile::SimulationPostUpdate(int64_t elapsedMilliseconds) {
  lastSimulationPosition = Position;
  if (trackTargetUnit) targetPosition = targetUnit->Position;  // a dead target still has a position
  const Vector2Fixed way = targetPosition - Position;
  // Max stops at 0 once a tracking projectile is inside the target's radius, so it hits at once
  // and no root of a negative number is taken.
  const int64_t left = Max(way.LengthSquared() - (trackTargetUnit ? targetUnitSqRadius : 0), 0);
  const int64_t step = elapsedMilliseconds * velocity / 1000;
  // Compares squares, so a root for the remaining distance is needed only on arrival. At 6000 per
  // second, 50 ms give a step of 300, squared 90. A fixed point 400 away leaves 160, so the
  // projectile moves on by 300; one 200 away leaves 40, so it arrives.
  if (step * step / 1000 < left) {
    Position += way.Normalized() * step;
  } else {
    Position += way.Normalized() * ISqrtFixed(left);
    ApplyProjectile();
  }
}

void Projectile::ApplyProjectile() {
  // Looked up on impact rather than at launch, so the source's damage rule at that moment applies.
  auto& damage = Need<IUnitDamage>(*sourceUnit, sourceUnit->unitDamage, UnitComponent::Damage);
  if (trackTargetUnit) {
    damage.ApplyDamage(damageIndex, *sourceUnit, targetUnit);
  } else if (const int64_t splashRadius = ShotOf(*sourceUnit).projectileSplashRadius; splashRadius > 0) {
    // The unit aimed at has no special role here: it is hit only if it is inside the circle on
    // impact.
    OverlapCircle circle;
    circle.centerPoint = Position;
    circle.shapeRadius = splashRadius;
    for (Unit& unit : UnitsIn(*context, circle, sourceUnit->Foes()))
      damage.ApplyDamage(damageIndex, *sourceUnit, &unit);
  }
  if (projectileVisualizer) {
    projectileVisualizer->ApplyHitEffect();
    projectileVisualizer->DestroyVisualizer();
  }
  lastSimulationPosition = Position;
  context->lockstepSimulation->RemoveSimulant(this);
  context->lockstepSimulation->RemoveHashContributor(this);
}

uint64_t Projectile::ContributeToHash(uint64_t hashValue) {
  using FNVIncrementalHash::CalculateIncrementalHash;
  // The inner call runs first, so Alive goes in before Position; swapping them changes the hash.
  return CalculateIncrementalHash(Position, CalculateIncrementalHash(Alive, hashValue));
}

Projectile& ProjectileFactory::SpawnProjectile(int damageIndex, Unit& source, Unit& target, int64_t velocity,
                                               Vector2Fixed spawnPosition, bool tracking, int64_t offsetRadius) {
  auto& projectile = *context.Make<Projectile>();
  // Must come before CreateVisualizer, which receives the projectile and could otherwise see an
  // unset position or target.
  projectile.InitializeProjectile(context, spawnPosition, velocity, damageIndex, source, target, tracking,
                                  offsetRadius);
  projectile.projectileVisualizer =
      context.projectileVisualizerFactory->CreateVisualizer(source.unitStats().unitId, projectile);
  if (projectile.projectileVisualizer) projectile.projectileVisualizer->ProjectileLaunched();
  return projectile;
}

void ProjectileAttack::Initialize(Unit& unit) {
  attackWithoutStopping =
      Need<AttackStat>(unit, unit.unitStats().attackStat, UnitComponent::Attack).attackWithoutStopping;
}

void ProjectileAttack::AttackStarted(Unit& unit) {
  if (unit.unitVisualizer) unit.unitVisualizer->AttackStarted(0, currentTarget->unitVisualizer);
}

void ProjectileAttack::AttackLaunched(Unit& unit) {
  unit.context->projectileFactory->SpawnProjectile(0, unit, *currentTarget, ShotOf(unit).projectileVelocity,
                                                   unit.Position);
  if (unit.unitVisualizer) unit.unitVisualizer->AttackHitTarget(0, currentTarget->unitVisualizer);
}

void ProjectileAttack::AttackInterrupted(Unit& unit) {
  if (unit.unitVisualizer) unit.unitVisualizer->AttackInterrupted(0);
}

void NonTrackingProjectileAttack::AttackLaunched(Unit& unit) {
  const ProjectileStat& stat = ShotOf(unit);
  unit.context->projectileFactory->SpawnProjectile(0, unit, *currentTarget, stat.projectileVelocity, unit.Position,
                                                   false, stat.projectileOffsetRadius);
  if (unit.unitVisualizer) unit.unitVisualizer->AttackHitTarget(0, currentTarget->unitVisualizer);
}

void MinRangeProjectileAttack::Initialize(Unit& unit) {
  // This override replaces the base version, so without this call attackWithoutStopping would not
  // be read from the stats.
  ProjectileAttack::Initialize(unit);
  minimumRange = Need<PriorityMinimumSearchStat>(unit, unit.unitStats().targetSearchStat, UnitComponent::Target)
                     .minimumSearchRadius;
}

void MinRangeProjectileAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  // The minimum range counts only during the approach; in another phase the attack goes on even if
  // the target is too near. An update that searches for a new target skips the base attack.
  if (currentAttackPhase == AttackPhase::ApproachingTarget && currentTarget && TargetWithin(unit, minimumRange)) {
    SearchTarget(unit);
  } else {
    ProjectileAttack::Attack(unit, elapsedMilliseconds);
  }
}

}  // namespace battle
