// Which target a unit attacks, and the shapes that are searched for units.
#pragma once

#include "battle/simulation/combat/unit_attack.h"
#include "battle/simulation/names.h"
#include "battle/simulation/stats/search_stats.h"
#include "lockstep/spatial/overlap_shapes.h"

namespace battle {

// Called by the target search limiter on behalf of the unit's attack.
class IFindTarget {
 public:
  virtual ~IFindTarget() = default;
  virtual void Initialize(Unit& /*unit*/) {}
  virtual Unit* Find(Unit& unit, int targetIndex) = 0;  // null: none
};

class FindNearestEnemy final : public IFindTarget {
 public:
  using Stat = TargetSearchStat;  // what it reads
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

// The enemy with the highest maximum health within the priority radius; otherwise the nearest.
class FindNearestEnemyPrioritizeHealth final : public IFindTarget {
 public:
  using Stat = PriorityTargetSearchStat;
  Unit* Find(Unit& unit, int targetIndex) override;
};

// The nearest troop if none is within the priority radius; never a plain building.
class FindFarthestEnemyPrioritizeTroops final : public IFindTarget {
 public:
  using Stat = PriorityTargetSearchStat;
  Unit* Find(Unit& unit, int targetIndex) override;
};

// For each attack of a unit from its own place. They spread over different targets if the unit's rule says so.
class MultipleRangedAttacksFindNearestEnemy final : public IFindTarget {
 public:
  using Stat = TargetSearchStat;
  void Initialize(Unit& unit) override;
  Unit* Find(Unit& unit, int targetIndex) override;

 private:
  bool multiAttackOneTarget = true;
  const ITargetVerification* verification = nullptr;
};

// Headings and offsets are in thousandths of a degree.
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
  void SetParameters(Vector2Fixed center, int64_t length, int64_t width, int64_t heading);  // long along the heading
  bool ObjectInShape(ISpatialObject* spatialObject) override;

 private:
  int64_t length = 0, width = 0;
  Vector2Fixed cornerOne, cornerTwo, cornerThree, cornerFour;
};

}  // namespace battle
