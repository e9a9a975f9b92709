/*
 * These tests put numbered objects into the grid of a Crowd and compare the numbers that its
 * searches return. Searches take a test for flags and often one for objects, and measure to the
 * edge of an object with an approximate distance. The expected results also fix which object wins
 * when several are equally good, since that order must not change. FrameBegin empties the grid but
 * leaves the objects alone, so a test can add them again with other neighbours.
 */
#include <gtest/gtest.h>

#include "lockstep/spatial/spatial_partition.h"
#include "tests/lockstep/crowd.h"

namespace lockstep {
namespace {

struct Grid : testing::Test {
  struct Object : ISpatialObject {
    int number = 0;
    Object() : ISpatialObject(nullptr) {}
  };

  Crowd crowd;
  SpatialPartition& grid = crowd.grid;
  // Pointers keep the objects in place while the vector grows, as the grid refers to them by
  // address.
  std::vector<std::unique_ptr<Object>> objects;  // numbers start at 1

  // Position, radius and flags are set before AddObject, because the grid sorts objects into boxes
  // and combines the flags of each box. The object with number n is objects[n - 1].
  int Add(Vector2Fixed position, int64_t radius = 500, int flags = 1) {
    Object& object = *objects.emplace_back(std::make_unique<Object>());
    object.Position = position;
    object.RadiusFixed = radius;
    object.gameUnitObjectFlags = flags;
    object.number = static_cast<int>(objects.size());
    grid.AddObject(&object);
    return object.number;
  }
  // 0 means that nothing was found. The cast is valid because the tests put nothing but Object
  // into this grid.
  static int Number(const ISpatialObject* object) { return object ? static_cast<const Object*>(object)->number : 0; }

  static constexpr auto any = [](int) { return true; };
  static constexpr auto team1 = [](int flags) { return (flags & 1) != 0; };
  static constexpr auto valid = SpatialPartition::allObjectsAreValid;
  static constexpr auto even = [](ISpatialObject* object) { return Number(object) % 2 == 0; };
};

TEST_F(Grid, FindsTheNearestObjectAndPrefersTheFirstOfEquals) {
  EXPECT_EQ(SpatialPartition::GetOctileDistance({-3000, 4000}), 4822);
  EXPECT_EQ(grid.GetNearestObject({}, any), nullptr);
  const int right = Add({3000, 0}), above = Add({0, 3000}), left = Add({-3000, 0});
  EXPECT_EQ(Number(grid.GetNearestObject({}, any)), left);  // columns are searched from left to right
  const int big = Add({0, -3501}, 1001);
  EXPECT_EQ(Number(grid.GetNearestObject({}, any)), big);  // equally close, but big objects come first
  // above and right are equally far from here, 2000 along one axis and 1000 along the other. above
  // wins because its column is further left.
  EXPECT_EQ(Number(grid.GetNearestObject({2000, 2000}, any)), above);
  EXPECT_EQ(Number(grid.GetNearestObject({90000, 0}, any)), right);  // starting outside the grid

  // Along an axis the approximation takes 920/1000 of the length: 3000 becomes 2760, less the
  // radius of 500 is 2260.
  const int64_t distance = 3000 * 920 / 1000 - 500;
  const auto notBig = [&](ISpatialObject* object) { return Number(object) != big; };
  // The radius of this search is exclusive, so 2260 finds nothing and 2261 finds left.
  // ObjectInRadius below includes the limit.
  EXPECT_EQ(grid.GetNearestObjectInRadius({}, distance, any, notBig), nullptr);
  EXPECT_EQ(Number(grid.GetNearestObjectInRadius({}, distance + 1, any, notBig)), left);
  // With 2260 as the last argument, objects at exactly that distance are not found, although the
  // radius would allow them.
  EXPECT_EQ(grid.GetNearestObjectInRadius({}, 2500, any, notBig, distance), nullptr);
  EXPECT_TRUE(SpatialPartition::ObjectInRadius({}, distance, objects[left - 1].get()));

  grid.FrameBegin();
  EXPECT_EQ(grid.GetNearestObject({}, any), nullptr);
}

// Crowded and sparse grids are searched with different algorithms.
TEST_F(Grid, FindsTheSameObjectsInACrowd) {
  RandomSystem random;
  random.init_genrand(5);
  const auto anywhere = [&] {
    // Drawn in a statement of its own, since C++ does not fix the order in which two arguments are
    // evaluated, and the points would depend on the compiler.
    const int along = random.genrand_intToN(160000) - 80000;
    return Vector2Fixed(random.genrand_intToN(20000) - 10000, along);
  };
  for (int i = 0; i < 40; ++i) Add(anywhere());
  std::vector<Vector2Fixed> points(50);
  for (Vector2Fixed& point : points) point = anywhere();
  const auto search = [&] {
    std::vector<std::pair<int, int>> found;
    for (const Vector2Fixed point : points)
      found.emplace_back(Number(grid.GetNearestObject(point, team1)),
                         Number(grid.GetNearestObjectInRadiusPriority(point, 30000, team1, valid, 9000, even)));
    return found;
  };
  const auto amongFew = search();
  // team1 rejects flags of 2, so these 400 objects make the grid crowded without being candidates.
  for (int i = 0; i < 400; ++i) Add(anywhere(), 500, 2);
  EXPECT_EQ(search(), amongFew);
}

// A filter sees the combined flags of a box first and must accept them if it would accept one of
// the objects inside. Testing a bit works, as 3 & 1 is not 0, while comparing with 2 rejects the
// box of 3 and hides the object with 2.
TEST_F(Grid, ChecksTheFlagsOfABoxBeforeItsObjects) {
  const int one = Add({100, 100}, 500, 1), two = Add({200, 200}, 500, 2);
  EXPECT_EQ(Number(grid.GetNearestObject({200, 200}, team1)), one);
  // The combined flags of the box are 3.
  EXPECT_EQ(grid.GetNearestObject({}, [](int flags) { return flags == 2; }), nullptr);
  grid.FrameBegin();
  grid.AddObject(objects[two - 1].get());
  EXPECT_EQ(Number(grid.GetNearestObject({}, [](int flags) { return flags == 2; })), two);
}

// Objects with even numbers have priority.
TEST_F(Grid, PrefersPriorityObjects) {
  const auto nearest = [&](int64_t priorityRadius) {
    return Number(grid.GetNearestObjectInRadiusPriority({}, 20000, any, valid, priorityRadius, even));
  };
  Add({1000, 0});
  const int far = Add({0, 6000});
  EXPECT_EQ(nearest(8000), far);
  // far is 6000 * 920 / 1000 - 500 = 5020 away, just outside 5000.
  EXPECT_EQ(nearest(5000), far);  // beyond the priority radius, but not a big object
  EXPECT_EQ(nearest(1000), 1);
  // Takes the odd number 3, so that the next object gets 4 and has priority.
  Add({0, 7000});
  const int nearer = Add({0, -5000});
  EXPECT_EQ(nearest(8000), nearer);

  // The grid has to be emptied before the objects are destroyed, or it would keep pointers to
  // them. Numbers then start at 1 again.
  grid.FrameBegin();
  objects.clear();
  Add({1000, 0}, 1500);
  Add({0, 6000}, 1500);
  EXPECT_EQ(nearest(1000), 1);  // big objects beyond the priority radius do not replace others
  EXPECT_EQ(nearest(8000), 2);
}

TEST_F(Grid, FindsTheBestValueAndTheFarthestObject) {
  const int near = Add({1000, 0}), middle = Add({0, 3000}), far = Add({0, -9000});
  const auto best = [&](int64_t priorityRadius, int64_t valueOfMiddle) {
    return Number(grid.GetPriorityValueObjectInRadius(
        {}, 20000, any, valid, priorityRadius,
        [&](ISpatialObject* object) { return Number(object) == middle ? valueOfMiddle : int64_t{5}; }));
  };
  EXPECT_EQ(best(5000, 6), middle);
  // With equal values the nearer object wins, at 420 against 2260.
  EXPECT_EQ(best(5000, 5), near);
  EXPECT_EQ(best(100, 6), near);  // none within the priority radius

  const auto farthest = [&](int64_t priorityRadius) {
    return Number(grid.GetFarthestObjectInRadiusPriority({}, 20000, any, valid, priorityRadius, even));
  };
  // middle has the only even number. At 2260 it is within 5000 and beats far, but it is outside
  // 1000, where the search falls back to the farthest of all.
  EXPECT_EQ(farthest(5000), middle);
  EXPECT_EQ(farthest(1000), far);
}

TEST_F(Grid, ListsObjectsInAShape) {
  const auto listed = [&](IOverlapShape& shape) {
    std::vector<int> numbers;
    for (ISpatialObject* object : grid.ListOverlappedObjects(shape, team1)) numbers.push_back(Number(object));
    return numbers;
  };
  // Object 2 has flags of 2 and is missing from each list below. Object 4 lies outside a circle of
  // 2000 with its centre but reaches into it with its radius.
  Add({0, 2000});
  Add({-500, 0}, 500, 2);
  Add({500, 0});
  Add({0, -4000}, 2000);
  OverlapCircle circle;
  circle.shapeRadius = 2000;
  EXPECT_EQ(listed(circle), (std::vector{4, 3, 1}));
  circle.requireCenterOverlap = true;
  EXPECT_EQ(listed(circle), (std::vector{3, 1}));

  OverlapRect rectangle;
  rectangle.shapeRadius = 5000;
  rectangle.width = 4000;
  rectangle.height = 4100;
  EXPECT_EQ(listed(rectangle), (std::vector{4, 3, 1}));
  // Half of 2900 is 1450. Object 1 begins at 2000 - 500 = 1500 and object 4 at 2000, so both are
  // outside.
  rectangle.height = 2900;
  EXPECT_EQ(listed(rectangle), (std::vector{3}));
  rectangle.height = 0;
  EXPECT_EQ(listed(rectangle), (std::vector{4, 3, 1}));  // without a height, everything in the search radius counts

  // The shape is read again for each box.
  circle.shapeRadius = 9000;
  auto list = grid.ListOverlappedObjects(circle, team1);
  EXPECT_EQ(Number(list.Next()), 4);
  EXPECT_EQ(Number(list.Next()), 3);
  // Object 1 would be next, but the smaller radius already applies to its box.
  circle.shapeRadius = -1;
  EXPECT_EQ(list.Next(), nullptr);
}

TEST_F(Grid, FindsNeighboursInAdjacentBoxes) {
  const int self = Add({1000, 1000}), touching = Add({1900, 1000}), right = Add({2100, 1000}),
            big = Add({0, 3000}, 1500), huge = Add({0, -9000}, 9000), otherLayer = Add({1000, 1000}, 500, 2);
  Add({3950, 1000}, 900);  // in the next box, but too far away
  // A neighbour holds just an agent, so its number is found by comparing agents. The numbers keep
  // the order of the list.
  const auto neighbours = [&](bool forced, int required, int object) {
    std::vector<AvoidanceNeighbor> list;
    grid.AcquireNeighbors(objects[object - 1].get(), list, 1000, 1, forced, required);
    std::vector<int> numbers;
    for (const AvoidanceNeighbor& neighbour : list)
      for (const auto& candidate : objects)
        if (candidate->spAvoidanceAgent() == neighbour.agent) numbers.push_back(candidate->number);
    return numbers;
  };
  EXPECT_EQ(neighbours(false, 1, self), (std::vector{big, huge, touching, right}));
  EXPECT_EQ(neighbours(true, 1, self), (std::vector{huge}));
  EXPECT_TRUE(neighbours(false, 0, self).empty());
  // An object is left out of its own list by identity, not by flags: self is at the same position
  // and is found.
  EXPECT_EQ(neighbours(false, 1, otherLayer), (std::vector{big, huge, self, touching, right}));
  const int outside = Add({12100, 1000}), beside = Add({9900, 1000}, 999);
  // The relation is not mutual: outside gets no neighbours, although beside finds it.
  EXPECT_TRUE(neighbours(false, 1, outside).empty());
  EXPECT_EQ(neighbours(false, 1, beside), (std::vector{outside}));
}

}  // namespace
}  // namespace lockstep
