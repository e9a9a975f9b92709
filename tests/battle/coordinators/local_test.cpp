/*
 * Fights a battle between two sides inside one client. One LocalGameCoordinator holds both sides,
 * each with the session's own player as its profile and a TestScreen; units are ordered through a
 * screen's forwarder and counted in the shared Context, and the end is read from the screens.
 */
#include "battle/coordinators/local_game_coordinator.h"
#include "battle/simulation/context/unit_tracker.h"
#include "tests/app/offline_client.h"
#include "tests/battle/coordinators/test_screen.h"

namespace {

TEST(LocalBattle, RunsOnOneDevice) {
  OfflineClient client;
  Object& scene = client.engine.scenes.Open("Table");
  const auto battle = scene.Make([&](Site at) {
    auto coordinator = at.AddComponent<LocalGameCoordinator>();
    for (auto& side : coordinator->sides)
      side.profile = client.Session().GetPlayerProfile(), side.screen = at.AddComponent<TestScreen>();
    return coordinator;
  });
  battle->StartBattle();
  client.Run(5);  // until the gates are open
  ASSERT_TRUE(battle->Context() && battle->Context()->gameRunning);
  const auto screen = [&](size_t i) -> TestScreen& { return static_cast<TestScreen&>(*battle->sides[i].screen); };
  EXPECT_TRUE(screen(0).gatesOpened && screen(1).gatesOpened);
  EXPECT_EQ(screen(1).forwarder->commandPlayerId(), 1);
  const auto units = [&](size_t player) { return battle->Context()->unitTracker->activePlayerUnits[player].size(); };
  const size_t before[] = {units(0), units(1)};
  screen(0).forwarder->PlayerActionSpawnUnit(0), screen(1).forwarder->PlayerActionSpawnUnit(0);
  client.Run(5);
  EXPECT_GT(units(0), before[0]);
  EXPECT_GT(units(1), before[1]);

  // The argument is the side that loses its castle, so 0 makes side 1 the winner. It comes first
  // because the winner must be known when the battle ends.
  battle->Context()->CastleDestroyed(0);
  battle->Context()->EndGameSimulation(BattleCompletedReason::GameComplete);
  EXPECT_TRUE(screen(0).ended && screen(1).ended);
  EXPECT_TRUE(!screen(0).won && screen(1).won);
}

}  // namespace
