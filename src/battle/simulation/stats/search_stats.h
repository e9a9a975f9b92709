// How far a unit looks for targets, and which it prefers.
#pragma once

#include "battle/simulation/stats/stat_record.h"

namespace battle {

struct TargetSearchStat : StatRecord {
  using StatRecord::StatRecord;
  int64_t targetSearchRadius = Read("targetSearchRadius");
  int targetSearchFlags = ObjectFlags::Enemy(playerIndex) | ObjectFlags::OnGround |
                          (Is("canAttackFlying") ? ObjectFlags::InAir : ObjectFlags::None);
  FlagCheck targetVerificationPredicate{targetSearchFlags};
};

struct TargetSearchStatModifier : StatModifier {
  explicit TargetSearchStatModifier(const TargetSearchStat& stat) : stat(stat) {}
  const TargetSearchStat& stat;
  LongModifier targetSearchRadius{stat.targetSearchRadius};
  FlagCheck targetVerificationPredicate = stat.targetVerificationPredicate;
};

struct MinRangeSearchStat : TargetSearchStat {
  using TargetSearchStat::TargetSearchStat;
  int64_t minimumSearchRadius = Read("minimumSearchRadius");
};

struct MinRangeSearchStatModifier : TargetSearchStatModifier {
  explicit MinRangeSearchStatModifier(const MinRangeSearchStat& stat) : TargetSearchStatModifier(stat), stat(stat) {}
  const MinRangeSearchStat& stat;
  LongModifier minimumSearchRadius{stat.minimumSearchRadius};
};

struct PriorityTargetSearchStat : TargetSearchStat {
  using TargetSearchStat::TargetSearchStat;
  int64_t prioritySearchRadius = Read("prioritySearchRadius");
  int infantryPriority = Read("infantryPriority", 0);
  int buildingPriority = Read("buildingPriority", 0);
  int titanPriority = Read("titanPriority", 0);
};

struct PriorityTargetSearchStatModifier : TargetSearchStatModifier {
  explicit PriorityTargetSearchStatModifier(const PriorityTargetSearchStat& stat)
      : TargetSearchStatModifier(stat), stat(stat) {}
  const PriorityTargetSearchStat& stat;
  LongModifier prioritySearchRadius{stat.prioritySearchRadius};
};

struct PriorityMinimumSearchStat : PriorityTargetSearchStat {
  using PriorityTargetSearchStat::PriorityTargetSearchStat;
  int64_t minimumSearchRadius = Read("minimumSearchRadius", 0);
};

struct PriorityMinimumSearchStatModifier : PriorityTargetSearchStatModifier {
  explicit PriorityMinimumSearchStatModifier(const PriorityMinimumSearchStat& stat)
      : PriorityTargetSearchStatModifier(stat), stat(stat) {}
  const PriorityMinimumSearchStat& stat;
  LongModifier minimumSearchRadius{stat.minimumSearchRadius};
};

// A healer looks for its own side as well.
struct HealerSearchStat : PriorityTargetSearchStat {
  using PriorityTargetSearchStat::PriorityTargetSearchStat;
  int allySearchFlags = ObjectFlags::Team(playerIndex) | (targetSearchFlags & ObjectFlags::LayerMask);
  FlagCheck allyVerificationPredicate{allySearchFlags};
};

struct HealerSearchStatModifier : PriorityTargetSearchStatModifier {
  explicit HealerSearchStatModifier(const HealerSearchStat& stat)
      : PriorityTargetSearchStatModifier(stat), stat(stat) {}
  const HealerSearchStat& stat;
  FlagCheck allyVerificationPredicate = stat.allyVerificationPredicate;
};

}  // namespace battle
