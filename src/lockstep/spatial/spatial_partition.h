// The spatial grid, for finding objects near a point. It is cleared at the start of each frame, and every object adds
// itself again in the pre-update pass. Distances are octile, minus the radius of the object found.
//
// All searches visit candidates in the same order: first the big objects, then the boxes around the point, nearest
// first; within each group, the objects in the order they were added. Of equally good candidates the first one wins.
// The flags predicate is also applied to the combined flags of a box, so if it rejects those, all objects of the box
// are skipped.
#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <limits>
#include <optional>
#include <vector>

#include "lockstep/simulation/lockstep_simulation.h"
#include "lockstep/spatial/overlap_shapes.h"
#include "lockstep/spatial/spatial_object.h"

namespace lockstep {

struct SpatialPartitionParameters {
  int64_t boxDimension = 0;
  int boxesPerRow = 0, boxesPerColumn = 0;
  int64_t xCoordinateOffset = 0, yCoordinateOffset = 0;
  int64_t maximumSmallObjectRadius = 0;  // larger objects are "big": they are kept in a separate list
  int64_t minimumHugeObjectRadius = 0;   // larger objects are also "huge"
  bool doDistanceCheckForNeighbors = false;
};

template <class Test>
concept ObjectPredicate = std::predicate<Test, ISpatialObject*>;

template <class Flags>
class OverlappedObjects;

class SpatialPartition final : public ILockstepFrameHandler {
 public:
  static constexpr int64_t squareRootOfTwo = 1414, fudgeFactor = 920;
  static constexpr int64_t Anywhere = std::numeric_limits<int64_t>::max();   // a search radius without limit
  static constexpr int64_t NoMinimum = std::numeric_limits<int64_t>::min();  // a minimum distance that excludes nothing
  static constexpr auto allObjectsAreValid = [](ISpatialObject*) { return true; };

  // Call this once per battle, before anything that uses the grid is registered with the frame loop.
  void InitializePartition(const SpatialPartitionParameters& parameters, ILockstepSimulation& lockstepSimulation);
  void AddObject(ISpatialObject* object);  // for the current frame only
  void FrameBegin() override { ClearObjects(); }
  void FrameEnd() override {}
  void ClearObjects();

  Vector2Int CoordToBox(Vector2Fixed coordinates) const;
  bool BoxIndexValid(Vector2Int boxIndex) const;

  static constexpr int64_t GetOctileDistance(Vector2Fixed way) {
    const int64_t a = Abs(way.X), b = Abs(way.Y);
    return (Abs(a - b) + Min(a, b) * squareRootOfTwo / 1000) * fudgeFactor / 1000;
  }
  static int64_t GetDistanceBetweenObjects(const ISpatialObject* object, const ISpatialObject* other) {
    return GetOctileDistance(object->spPosition() - other->spPosition()) - object->spRadius() - other->spRadius();
  }
  static int64_t GetSquareDistanceBetweenObjects(const ISpatialObject* object, const ISpatialObject* other) {
    const int64_t gap = GetDistanceBetweenObjects(object, other);
    return gap < 0 ? 0 : gap * gap / 1000;
  }
  static bool ObjectInRadius(Vector2Fixed centerPoint, int64_t radius, const ISpatialObject* object) {
    return !IsSurelyBeyond(radius, centerPoint, object) && radius >= DistanceTo(centerPoint, object);
  }
  template <std::predicate<int> Flags>
  static bool ValidObjectInRadius(Vector2Fixed centerPoint, int64_t radius, const ISpatialObject* object,
                                  const Flags& matchesObjectFlags) {
    return matchesObjectFlags(object->objectFlags()) && ObjectInRadius(centerPoint, radius, object);
  }
  static bool ObjectInRectangle(Vector2Fixed upperRightCorner, Vector2Fixed lowerLeftCorner,
                                Vector2Fixed upperLeftCorner, Vector2Fixed lowerRightCorner,
                                const ISpatialObject* object);
  static bool LineOverlapsCircle(Vector2Fixed circleCenterPoint, int64_t circleRadius, Vector2Fixed lineStart,
                                 Vector2Fixed lineEnd);

  // The nearest object closer than the radius and farther than the minimum distance.
  template <std::predicate<int> Flags, ObjectPredicate Valid>
  ISpatialObject* GetNearestObjectInRadius(Vector2Fixed point, int64_t radius, const Flags& matchesObjectFlags,
                                           const Valid& objectIsValid, int64_t minimumDistance = NoMinimum) const {
    Best best{.distance = radius};
    const auto reach = [&] { return best.distance; };
    Walk(point, matchesObjectFlags, objectIsValid, reach, [&](ISpatialObject* candidate, bool) {
      if (IsSurelyBeyond(best.distance, point, candidate)) return;
      const int64_t distance = DistanceTo(point, candidate);
      if (minimumDistance < distance && distance < best.distance) best = {candidate, distance};
    });
    return best.object;
  }
  template <std::predicate<int> Flags>
  ISpatialObject* GetNearestObjectInRadius(Vector2Fixed point, int64_t radius, const Flags& matchesObjectFlags,
                                           int64_t minimumDistance = NoMinimum) const {
    return GetNearestObjectInRadius(point, radius, matchesObjectFlags, allObjectsAreValid, minimumDistance);
  }
  template <std::predicate<int> Flags, ObjectPredicate Valid = decltype(allObjectsAreValid)>
  ISpatialObject* GetNearestObject(Vector2Fixed point, const Flags& matchesObjectFlags,
                                   const Valid& objectIsValid = {}) const {
    return GetNearestObjectInRadius(point, Anywhere, matchesObjectFlags, objectIsValid);
  }

  // The nearest priority object within the priority radius; if there is none, the nearest object of any kind. However,
  // a priority object beyond that radius still replaces nearer ordinary ones if it is not a big object.
  template <std::predicate<int> Flags, ObjectPredicate Valid, ObjectPredicate Priority>
  ISpatialObject* GetNearestObjectInRadiusPriority(Vector2Fixed point, int64_t radius, const Flags& matchesObjectFlags,
                                                   const Valid& objectIsValid, int64_t prioritySearchRadius,
                                                   const Priority& isPriorityObject,
                                                   int64_t minimumDistance = NoMinimum) const {
    Best best{.distance = radius};
    bool priorityFound = false;
    const auto reach = [&] { return priorityFound ? best.distance : prioritySearchRadius; };
    Walk(point, matchesObjectFlags, objectIsValid, reach, [&](ISpatialObject* candidate, bool isBig) {
      const int64_t distance = DistanceTo(point, candidate);
      if (distance <= minimumDistance) return;
      const bool nearer = distance < best.distance;
      if (priorityFound) {
        if (nearer && isPriorityObject(candidate)) best = {candidate, distance};
      } else if ((!isBig || distance <= prioritySearchRadius) && isPriorityObject(candidate)) {
        best = {candidate, distance};
        priorityFound = distance <= prioritySearchRadius;
      } else if (nearer) {
        best = {candidate, distance};
      }
    });
    return best.object;
  }

  // The object with the highest value within the priority radius, and the nearer one if values are equal. If none has a
  // value above 0, the nearest object within `radius`.
  template <std::predicate<int> Flags, ObjectPredicate Valid, std::invocable<ISpatialObject*> Value>
  ISpatialObject* GetPriorityValueObjectInRadius(Vector2Fixed point, int64_t radius, const Flags& matchesObjectFlags,
                                                 const Valid& objectIsValid, int64_t prioritySearchRadius,
                                                 const Value& priorityValue,
                                                 int64_t minimumDistance = NoMinimum) const {
    Best best{.distance = radius};
    int64_t bestValue = 0;
    const auto reach = [&] { return best.object ? prioritySearchRadius : Anywhere; };
    Walk(point, matchesObjectFlags, objectIsValid, reach, [&](ISpatialObject* candidate, bool) {
      const int64_t distance = DistanceTo(point, candidate);
      if (distance <= minimumDistance) return;
      const bool nearer = distance < best.distance;
      const int64_t value = distance > prioritySearchRadius ? 0 : priorityValue(candidate);
      if (distance > prioritySearchRadius ? !nearer : value < bestValue || (value == bestValue && !nearer)) return;
      best = {candidate, distance};
      bestValue = value;
    });
    return best.object;
  }

  // The farthest priority object. If there is none within the priority radius, the farthest object of any kind.
  template <std::predicate<int> Flags, ObjectPredicate Valid, ObjectPredicate Priority>
  ISpatialObject* GetFarthestObjectInRadiusPriority(Vector2Fixed point, int64_t radius, const Flags& matchesObjectFlags,
                                                    const Valid& objectIsValid, int64_t prioritySearchRadius,
                                                    const Priority& isPriorityObject) const {
    Best best{.distance = 0};
    bool priorityFound = false;
    const auto reach = [&] { return radius; };
    Walk(point, matchesObjectFlags, objectIsValid, reach, [&](ISpatialObject* candidate, bool) {
      const int64_t distance = DistanceTo(point, candidate);
      const bool farther = best.distance < distance && distance < radius;
      if (priorityFound) {
        if (farther && isPriorityObject(candidate)) best = {candidate, distance};
      } else if (distance <= prioritySearchRadius && isPriorityObject(candidate)) {
        best = {candidate, distance};
        priorityFound = true;
      } else if (farther) {
        best = {candidate, distance};
      }
    });
    return best.object;
  }

  // Use it in a loop: for (ISpatialObject* object : partition.ListOverlappedObjects(shape, flags)). The search runs as
  // the loop advances and reads the shape at every step, so the loop body may move it.
  template <std::predicate<int> Flags>
  OverlappedObjects<Flags> ListOverlappedObjects(IOverlapShape& shape, const Flags& matchesObjectFlags) const {
    return {*this, shape, matchesObjectFlags};
  }

  // Finds the objects to avoid, with their squared distances. During forced movement only huge objects count.
  void AcquireNeighbors(const ISpatialObject* object, std::vector<AvoidanceNeighbor>& neighborList, int64_t squareRange,
                        int targetObjectFlags, bool isForcedMovement, int requiredFlags) const;

 private:
  template <class Flags>
  friend class OverlappedObjects;

  struct Best {
    ISpatialObject* object = nullptr;
    int64_t distance = 0;
  };
  // The offset from one box to another. Steps are numbered in the order in which searches take them.
  struct BoxStep {
    int closestDistance;  // roughly, from any point of the first box to any object of the other
    int boxOffset;
  };
  struct Box {  // a box that is not empty; its objects form a linked list of entries
    int number;
    int flags;  // the combined flags of its objects
    int first, last;
  };
  struct BoxEntry {
    ISpatialObject* object;
    int next;
  };
  static constexpr int None = -1;
  static constexpr int FewBoxes = 256;

  static int64_t DistanceTo(Vector2Fixed point, const ISpatialObject* object) {
    return GetOctileDistance(point - object->spPosition()) - object->spRadius();
  }
  // Most objects are far away along the lane. This rules them out without a division: the octile distance is at least
  // 7/8 of the longer axis.
  static bool IsSurelyBeyond(int64_t distance, Vector2Fixed point, const ISpatialObject* object) {
    return (7 * Abs(point.Y - object->spPosition().Y) >> 3) - object->spRadius() > distance;
  }
  Vector2Int NearestBox(Vector2Fixed coordinates) const;
  int BoxNumber(Vector2Int box) const {
    return (box.X + parameters.boxesPerRow - 1) * columnStride + box.Y + parameters.boxesPerColumn - 1;
  }

  // The boxes that may hold objects with matching flags, in search order.
  template <class Flags>
  class BoxesAround {
   public:
    BoxesAround(const SpatialPartition& grid, Vector2Fixed point, const Flags& matchesObjectFlags, int64_t farthest)
        : grid(grid), matchesObjectFlags(matchesObjectFlags), start(grid.BoxNumber(grid.NearestBox(point))) {
      if (grid.usedBoxes.size() > FewBoxes) return;
      const int toOffset = grid.middleOffset - start;
      for (const Box& box : grid.usedBoxes) {
        if (!matchesObjectFlags(box.flags)) continue;
        const int step = grid.stepByOffset[box.number + toOffset];
        if (grid.steps[step].closestDistance > farthest) continue;
        *end++ = step * FewBoxes + static_cast<int>(&box - grid.usedBoxes.data());
      }
    }
    BoxesAround(const BoxesAround&) = delete;  // `end` points into `found`

    const Box* Next(int64_t reach) {  // null if the next box is beyond `reach`
      if (grid.usedBoxes.size() <= FewBoxes) {
        int* next = std::min_element(found, end);
        if (next == end || grid.steps[*next / FewBoxes].closestDistance > reach) return nullptr;
        const Box* box = &grid.usedBoxes[*next % FewBoxes];
        *next = *--end;
        return box;
      }
      while (nextStep < grid.steps.size() && grid.steps[nextStep].closestDistance <= reach) {
        const int box = grid.boxByNumber[start + grid.steps[nextStep++].boxOffset];
        if (box != None && matchesObjectFlags(grid.usedBoxes[box].flags)) return &grid.usedBoxes[box];
      }
      return nullptr;
    }

   private:
    const SpatialPartition& grid;
    Flags matchesObjectFlags;
    int start;
    size_t nextStep = 0;
    // Most boxes are empty. While only a few are in use, sorting those by step is faster than visiting every step.
    int found[FewBoxes];  // step number * FewBoxes + index in usedBoxes
    int* end = found;
  };

  // Visits all candidates in search order until no box within reach() is left. The value of reach() must never grow.
  template <class Flags, class Valid, class Reach, class Consider>
  void Walk(Vector2Fixed point, Flags matchesObjectFlags, const Valid& objectIsValid, const Reach& reach,
            const Consider& consider) const {
    const auto meet = [&](ISpatialObject* candidate, bool isBig) {
      if (matchesObjectFlags(candidate->objectFlags()) && objectIsValid(candidate)) consider(candidate, isBig);
    };
    for (ISpatialObject* big : bigUnits) meet(big, true);
    BoxesAround boxes(*this, point, matchesObjectFlags, reach());
    while (const Box* box = boxes.Next(reach()))
      for (int i = box->first; i != None; i = entries[i].next) meet(entries[i].object, false);
  }

  SpatialPartitionParameters parameters;
  std::vector<ISpatialObject*> bigUnits, hugeUnits;

  // Boxes are numbered column by column. The grid is surrounded by unused numbers, so that a search stepping over its
  // edge finds no box.
  int columnStride = 0;
  std::vector<int> boxByNumber;  // index in usedBoxes, or None
  std::vector<Box> usedBoxes;
  std::vector<BoxEntry> entries;
  std::vector<BoxStep> steps;
  std::vector<int> stepByOffset;  // indexed by middleOffset + offset
  int middleOffset = 0;
};

// The result of ListOverlappedObjects.
template <class Flags>
class OverlappedObjects {
 public:
  OverlappedObjects(const SpatialPartition& grid, IOverlapShape& shape, const Flags& matchesObjectFlags)
      : grid(grid), shape(shape), matchesObjectFlags(matchesObjectFlags) {}

  ISpatialObject* Next() {  // null at the end
    while (big < grid.bigUnits.size())
      if (ISpatialObject* object = grid.bigUnits[big++]; Matches(object)) return object;
    if (!boxes) boxes.emplace(grid, shape.centerPoint, matchesObjectFlags, SpatialPartition::Anywhere);
    while (true) {
      while (entry != SpatialPartition::None) {
        ISpatialObject* object = grid.entries[entry].object;
        entry = grid.entries[entry].next;
        if (Matches(object)) return object;
      }
      const auto* box = boxes->Next(shape.shapeRadius);
      if (!box) return nullptr;
      entry = box->first;
    }
  }

  struct Iterator {
    OverlappedObjects* list;
    ISpatialObject* object;
    ISpatialObject* operator*() const { return object; }
    void operator++() { object = list->Next(); }
    bool operator==(std::nullptr_t) const { return object == nullptr; }
  };
  Iterator begin() { return {this, Next()}; }
  std::nullptr_t end() const { return nullptr; }

 private:
  bool Matches(ISpatialObject* object) {
    return matchesObjectFlags(object->objectFlags()) && shape.ObjectInShape(object);
  }

  const SpatialPartition& grid;
  IOverlapShape& shape;
  Flags matchesObjectFlags;
  size_t big = 0;
  std::optional<SpatialPartition::BoxesAround<Flags>> boxes;  // created once all big objects have been visited
  int entry = SpatialPartition::None;
};

}  // namespace lockstep
