// How units choose their targets, and the shapes for area searches.
#pragma once

#include "battle/simulation/combat/unit_attack.h"
#include "battle/simulation/names.h"
#include "battle/simulation/stats/search_stats.h"
#include "lockstep/spatial/overlap_shapes.h"

namespace battle {

// Called by the target search limiter for the unit's attack.
class IFindTarget {
 public:
  virtual ~IFindTarget() = default;
  virtual void Initialize(Unit& /*unit*/) {}
  virtual Unit* Find(Unit& unit, int targetIndex) = 0;  // null if there is no target
};

class FindNearestEnemy final : public IFindTarget {
 public:
  using Stat = TargetSearchStat;  // the record it reads
  Unit* Find(Unit& unit, int targetIndex) override;
};

class FindNearestEnemyMin final : public IFindTarget {
 public:
  using Stat = MinRangeSearchStat;
  Unit* Find(Unit& unit, int targetIndex) override;
};

class FindNearestEnemyPrioritizeBuilding final : public IFindTarget {
 public:
  using Stat = PriorityTargetSearchStat;
  Unit* Find(Unit& unit, int targetIndex) override;
};

class FindNearestEnemyPrioritizeBuildingMin final : public IFindTarget {
 public:
  using Stat = PriorityMinimumSearchStat;
  Unit* Find(Unit& unit, int targetIndex) override;
};

class FindNearestEnemyPrioritizeFlying final : public IFindTarget {
 public:
  using Stat = PriorityTargetSearchStat;
  Unit* Find(Unit& unit, int targetIndex) override;
};

class FindNearestEnemyPrioritizeTitan final : public IFindTarget {
 public:
  using Stat = PriorityTargetSearchStat;
  Unit* Find(Unit& unit, int targetIndex) override;
};

// Finds the enemy with the highest maximum health within the priority radius, otherwise the nearest enemy.
class FindNearestEnemyPrioritizeHealth final : public IFindTarget {
 public:
  using Stat = PriorityTargetSearchStat;
  Unit* Find(Unit& unit, int targetIndex) override;
};

// Finds the farthest troop or titan within the priority radius, otherwise the nearest one. Never chooses other
// buildings.
class FindFarthestEnemyPrioritizeTroops final : public IFindTarget {
 public:
  using Stat = PriorityTargetSearchStat;
  Unit* Find(Unit& unit, int targetIndex) override;
};

// Searches for each attack of the unit, from that attack's own position. If the unit's rule says so, the attacks choose
// different targets.
class MultipleRangedAttacksFindNearestEnemy final : public IFindTarget {
 public:
  using Stat = TargetSearchStat;
  void Initialize(Unit& unit) override;
  Unit* Find(Unit& unit, int targetIndex) override;

 private:
  bool multiAttackOneTarget = true;
  const ITargetVerification* verification = nullptr;
};

// Headings and heading offsets are in thousandths of a degree.
class ConeSearch final : public IOverlapShape {
 public:
  void SetParameters(Vector2Fixed center, int64_t radius, int centerHeading, int leftHeadingOffset,
                     int rightHeadingOffset);
  bool ObjectInShape(ISpatialObject* spatialObject) override;

 private:
  Vector2Fixed leftLinePoint, rightLinePoint;
};

class RectangleSearch final : public IOverlapShape {
 public:
  // `length` is measured along the heading.
  void SetParameters(Vector2Fixed center, int64_t length, int64_t width, int64_t heading);
  bool ObjectInShape(ISpatialObject* spatialObject) override;

 private:
  int64_t length = 0, width = 0;
  Vector2Fixed cornerOne, cornerTwo, cornerThree, cornerFour;
};

}  // namespace battle
