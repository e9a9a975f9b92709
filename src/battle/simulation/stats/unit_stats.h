// The numbers of a unit: those of its rule are in its UnitStats, and those that effects can change in its own
// UnitNumbers.
#pragma once

#include <vector>

#include "battle/simulation/stats/attack_stats.h"
#include "battle/simulation/stats/damage_stats.h"
#include "battle/simulation/stats/death_stats.h"
#include "battle/simulation/stats/life_stats.h"
#include "battle/simulation/stats/movement_stats.h"
#include "battle/simulation/stats/search_stats.h"
#include "battle/simulation/stats/spawn_stats.h"
#include "battle/simulation/stats/stat_modifiers.h"

namespace battle {

// The numbers of a special ability.
struct TitanStat : StatRecord {
  using StatRecord::StatRecord;
};

// Shared by all units of one id, player and level. The keywords of the rule decide which records there are; what its
// attacks, damage, facing or spawning do not need is null.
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

// All that effects ever change. What a unit lacks is 0, and stays so.
struct UnitNumbers {
  explicit UnitNumbers(const UnitStats& stats);

  struct Attack {
    IntModifier range;
    DurationModifier duration, untilDamage;
    void Hasten(int64_t multiplier) {
      duration.DecreaseDurationWithMultiplier(multiplier);
      untilDamage.DecreaseDurationWithMultiplier(multiplier);
    }
  };
  struct Damage {
    LongModifier plain, vsBuilding, vsTitan, splashRadius;
  };

  LongModifier maxHealth;
  LongModifier targetSearchRadius;
  IntModifier movementSpeed;
  IntModifier avoidancePriority;
  IntModifier turnSpeed;
  Attack attack;
  std::vector<Attack> attacks;  // of those that stand side by side, each
  Damage damage;
  StackableBoolModifier isSpellImmune{false};
};

}  // namespace battle
