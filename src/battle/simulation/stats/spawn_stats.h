// The units that a unit spawns.
#pragma once

#include "battle/simulation/stats/stat_record.h"

namespace battle {

// Loads a rule's spawning values at one level. The StatRecord base is built first with the table
// and level, then the fields read their keys in declaration order, so a missing key without a
// default makes construction fail. The two derived records inherit the constructor and read their
// own keys last.
struct SpawnUnitStat : StatRecord {
  SpawnUnitStat(const UnitRule& rule, const UnitStats& stats);
  int64_t spawnInMilliseconds = Read("spawnInMilliseconds");
  int64_t noAvoidanceForMilliseconds = Read("noAvoidanceForMilliseconds");
  // A count outside 0 to 1000 raises an error.
  int unitsPerSpawn = ReadWithin("unitsPerSpawn", 0, MostAtOnce);
  int spawnedUnitLevel = Read("spawnedUnitLevel") - 1;  // in rules, levels start at 1
  int spawnPositionOffset = Read("spawnPositionOffset");
  int spawnMilliManaPerUnit = Read("spawnMilliManaPerUnit", 0);
  int spawnKnockbackDuration = Read("spawnKnockbackDuration", 0);
  int spawnKnockbackVelocity = Read("spawnKnockbackVelocity", 0);
  // Not read by key: the constructor copies it from the rule.
  int spawnUnitId;
  UnitStats* spawnedUnitStats = nullptr;  // set by the unit factory
};

struct AccelSpawnUnitStat : SpawnUnitStat {
  using SpawnUnitStat::SpawnUnitStat;
  int64_t spawnEffectDuration = Read("spawnEffectDuration");
  int64_t decreaseDurationPerSpawn = Read("decreaseDurationPerSpawn");
  int64_t minSpawnDuration = Read("minSpawnDuration");
};

struct RandomSpawnUnitStat : SpawnUnitStat {
  using SpawnUnitStat::SpawnUnitStat;
  int64_t maxDurationOffsetPerSpawn = Read("maxDurationOffsetPerSpawn");
  int64_t minHealthPercentToSpawn = Read("minHealthPercentToSpawn");
};

}  // namespace battle
