// A unit's attack range and timing, and the speed and spread of its projectiles.
#pragma once

#include <vector>

#include "battle/simulation/stats/stat_record.h"

namespace battle {

struct AttackStat : StatRecord {
  using StatRecord::StatRecord;
  int attackRange = Read("attackRange");
  int attackDuration = Read("attackDuration");
  int durationUntilDamage = Read("durationUntilDamage");
  int firstAttackDelayDuration = Read("firstAttackDelayDuration", 0);
  bool attackWithoutStopping = Is("attackWithoutStopping", false);

  struct Part {
    int attackRange, attackDuration, durationUntilDamage;
    Vector2Fixed positionOffset;  // relative to the unit, as seen from its own end of the field
  };
  std::vector<Part> attacks;  // simultaneous attacks; empty for a unit with a single attack
};

// The keys of attack n end in its number, counted from 1. Missing values default to those of a single attack.
struct MultipleAttackStat : AttackStat {
  MultipleAttackStat(const UnitRule& rule, const UnitStats& stats);
  bool multiAttackOneTarget = Is("multiAttackOneTarget", true);
};

struct ContinuousAttackStat : AttackStat {
  using AttackStat::AttackStat;
  int64_t attackBreakRange = Read("attackBreakRange");
};

struct ProjectileStat : StatRecord {
  using StatRecord::StatRecord;
  int64_t projectileVelocity = Read("projectileVelocity");
  int64_t projectileSplashRadius = Read("projectileSplashRadius", 0);
  int64_t projectileOffsetRadius = Read("projectileOffsetRadius", 0);
  int maxProjectilesPerFrame = Has("maxProjectilesPerFrame") ? ReadWithin("maxProjectilesPerFrame", 0, MostAtOnce) : 5;
};

}  // namespace battle
