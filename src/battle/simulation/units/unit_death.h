// What happens when a unit runs out of health.
#pragma once

#include "battle/simulation/names.h"
#include "battle/simulation/stats/death_stats.h"
#include "lockstep/spatial/overlap_shapes.h"

namespace battle {

class IUnitDeath {
 public:
  virtual ~IUnitDeath() = default;
  virtual void HandleDeath(Unit& unit) = 0;
};

// Removes the unit from play. The loss of a tower or castle scores; a tower leaves its ruin on the field.
class DeathHandler : public IUnitDeath {
 public:
  using Stat = DeathStat;  // the record it reads
  void HandleDeath(Unit& unit) override;
};

// Also deals the unit's own damage one last time.
class DamageDeathHandler final : public DeathHandler {
 public:
  void HandleDeath(Unit& unit) override;
};

class ExplosionDeathHandler final : public DeathHandler {
 public:
  using Stat = ExplosionDeathStat;
  void HandleDeath(Unit& unit) override;

 private:
  OverlapCircle overlapCircle;
};

// Turns its victims to stone instead of throwing them back, whatever they are immune to.
class StoneExplosionDeathHandler final : public DeathHandler {
 public:
  using Stat = StoneExplosionDeathStat;
  void HandleDeath(Unit& unit) override;

 private:
  OverlapCircle overlapCircle;
};

class FearDeathHandler final : public DeathHandler {
 public:
  using Stat = FearDeathStat;
  void HandleDeath(Unit& unit) override;

 private:
  OverlapCircle overlapCircle;
};

// Spawns the units of its spawn record, and throws them apart.
class UnitSpawnDeathHandler final : public DeathHandler {
 public:
  void HandleDeath(Unit& unit) override;

 private:
  void SpawnUnit(Unit& unit, const SpawnUnitStat& spawnStat);
};

// Spawns another unit in its place.
class ZombieSpawnDeathHandler final : public DeathHandler {
 public:
  void HandleDeath(Unit& unit) override;
};

}  // namespace battle
