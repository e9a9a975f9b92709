/*
 * Picks the unit to attack and defines areas that attacks cover. The Find methods query the
 * battle's spatial partition for foes and differ in their filter, their minimum distance and what
 * they prefer. Preferences come from the unit's search stat record, so its type has to suit the
 * class that reads it. The cone and the rectangle need SetParameters before ObjectInShape, which
 * uses RightOf to measure how far an object lies beyond each edge.
 */
#include "battle/simulation/combat/target_search.h"

#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/unit.h"
#include "lockstep/math/trig.h"
#include "lockstep/spatial/spatial_partition.h"

namespace battle {
namespace {

constexpr auto IsUnit = [](ISpatialObject* object) { return AsUnit(object) != nullptr; };

constexpr auto IsTroopOrTitan = [](ISpatialObject* object) {
  const Unit* unit = AsUnit(object);
  // A unit can be both a building and a titan; the second test keeps such a unit in while plain
  // buildings drop out.
  return unit && (!IsBuilding(*unit) || IsTitan(*unit));
};

template <class Priority>
Unit* FindWithPriority(const Unit& unit, const Priority& isPriorityUnit,
                       int64_t minimumDistance = SpatialPartition::NoMinimum) {
  // The lambda dereferences the result of AsUnit without a check, so it relies on IsUnit to keep
  // other objects out.
  return AsUnit(unit.context->spatialPartition->GetNearestObjectInRadiusPriority(
      unit.Position, unit.numbers.targetSearchRadius, unit.Foes(), IsUnit,
      TargetSearchStatOf<PriorityTargetSearchStat>(unit).prioritySearchRadius,
      [&](ISpatialObject* object) { return isPriorityUnit(*AsUnit(object)); }, minimumDistance));
}

// The distance of a point to the right of the line between two others; `length` is the length of that line.
int64_t RightOf(Vector2Fixed from, Vector2Fixed to, Vector2Fixed point, int64_t length) {
  const Vector2Fixed way = to - from, side = point - from;
  // The cross product divided by the line's length gives the distance, negative on the left. From
  // (0, 0) to (0, 1000), the point (300, 500) gives 300 and (-300, 500) gives -300. A length that
  // does not match the two points would scale the result.
  return Div((way.Y * side.X / 1000 - way.X * side.Y / 1000) * 1000, length);
}

}  // namespace

Unit* FindNearestEnemy::Find(Unit& unit, int) {
  return AsUnit(unit.context->spatialPartition->GetNearestObjectInRadius(unit.Position, unit.numbers.targetSearchRadius,
                                                                         unit.Foes()));
}

Unit* FindNearestEnemyMin::Find(Unit& unit, int) {
  return AsUnit(unit.context->spatialPartition->GetNearestObjectInRadius(
      unit.Position, unit.numbers.targetSearchRadius, unit.Foes(), TargetSearchStatOf<Stat>(unit).minimumSearchRadius));
}

Unit* FindNearestEnemyPrioritizeBuilding::Find(Unit& unit, int) { return FindWithPriority(unit, IsBuilding); }

Unit* FindNearestEnemyPrioritizeBuildingMin::Find(Unit& unit, int) {
  return FindWithPriority(unit, IsBuilding, TargetSearchStatOf<Stat>(unit).minimumSearchRadius);
}

// Checks which units a flyer avoids instead of its layer, because spells can also lift ground units.
Unit* FindNearestEnemyPrioritizeFlying::Find(Unit& unit, int) {
  return FindWithPriority(unit,
                          [](const Unit& other) { return (other.avoidanceSearchFlags & ObjectFlags::InAir) != 0; });
}

Unit* FindNearestEnemyPrioritizeTitan::Find(Unit& unit, int) { return FindWithPriority(unit, IsTitan); }

Unit* FindNearestEnemyPrioritizeHealth::Find(Unit& unit, int) {
  // Ranks by maximum health, so damage already taken does not change a unit's rank.
  return AsUnit(unit.context->spatialPartition->GetPriorityValueObjectInRadius(
      unit.Position, unit.numbers.targetSearchRadius, unit.Foes(), IsUnit,
      TargetSearchStatOf<Stat>(unit).prioritySearchRadius,
      [](ISpatialObject* object) -> int64_t { return AsUnit(object)->numbers.maxHealth; }));
}

Unit* FindFarthestEnemyPrioritizeTroops::Find(Unit& unit, int) {
  const SpatialPartition& grid = *unit.context->spatialPartition;
  const int64_t radius = TargetSearchStatOf<Stat>(unit).prioritySearchRadius;
  // Search radius and priority radius are equal here, and so are both filters, so the farthest
  // match inside that circle wins. Only if there is none does the nearest one within
  // targetSearchRadius count.
  if (Unit* farthest = AsUnit(grid.GetFarthestObjectInRadiusPriority(unit.Position, radius, unit.Foes(), IsTroopOrTitan,
                                                                     radius, IsTroopOrTitan)))
    return farthest;
  return AsUnit(
      grid.GetNearestObjectInRadius(unit.Position, unit.numbers.targetSearchRadius, unit.Foes(), IsTroopOrTitan));
}

void MultipleRangedAttacksFindNearestEnemy::Initialize(Unit& unit) {
  multiAttackOneTarget =
      Need<MultipleAttackStat>(unit, unit.unitStats().attackStat, UnitComponent::Attack).multiAttackOneTarget;
  // The unit's attack also judges which targets are allowed, so unitAttack must be set before this
  // runs, and this must run before Find.
  verification = &Need<ITargetVerification>(unit, unit.unitAttack, UnitComponent::Attack);
}

Unit* MultipleRangedAttacksFindNearestEnemy::Find(Unit& unit, int targetIndex) {
  // Each attack searches around its own offset point. The offset is added as it is and does not
  // turn with the unit.
  const Vector2Fixed center = unit.Position + unit.unitStats().attackStat->attacks.at(targetIndex).positionOffset;
  const auto mayBeChosen = [&](ISpatialObject* object) {
    // With multiAttackOneTarget set, the verification is skipped, so it cannot stop several
    // attacks from choosing the same unit.
    return multiAttackOneTarget || verification->VerifyTargetObject(object);
  };
  return AsUnit(unit.context->spatialPartition->GetNearestObjectInRadius(center, unit.numbers.targetSearchRadius,
                                                                         unit.Foes(), mayBeChosen));
}

void ConeSearch::SetParameters(Vector2Fixed center, int64_t radius, int centerHeading, int leftHeadingOffset,
                               int rightHeadingOffset) {
  centerPoint = center;
  shapeRadius = radius;
  // Both edge points lie one radius from the centre, which is why ObjectInShape can pass
  // shapeRadius as the length of the line.
  leftLinePoint = center + Vector2Fixed::Ahead(centerHeading + leftHeadingOffset) * radius;
  rightLinePoint = center + Vector2Fixed::Ahead(centerHeading + rightHeadingOffset) * radius;
}

bool ConeSearch::ObjectInShape(ISpatialObject* spatialObject) {
  const Vector2Fixed position = spatialObject->spPosition();
  const int64_t radius = spatialObject->spRadius();
  // An object counts if it reaches past the left edge from the right and past the right edge from
  // the left: with a radius of 500, a centre 300 outside an edge still passes. Combining the two
  // edges this way works for openings of up to 180 degrees.
  return SpatialPartition::ObjectInRadius(centerPoint, shapeRadius, spatialObject) &&
         RightOf(centerPoint, leftLinePoint, position, shapeRadius) >= -radius &&
         RightOf(centerPoint, rightLinePoint, position, shapeRadius) <= radius;
}

void RectangleSearch::SetParameters(Vector2Fixed center, int64_t newLength, int64_t newWidth, int64_t heading) {
  centerPoint = center;
  length = newLength;
  width = newWidth;
  // Larger than half the diagonal, so a circle of this radius encloses the rectangle: 4000 by 2000
  // gives 6000, while the corners are about 2236 from the centre.
  shapeRadius = length + width;
  const Vector2Fixed way = Vector2Fixed::Ahead(heading), ahead = way * (length / 2);
  const Vector2Fixed left = Vector2Fixed(-way.Y, way.X) * (width / 2);
  // The corners run front left, back left, back right, front right. ObjectInShape depends on this
  // order, because it puts the inside to the left of each side.
  cornerOne = center + ahead + left;
  cornerTwo = center - ahead + left;
  cornerThree = center - ahead - left;
  cornerFour = center + ahead - left;
}

bool RectangleSearch::ObjectInShape(ISpatialObject* spatialObject) {
  const Vector2Fixed position = spatialObject->spPosition();
  const int64_t radius = spatialObject->spRadius();
  // Inside the rectangle each distance is zero or negative. Comparing with the radius instead of 0
  // also accepts objects that only overlap a side.
  return RightOf(cornerOne, cornerTwo, position, length) <= radius &&
         RightOf(cornerTwo, cornerThree, position, width) <= radius &&
         RightOf(cornerThree, cornerFour, position, length) <= radius &&
         RightOf(cornerFour, cornerOne, position, width) <= radius;
}

}  // namespace battle
