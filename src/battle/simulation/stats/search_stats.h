// The range in which a unit searches for targets, and which ones it prefers.
#pragma once

#include "battle/simulation/stats/stat_record.h"

namespace battle {

// Reads the search ranges from a unit's rule and derives from them the object flags that a search
// accepts. Each derived struct adds a radius or, for healers, a second set of flags for allies.
struct TargetSearchStat : StatRecord {
  using StatRecord::StatRecord;
  int64_t targetSearchRadius = Read("targetSearchRadius");
  // Enemies on the ground are always included, and those in the air only if canAttackFlying is
  // set.
  int targetSearchFlags = ObjectFlags::Enemy(playerIndex) | ObjectFlags::OnGround |
                          (Is("canAttackFlying") ? ObjectFlags::InAir : ObjectFlags::None);
  // Built from targetSearchFlags, so it must stay declared after it: members are initialized in
  // order of declaration.
  FlagCheck targetVerificationPredicate{targetSearchFlags};
};

struct MinRangeSearchStat : TargetSearchStat {
  using TargetSearchStat::TargetSearchStat;
  int64_t minimumSearchRadius = Read("minimumSearchRadius");
};

struct PriorityTargetSearchStat : TargetSearchStat {
  using TargetSearchStat::TargetSearchStat;
  int64_t prioritySearchRadius = Read("prioritySearchRadius");
};

struct PriorityMinimumSearchStat : PriorityTargetSearchStat {
  using PriorityTargetSearchStat::PriorityTargetSearchStat;
  // Read again here because this struct does not derive from MinRangeSearchStat. Unlike there, the
  // key is optional.
  int64_t minimumSearchRadius = Read("minimumSearchRadius", 0);
};

// Healers also search for allies.
struct HealerSearchStat : PriorityTargetSearchStat {
  using PriorityTargetSearchStat::PriorityTargetSearchStat;
  // The mask keeps only the layers and drops the enemy flags, so a healer finds allies on the same
  // layers as its targets: without canAttackFlying, allies in the air are left out.
  int allySearchFlags = ObjectFlags::Team(playerIndex) | (targetSearchFlags & ObjectFlags::LayerMask);
  FlagCheck allyVerificationPredicate{allySearchFlags};
};

}  // namespace battle
