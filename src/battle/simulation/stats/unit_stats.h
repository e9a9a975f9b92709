// All numbers of a unit. The keywords of its rule decide which records it has; what its attacks, damage, facing or
// spawning do not need is null.
#pragma once

#include "battle/simulation/stats/attack_stats.h"
#include "battle/simulation/stats/damage_stats.h"
#include "battle/simulation/stats/death_stats.h"
#include "battle/simulation/stats/life_stats.h"
#include "battle/simulation/stats/movement_stats.h"
#include "battle/simulation/stats/search_stats.h"
#include "battle/simulation/stats/spawn_stats.h"

namespace battle {

// The numbers of a special ability. No effect changes them.
struct TitanStat : StatRecord {
  using StatRecord::StatRecord;
};

// Shared by all units of one id, player and level.
struct UnitStats {
  int unitId = 0;
  int playerIndex = 0;
  int level = 0;  // the index into every list of the rule
  const UnitRule* rule = nullptr;
  SpatialStat* spatialStat = nullptr;
  LifeStat* lifeStat = nullptr;
  TargetSearchStat* targetSearchStat = nullptr;
  MovementStat* movementStat = nullptr;
  AttackStat* attackStat = nullptr;
  DamageStat* damageStat = nullptr;
  ProjectileStat* projectileStat = nullptr;
  FacingStat* facingStat = nullptr;
  KnockbackStat* knockbackStat = nullptr;
  TitanStat* titanStat = nullptr;
  DeathStat* deathStat = nullptr;
  SpawnUnitStat* spawnStat = nullptr;
};

// One unit's own copy. A record is null where its stat record is.
struct UnitStatsModifier {
  int playerIndex = 0;
  UnitStats* unitStats = nullptr;
  SpatialStatModifier* spatialStat = nullptr;
  LifeStatModifier* lifeStat = nullptr;
  TargetSearchStatModifier* targetSearchStat = nullptr;
  MovementStatModifier* movementStat = nullptr;
  AttackStatModifier* attackStat = nullptr;
  DamageStatModifier* damageStat = nullptr;
  ProjectileStatModifier* projectileStat = nullptr;
  FacingStatModifier* facingStat = nullptr;
  SpawnUnitStatModifier* spawnStat = nullptr;
  DeathStatModifier* deathStat = nullptr;
};

}  // namespace battle
