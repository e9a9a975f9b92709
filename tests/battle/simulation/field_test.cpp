/*
 * Checks four parts of a running simulation on small battles: the rationing of target searches,
 * the bookkeeping of units and deaths, the limits of the field, and delayed actions. The first two
 * tests swap in CountingAttack, which counts the callbacks it gets, and call the limiter or
 * HandleDeath directly. The other two advance whole frames with Run.
 */
#include "battle/simulation/combat/apply_action_after_duration.h"
#include "battle/simulation/context/target_search_limiter.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/unit_death.h"
#include "battle/simulation/units/unit_movement.h"
#include "tests/battle/simulation/small_battle.h"

namespace battle {
namespace {

struct CountingAttack final : IUnitAttack {
  int found = 0, optionalFound = 0, deaths = 0;
  void Initialize(Unit&) override {}
  void TargetFound(Unit&, int, Unit*) override { ++found; }
  void OptionalTargetFound(Unit&, int, Unit*) override { ++optionalFound; }
  void Attack(Unit&, int64_t) override {}
  void UnitDied(Unit&, Unit&) override { ++deaths; }
};

// The numbers follow from 50 searches per frame, of which at most 40 are required ones. With 45
// required and 30 optional, the first FrameEnd serves 40 and 10, and the second one the remaining
// 5 and 20.
TEST(TargetSearchLimiter, ServesRequiredSearchesFirst) {
  struct {
    int required, optional, found, optionalFound;
  } cases[] = {{45, 5, 40, 5}, {45, 30, 40, 10}, {30, 30, 30, 20}};
  for (const auto& c : cases) {
    SmallBattle battle;
    Unit &unit = battle.Start().Spawn(0, SmallBattle::Footman, {0, 0}),
         &dead = battle.Spawn(0, SmallBattle::Footman, {});
    CountingAttack attack;
    unit.unitAttack = &attack;
    dead.Alive = false;
    TargetSearchLimiter& limiter = *battle.context.targetSearchLimiter;
    // Searches of dead units must not displace others.
    for (int i = 0; i < 9; ++i) limiter.ScheduleTargetSearch(dead, 0);
    for (int i = 0; i < c.required; ++i) limiter.ScheduleTargetSearch(unit, 0);
    for (int i = 0; i < c.optional; ++i) limiter.ScheduleOptionalTargetSearch(unit, 0);
    limiter.FrameEnd();
    EXPECT_EQ(attack.found, c.found);
    EXPECT_EQ(attack.optionalFound, c.optionalFound);
    limiter.FrameEnd();
    EXPECT_EQ(attack.found, c.required);
    EXPECT_EQ(attack.optionalFound, c.optional);
  }
}

TEST(UnitTracker, CountsUnitsAndReportsDeaths) {
  SmallBattle battle;
  battle.AddUnit(50, {{"isTitan", 1}});
  Unit &titan = battle.Start().Spawn(1, 50, {0, 0}), &other = battle.Spawn(1, SmallBattle::Footman, {0, 5000});
  UnitTracker& tracker = *battle.context.unitTracker;
  EXPECT_EQ(tracker.activePlayerUnitCount, (std::array{3, 5}));  // including castles and towers
  EXPECT_EQ(tracker.activePlayerTitanCount, (std::array{0, 1}));
  CountingAttack attack;
  other.unitAttack = &attack;
  // The watcher hears of the titan's death but not of its own, which instead takes it off the
  // watcher list.
  tracker.AddDeathWatcher(other);
  titan.unitDeath->HandleDeath(titan);
  EXPECT_EQ(attack.deaths, 1);
  EXPECT_EQ(tracker.activePlayerTitanCount, (std::array{0, 0}));
  EXPECT_EQ(tracker.activePlayerUnits[1].back(), &other);
  other.unitDeath->HandleDeath(other);
  EXPECT_EQ(attack.deaths, 1);
  EXPECT_TRUE(tracker.deathWatcherUnits.empty());
}

TEST(Field, KeepsUnitsWithinItsBoundsAndAwayFromBlockers) {
  SmallBattle battle;
  Unit& outside = battle.Start().Spawn(0, SmallBattle::Footman, {10500, 0});
  Unit& walker = battle.Spawn(0, SmallBattle::Footman, {9000, 40000});
  battle.Run(1);
  EXPECT_EQ(outside.Position.X, 10000);
  walker.unitMovement->ApproachPosition(walker, {9000, 48000});
  const GameConstants::NavigationBlockerDetail& blocker = GameConstants::navigationBlockerDetails[5];
  // 100 frames of 50 ms at a speed of 2000 cover 10000, more than the 8000 to the destination. The
  // margin of 300 is below the footman's radius of 500, so a slight overlap with the blocker is
  // tolerated.
  for (int i = 0; i < 100; ++i) {
    battle.Run(1);
    ASSERT_GT(Vector2Fixed::Distance(walker.Position, blocker.position), blocker.radius + 300) << i;
  }
}

TEST(ApplyActionAfterDuration, RunsAtTheEndOfAFrame) {
  // Durations round up to whole frames of 50 ms, with one frame as the minimum: 120 takes 3, and
  // -5 takes 1. The 5 further frames show that the action does not repeat.
  for (const auto& [duration, frames] : {std::pair{-5, 1}, {100, 2}, {120, 3}}) {
    SmallBattle battle;
    battle.Start();
    int ran = 0;
    ApplyActionAfterDuration::ScheduleAction(battle.context, duration, [&] { ++ran; });
    battle.Run(frames - 1);
    EXPECT_EQ(ran, 0) << duration;
    battle.Run(5);
    EXPECT_EQ(ran, 1) << duration;
  }
}

}  // namespace
}  // namespace battle
