/*
 * Keeps the objects of a frame in a grid of boxes and finds the neighbours that a unit must avoid.
 * InitializePartition has to run first: it sizes the tables and sorts the offsets between boxes by
 * distance. After that, each frame empties the grid and AddObject refills it. Small objects form a
 * linked list per occupied box, while bigger ones go to separate lists that are scanned in full.
 */
#include "lockstep/spatial/spatial_partition.h"

#include <algorithm>
#include <tuple>

namespace lockstep {

void SpatialPartition::InitializePartition(const SpatialPartitionParameters& newParameters,
                                           ILockstepSimulation& lockstepSimulation) {
  parameters = newParameters;
  const int rows = parameters.boxesPerColumn, columns = parameters.boxesPerRow;
  columnStride = 2 * rows - 1;
  // Leaves room so that a box number plus any step offset stays a valid index. With 3 columns and
  // 2 rows, columnStride is 3 and the size 22; the boxes have numbers from 7 to 14 and offsets run
  // from -7 to 7, so sums stay within 0 to 21.
  boxByNumber.assign((3 * columns - 2) * columnStride + rows - 1, None);
  entries.clear();
  usedBoxes.clear();
  bigUnits.clear();
  hugeUnits.clear();

  std::vector<std::tuple<int64_t, int, int>> ways;  // distance, column, row: searches visit the boxes in this order
  for (int dx = 1 - columns; dx < columns; ++dx) {
    for (int dy = 1 - rows; dy < rows; ++dy) {
      const int64_t x = std::max(std::abs(dx) - 1, 0), y = std::max(std::abs(dy) - 1, 0);  // boxes in between
      const int64_t between =
          parameters.boxDimension * Abs(x - y) + parameters.boxDimension * Min(x, y) * squareRootOfTwo / 1000;
      ways.emplace_back(Max(between - 2 * parameters.maximumSmallObjectRadius, 0), dx, dy);
    }
  }
  // Equal distances are settled by column, then row, which makes the search order fully
  // determined. A box and its direct neighbours share distance 0, so the step (-1, -1) comes
  // before (0, 0).
  std::sort(ways.begin(), ways.end());
  steps.clear();
  stepByOffset.assign(ways.size(), 0);
  middleOffset = static_cast<int>(ways.size() / 2);
  for (const auto& [distance, dx, dy] : ways) {
    const int offset = dx * columnStride + dy;
    stepByOffset[middleOffset + offset] = static_cast<int>(steps.size());
    steps.push_back({static_cast<int>(distance), offset});
  }
  lockstepSimulation.AddFrameHandler(this);
}

void SpatialPartition::ClearObjects() {
  bigUnits.clear();
  hugeUnits.clear();
  entries.clear();
  // Resets just the boxes in use instead of the whole table. This has to precede
  // usedBoxes.clear(), which discards their numbers.
  for (const Box& box : usedBoxes) boxByNumber[box.number] = None;
  usedBoxes.clear();
}

void SpatialPartition::AddObject(ISpatialObject* object) {
  // There is no return here, so an object above both limits also enters bigUnits, where the
  // ordinary searches look for it.
  if (object->spRadius() > parameters.minimumHugeObjectRadius) hugeUnits.push_back(object);
  if (object->spRadius() > parameters.maximumSmallObjectRadius) {
    bigUnits.push_back(object);
    return;
  }
  const int number = BoxNumber(NearestBox(object->spPosition()));
  const int entry = static_cast<int>(entries.size());
  entries.push_back({object, None});
  int& index = boxByNumber[number];
  if (index == None) {
    index = static_cast<int>(usedBoxes.size());
    usedBoxes.push_back({number, object->objectFlags(), entry, entry});
    return;
  }
  Box& box = usedBoxes[index];
  // Appending at the tail keeps the order of insertion, which decides between equally good
  // candidates. Links are indices because entries may reallocate as it grows.
  entries[box.last].next = entry;
  box.last = entry;
  box.flags |= object->objectFlags();
}

Vector2Int SpatialPartition::CoordToBox(Vector2Fixed coordinates) const {
  return {static_cast<int>(Div(coordinates.X + parameters.xCoordinateOffset, parameters.boxDimension)),
          static_cast<int>(Div(coordinates.Y + parameters.yCoordinateOffset, parameters.boxDimension))};
}

Vector2Int SpatialPartition::NearestBox(Vector2Fixed coordinates) const {
  const Vector2Int box = CoordToBox(coordinates);
  return {std::clamp(box.X, 0, parameters.boxesPerRow - 1), std::clamp(box.Y, 0, parameters.boxesPerColumn - 1)};
}

bool SpatialPartition::BoxIndexValid(Vector2Int boxIndex) const {
  return 0 <= boxIndex.X && boxIndex.X < parameters.boxesPerRow && 0 <= boxIndex.Y &&
         boxIndex.Y < parameters.boxesPerColumn;
}

bool SpatialPartition::ObjectInRectangle(Vector2Fixed upperRightCorner, Vector2Fixed lowerLeftCorner,
                                         Vector2Fixed upperLeftCorner, Vector2Fixed lowerRightCorner,
                                         const ISpatialObject* object) {
  const Vector2Fixed position = object->spPosition();
  const auto meets = [&](Vector2Fixed from, Vector2Fixed to) {
    return LineOverlapsCircle(position, object->spRadius(), from, to);
  };
  // The centre test catches objects that lie wholly inside and touch no edge.
  return position.WithinRangeInclusive(lowerLeftCorner, upperRightCorner) || meets(upperLeftCorner, upperRightCorner) ||
         meets(upperRightCorner, lowerRightCorner) || meets(lowerRightCorner, lowerLeftCorner) ||
         meets(lowerLeftCorner, upperLeftCorner);
}

// Solves for the two positions along the line, times 1000, at which it crosses the circle. A line of almost no length
// counts as touching every circle, because both positions are then 0.
bool SpatialPartition::LineOverlapsCircle(Vector2Fixed circleCenterPoint, int64_t circleRadius, Vector2Fixed lineStart,
                                          Vector2Fixed lineEnd) {
  const Vector2Fixed line = lineEnd - lineStart, fromCenter = lineStart - circleCenterPoint;
  const int64_t a = line * line, b = 2 * (line * fromCenter);
  const int64_t c = fromCenter * fromCenter - circleRadius * circleRadius / 1000;
  // For a radius of 1000 around the origin and a line from (-2000, 0) to (2000, 0), a is 16000, b
  // is -16000 and c is 3000. The discriminant is 64000 and its root 8000, so entry is 250 and exit
  // 750.
  const int64_t discriminant = b * b / 1000 - a * c * 4 / 1000;
  if (discriminant < 0) return false;
  const int64_t root = ISqrtFixed(discriminant);
  const int64_t entry = Div(Negate(b + root) * 1000, 2 * a), exit = Div((root - b) * 1000, 2 * a);
  // The last case is a line that starts and ends inside the circle, so neither crossing lies on
  // it.
  return (0 <= entry && entry <= 1000) || (0 <= exit && exit <= 1000) || (entry < 0 && exit > 1000);
}

void SpatialPartition::AcquireNeighbors(const ISpatialObject* object, std::vector<AvoidanceNeighbor>& neighborList,
                                        int64_t squareRange, int targetObjectFlags, bool isForcedMovement,
                                        int requiredFlags) const {
  const auto counts = [&](const ISpatialObject* other) {
    return other != object && (other->objectFlags() & requiredFlags) && (other->objectFlags() & targetObjectFlags);
  };
  const auto takeNear = [&](ISpatialObject* other) {
    if (!counts(other)) return;
    const int64_t gap = GetSquareDistanceBetweenObjects(object, other);
    if (gap <= squareRange) neighborList.push_back({gap, other->spAvoidanceAgent()});
  };
  // An upper bound that needs no square root: the range is at most squareRange, or 1 if that is larger.
  const int64_t farthest = object->spRadius() + Max(squareRange, 1000) + 1;
  for (ISpatialObject* other : isForcedMovement ? hugeUnits : bigUnits)
    if (!IsSurelyBeyond(farthest, object->spPosition(), other)) takeNear(other);
  if (isForcedMovement) return;

  // Small objects are sought only in the unit's own box and the eight around it, however large
  // squareRange is. The order here is also the order in which they enter neighborList.
  static constexpr Vector2Int around[] = {{0, 0}, {-1, 0}, {1, 0}, {0, 1}, {-1, 1}, {1, 1}, {0, -1}, {-1, -1}, {1, -1}};
  const Vector2Int middle = CoordToBox(object->spPosition());
  for (const Vector2Int step : around) {
    if (!BoxIndexValid(middle + step)) continue;
    const int box = boxByNumber[BoxNumber(middle + step)];
    if (box == None || !(usedBoxes[box].flags & targetObjectFlags)) continue;
    for (int i = usedBoxes[box].first; i != None; i = entries[i].next) {
      ISpatialObject* other = entries[i].object;
      if (parameters.doDistanceCheckForNeighbors) {
        takeNear(other);
      } else if (counts(other)) {
        // No distance was measured, so squareRange itself is reported and these neighbours all
        // appear equally far away.
        neighborList.push_back({squareRange, other->spAvoidanceAgent()});
      }
    }
  }
}

}  // namespace lockstep
