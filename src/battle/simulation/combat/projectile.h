// Projectiles, and the attacks that fire them. A projectile either follows its target, or flies to a point and hits
// everything around it. It never misses and never expires.
#pragma once

#include "battle/simulation/combat/unit_attack.h"
#include "battle/simulation/names.h"
#include "lockstep/math/vectors.h"
#include "lockstep/simulation/lockstep_simulation.h"

namespace battle {

class Projectile final : public ILockstepSimulant, public IHashContributor {
 public:
  GameSimulationContext* context = nullptr;
  bool Alive = false;
  Vector2Fixed Position;
  Vector2Fixed lastSimulationPosition;  // before this frame's movement
  int64_t velocity = 0;                 // per second
  int damageIndex = 0;                  // which of the source's damages it deals
  Unit* sourceUnit = nullptr;
  Unit* targetUnit = nullptr;
  Vector2Fixed targetPosition;
  bool trackTargetUnit = false;
  int64_t targetUnitSqRadius = 0;
  IProjectileVisualizer* projectileVisualizer = nullptr;
  int64_t placedParticleSystemDuration = 0;  // for the visuals: how long the effect at the point of impact stays

  void InitializeProjectile(GameSimulationContext& context, Vector2Fixed position, int64_t velocity, int damageIndex,
                            Unit& source, Unit& target, bool tracking, int64_t offsetRadius);

  void SimulationPreUpdate(int64_t) override {}
  void SimulationUpdate(int64_t) override {}
  void SimulationPostUpdate(int64_t elapsedMilliseconds) override;
  void CleanupReferences(const std::vector<ILockstepSimulant*>&) override {}
  void RemovedFromSimulation() override { Alive = false; }
  uint64_t ContributeToHash(uint64_t hashValue) override;

 private:
  void ApplyProjectile();
};

class ProjectileFactory {
 public:
  explicit ProjectileFactory(GameSimulationContext& context) : context(context) {}

  // The projectile is aimed at a random point within offsetRadius of the target.
  Projectile& SpawnProjectile(int damageIndex, Unit& source, Unit& target, int64_t velocity, Vector2Fixed spawnPosition,
                              bool tracking = true, int64_t offsetRadius = 0);

 private:
  GameSimulationContext& context;
};

class ProjectileAttack : public BaseAttack {
 public:
  void Initialize(Unit& unit) override;

 protected:
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;
};

// Drops a target that has come too close.
class MinRangeProjectileAttack final : public ProjectileAttack {
 public:
  void Initialize(Unit& unit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;

 private:
  int64_t minimumRange = 0;
};

// Fires at the target's position instead of following the target.
class NonTrackingProjectileAttack final : public ProjectileAttack {
 protected:
  void AttackLaunched(Unit& unit) override;
};

}  // namespace battle
