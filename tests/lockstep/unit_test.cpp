/*
 * Units are added to a Crowd, given a goal and moved frame by frame, each frame being 50 ms. The
 * tests then compare exact positions, velocities and angles, which works because all arithmetic
 * uses integers: 1000 stands for one metre and angles are in thousandths of a degree. One test
 * feeds neighbours to an avoidance agent without a simulation, and the last one reduces a whole
 * battle to a single hash.
 */
#include <gtest/gtest.h>

#include "lockstep/unit/game_unit.h"
#include "tests/lockstep/crowd.h"

namespace lockstep {
namespace {

struct Units : testing::Test {
  Crowd crowd;
  void Frames(int count) {
    for (int i = 0; i < count; ++i) crowd.simulation.SimulateOneFrame();
  }
};

TEST_F(Units, SeekAtFullSpeedAndSlowDownInTheLastSecond) {
  GameUnit& unit = crowd.Add({}, 500, 2000);
  unit.SetSeekPoint({0, 4000}, 100);
  Frames(20);
  // 2000 per second is 100 per frame, so 20 frames cover 2000.
  EXPECT_EQ(unit.Position, Vector2Fixed(0, 2000));
  Frames(1);
  EXPECT_EQ(unit.Velocity, Vector2Fixed(0, 2000));
  Frames(1);
  // 1900 are left, which is less than a second at full speed, so the speed equals the rest of the
  // way.
  EXPECT_EQ(unit.Velocity, Vector2Fixed(0, 1900));
  unit.Position = {0, 3900};
  Frames(1);
  // The remaining 100 equal the distance given to SetSeekPoint, so the unit has arrived; at 105 it
  // still moves.
  EXPECT_EQ(unit.Velocity, Vector2Fixed::Zero);
  unit.Position = {0, 3895};
  Frames(1);
  EXPECT_EQ(unit.Velocity, Vector2Fixed(0, 105));
  unit.MaxVelocityFixed = 0;
  Frames(1);
  EXPECT_EQ(unit.Velocity, Vector2Fixed::Zero);
}

TEST_F(Units, StopSeekingARemovedUnit) {
  GameUnit &hunter = crowd.Add({}, 500, 1000), &prey = crowd.Add({0, 9000}, 500, 0);
  hunter.SetSeekOther(&prey, 100);
  Frames(2);
  EXPECT_EQ(hunter.Position, Vector2Fixed(0, 100));
  prey.RemoveFromSimulation();
  // Removal waits for the end of the frame, when the hunter's reference is cleared too.
  EXPECT_TRUE(prey.Alive);
  Frames(1);
  EXPECT_FALSE(prey.Alive);
  EXPECT_EQ(hunter.SeekOther, nullptr);
  Frames(1);
  EXPECT_EQ(hunter.Velocity, Vector2Fixed::Zero);
}

TEST_F(Units, TurnTheShorterWayInFullSteps) {
  // A step is 100000 * 50 / 1000 = 5000. An angle that is off by less than 500 stays, as 89600
  // does, and 88000 stops at 90000. Sums wrap at 360000: 359000 + 5000 becomes 4000.
  GameUnit& unit = crowd.Add({}, 500, 0);
  struct {
    int64_t start;
    Vector2Fixed heading;
    int64_t result;
  } cases[] = {
      {10000, {1000, 0}, 15000},  {89600, {1000, 0}, 89600}, {88000, {1000, 0}, 90000}, {10000, {-1000, 0}, 5000},
      {2000, {-1000, 0}, 357000}, {100, {-1, 1000}, 355100},  // overshoots when crossing north
      {400000, {0, 0}, 400000},   {359000, {1000, 0}, 4000},
  };
  for (const auto& c : cases) {
    unit.Rotation = c.start;
    EXPECT_EQ(unit.GetRotationTowardHeading(c.start, c.heading, 100000, 50, 500), c.result) << c.start;
  }
}

// Two units walk towards each other.
TEST_F(Units, YieldByPriority) {
  // A fresh crowd for each case hides the one of the fixture. The unit with the higher number
  // gives way, and with equal numbers both do.
  const auto sidesteps = [](int up, int down, int downSpeed = 1000) {
    Crowd crowd;
    GameUnit &a = crowd.Add({-100, -1500}, 500, 1000), &b = crowd.Add({100, 1500}, 500, downSpeed);
    a.AvoidancePriority = up;
    b.AvoidancePriority = down;
    a.SetSeekPoint({-100, 9000}, 100);
    b.SetSeekPoint({100, -9000}, 100);
    int64_t nearest = 9000;
    for (int i = 0; i < 80; ++i) {
      crowd.simulation.SimulateOneFrame();
      nearest = std::min(nearest, Vector2Fixed::Distance(a.Position, b.Position));
    }
    // The radii add up to 1000, so an overlap of 50 is tolerated.
    EXPECT_GE(nearest, 950) << up << " " << down;
    return std::pair(a.Position.X<-150, b.Position.X> 150);
  };
  EXPECT_EQ(sidesteps(1, 1), std::pair(true, true));
  EXPECT_EQ(sidesteps(5, 2), std::pair(true, false));
  EXPECT_EQ(sidesteps(2, 5), std::pair(false, true));
  EXPECT_EQ(sidesteps(1, 1, 0), std::pair(true, false));
}

TEST(AvoidanceAgent, KeepsTheNearestNeighbours) {
  AvoidanceAgentParameters parameters;
  parameters.maxNeighbors = 2;
  AvoidanceAgent agent(&parameters), near(&parameters), middle(&parameters), far(&parameters);
  int64_t range = 100000;
  int64_t distance = 0;
  for (AvoidanceAgent* other : {&near, &middle, &far}) other->position_.X = distance += 1000;
  for (AvoidanceAgent* other : {&far, &agent, &near}) agent.insertAvoidanceAgentNeighbor(other, range);
  // The range holds squares divided by 1000. far and near fill both places, so far sets it to 3000
  // * 3000 / 1000 = 9000. middle then replaces far and lowers it to 4000. The agent itself was not
  // inserted.
  EXPECT_EQ(range, 9000);
  agent.insertAvoidanceAgentNeighbor(&middle, range);
  EXPECT_EQ(range, 4000);
  ASSERT_EQ(parameters.neighborList.size(), 2u);
  EXPECT_EQ(parameters.neighborList[0].agent, &near);
  EXPECT_EQ(parameters.neighborList[1].agent, &middle);
}

// All devices must get the same result, regardless of compiler and build type.
TEST_F(Units, MoveIdenticallyOnAllDevices) {
  crowd.AddArmies(60, 1);
  Frames(400);
  // Any change to how units move or to what enters the hash changes this number.
  EXPECT_EQ(crowd.simulation.frameHashValue(), 16602316959946803716u);
}

}  // namespace
}  // namespace lockstep
