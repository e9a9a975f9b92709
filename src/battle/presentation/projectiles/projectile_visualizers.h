// Projectiles. They are not created one by one: there is a pool for each kind of shooter of each player, which doubles
// when it runs dry. After landing, a projectile leaves its mark, lingers a moment, and returns to its pool.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <vector>

#include "art/effects/hits.h"
#include "battle/presentation/units/scene_unit.h"
#include "battle/simulation/combat/projectile.h"
#include "engine/draw/line.h"
#include "engine/time/routine.h"

class ProjectileVisualizerFactory;

// How the projectiles of one kind of unit fly and land.
struct ProjectileLook {
  bool isParabolic = false;
  float arcHeight = 0.5f;            // per unit of distance
  bool ignoreTargetOffsetY = false;  // aims at the target's feet
  Vec3 camShakeOnExplode;            // duration, speed, magnitude
  float blast = 1;                   // size of the impact effect
  float scorches = 0;                // radius of the mark that it leaves on the ground for a while
  float spiral = 0;                  // radius of the spiral around its path
  Vec3 spin;                         // degrees per second
};

class ProjectileVisualizer final : public Prop, public battle::IProjectileVisualizer {
 public:
  // ---- Set by the factory
  ProjectileVisualizerFactory* factory = nullptr;
  int playerIndex = 0, sourceUnitId = 0;
  const ProjectileLook* look = nullptr;
  Ref<Place> mainEffect;  // its body and trail
  battle::Projectile* projectile = nullptr;

  void ProjectileLaunched() override;
  void ApplyHitEffect() override;
  void DestroyVisualizer() override;

 private:
  void EachFrame() override;
  void WhenActivated() override;
  void WhenDeactivated() override;
  void FlyTo(Vec3 flown);  // position on the ground, from the simulation
  Vec3 Where(Vec3 flown) const;
  void EndMainEffect();
  void SetVisible(bool visible);
  Routine DoPiercing();
  Routine DisableInSeconds(float seconds);

  Vec3 startPosition, startOffset, targetOffset;
  Vec3 pierceDestination;
  float pierceDuration = 0;
  // Of the mark on the ground. A value set by a shooter also applies to its later projectiles.
  float placedParticleSystemDuration = 2;
  std::vector<Ref<Trail>> trailRenderers;
};

class ProjectileVisualizerFactory final : public Component, public battle::IProjectileVisualizerFactory {
 public:
  static constexpr int PROJECTILE_POOL_MIN_SIZE = 32;

  Ref<Object> lane;

  battle::IProjectileVisualizer* CreateVisualizer(int unitIdentifier, battle::Projectile& projectile) override;
  void CreatePool(int unitIdentifier, int playerIndex);                // does nothing if the pool exists
  void InitializePools(const battle::GameSimulationContext& context);  // for the cards of both decks

  size_t Available(int unitIdentifier, int playerIndex) const;
  size_t Unavailable(int unitIdentifier, int playerIndex) const;

 private:
  friend class ProjectileVisualizer;
  struct Pool {
    std::vector<Ref<ProjectileVisualizer>> available, unavailable;
  };
  void IncrementPool(Pool& pool, int unitIdentifier, int playerIndex, size_t count);
  void TakeBack(ProjectileVisualizer& visualizer);
  Ref<ProjectileVisualizer> Build(int unitIdentifier, int playerIndex);

  std::array<std::map<int, Pool>, 2> pools;
};
