// What happens when a unit's health is gone.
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

// Takes the unit out of play. A lost tower or castle scores; the ruin of a tower stays.
class DeathHandler : public IUnitDeath {
 public:
  using Stat = DeathStat;  // what it reads
  void HandleDeath(Unit& unit) override;
};

// With a last blast of the unit's own damage.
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

// Releases the units of its spawn record, thrown apart.
class UnitSpawnDeathHandler final : public DeathHandler {
 public:
  void HandleDeath(Unit& unit) override;

 private:
  void SpawnUnit(Unit& unit, const SpawnUnitStat& spawnStat);
};

// Rises again as another unit.
class ZombieSpawnDeathHandler final : public DeathHandler {
 public:
  void HandleDeath(Unit& unit) override;
};

}  // namespace battle
