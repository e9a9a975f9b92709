// The numbers of a unit: UnitStats holds the fixed values from its rule, UnitNumbers those that effects can change.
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

// Base class for the values of a special ability.
struct TitanStat : StatRecord {
  using StatRecord::StatRecord;
};

// Shared by all units with the same id, player and level. The keywords of the rule decide which records exist; those
// for attack, damage, facing and spawning are null if the unit does not need them.
struct UnitStats {
  int unitId = 0;
  int playerIndex = 0;
  int level = 0;  // the index into every value list of the rule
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

// All numbers that effects can change. Numbers that do not apply to the unit are 0.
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
  std::vector<Attack> attacks;  // one entry for each simultaneous attack
  Damage damage;
  StackableBoolModifier isSpellImmune{false};
};

}  // namespace battle
