// How far and how often a unit attacks, and how its projectiles fly.
#pragma once

#include "battle/simulation/stats/stat_record.h"

namespace battle {

struct AttackStat : StatRecord {
  using StatRecord::StatRecord;
  int attackRange = Read("attackRange");
  bool attackWithoutStopping = Is("attackWithoutStopping", false);
};

struct AttackStatModifier : StatModifier {
  explicit AttackStatModifier(const AttackStat& stat) : stat(stat) {}
  const AttackStat& stat;
  IntModifier attackRange{stat.attackRange};
};

struct SingleAttackStat : AttackStat {
  using AttackStat::AttackStat;
  int attackDuration = Read("attackDuration");
  int durationUntilDamage = Read("durationUntilDamage");
  int firstAttackDelayDuration = Read("firstAttackDelayDuration", 0);
};

struct SingleAttackStatModifier : AttackStatModifier {
  explicit SingleAttackStatModifier(const SingleAttackStat& stat) : AttackStatModifier(stat), stat(stat) {}
  const SingleAttackStat& stat;
  DurationModifier attackDuration{stat.attackDuration};
  DurationModifier durationUntilDamage{stat.durationUntilDamage};
  DurationModifier firstAttackDelayDuration{stat.firstAttackDelayDuration};
};

struct ContinuousAttackStat : SingleAttackStat {
  using SingleAttackStat::SingleAttackStat;
  int64_t attackBreakRange = Read("attackBreakRange");
};

struct ContinuousAttackStatModifier : SingleAttackStatModifier {
  explicit ContinuousAttackStatModifier(const ContinuousAttackStat& stat)
      : SingleAttackStatModifier(stat), stat(stat) {}
  const ContinuousAttackStat& stat;
  LongModifier attackBreakRange{stat.attackBreakRange};
};

// Several attacks side by side. Their keys end in their number, from 1; what a rule leaves out is as for a single one.
struct MultipleAttackStat : SingleAttackStat {
  MultipleAttackStat(const UnitRule& rule, const UnitStats& stats);
  bool multiAttackOneTarget = Is("multiAttackOneTarget", true);
  int numberOfAttacks = ReadWithin("numberOfAttacks", 0, MostAtOnce);
  std::vector<Vector2Fixed> attackPositionOffsets;  // seen from the unit's own end of the field
  std::vector<int> attackRanges;
  std::vector<int> attackDurations;
  std::vector<int> durationsUntilDamage;
};

struct MultipleAttackStatModifier : SingleAttackStatModifier {
  explicit MultipleAttackStatModifier(const MultipleAttackStat& stat) : SingleAttackStatModifier(stat), stat(stat) {}
  const MultipleAttackStat& stat;
  BoolModifier multiAttackOneTarget{stat.multiAttackOneTarget};
  int numberOfAttacks = stat.numberOfAttacks;
  std::vector<Vector2FixedModifier> attackPositionOffsets{stat.attackPositionOffsets.begin(),
                                                          stat.attackPositionOffsets.end()};
  std::vector<IntModifier> attackRanges{stat.attackRanges.begin(), stat.attackRanges.end()};
  std::vector<DurationModifier> attackDurations{stat.attackDurations.begin(), stat.attackDurations.end()};
  std::vector<DurationModifier> durationsUntilDamage{stat.durationsUntilDamage.begin(),
                                                     stat.durationsUntilDamage.end()};
};

struct ProjectileStat : StatRecord {
  using StatRecord::StatRecord;
  int64_t projectileVelocity = Read("projectileVelocity");
  int64_t projectileSplashRadius = Read("projectileSplashRadius", 0);
  int64_t projectileOffsetRadius = Read("projectileOffsetRadius", 0);
  int maxProjectilesPerFrame = Has("maxProjectilesPerFrame") ? ReadWithin("maxProjectilesPerFrame", 0, MostAtOnce) : 5;
};

struct ProjectileStatModifier : StatModifier {
  explicit ProjectileStatModifier(const ProjectileStat& stat) : stat(stat) {}
  const ProjectileStat& stat;
  LongModifier projectileVelocity{stat.projectileVelocity};
  LongModifier projectileSplashRadius{stat.projectileSplashRadius};
  LongModifier projectileOffsetRadius{stat.projectileOffsetRadius};
  IntModifier maxProjectilesPerFrame{stat.maxProjectilesPerFrame};
};

}  // namespace battle
