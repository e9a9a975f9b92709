// How far and how often a unit attacks, and how its projectiles fly.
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
    Vector2Fixed positionOffset;  // seen from the unit's own end of the field
  };
  std::vector<Part> attacks;  // side by side, each with its own; none for a unit with a single attack
};

// Their keys end in their number, from 1; what a rule leaves out is as for a single one.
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
