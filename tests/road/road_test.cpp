// The whole game, played as a new player does.
#include <gtest/gtest.h>

#include <filesystem>

#include "app/game_master.h"
#include "app/player_model_coordinator.h"
#include "app/screens.h"
#include "programs/skarnfall/client.h"
#include "tests/engine/driver.h"

// The graphics driver keeps some memory to the end.
extern "C" const char* __asan_default_options() { return "detect_leaks=0"; }

namespace {

struct Game : Driver {
  explicit Game(const std::string& folder) { PrepareSkarnfall(client, folder); }
  ~Game() { EXPECT_TRUE(errors.empty()) << errors.front(); }
  bool MenuReady() {
    return WaitFor([] { return IMainMenu::Now() && GameMaster::Now()->ReadyToJoinBattle(); }, 2);
  }
  const Player& Record() { return *PlayerModelCoordinator::Now()->player; }
};

TEST(Road, TheMenuStandsAndItsPagesTurn) {
  Game game("");
  ASSERT_TRUE(game.MenuReady());
  game.Run(0.5);
  for (const kit::Tab tab : {kit::Tab::Clan, kit::Tab::Challenges, kit::Tab::Challenges}) {  // the last one stays
    game.Drag({600, 900}, {120, 900});
    game.Run(0.6);
    EXPECT_EQ(IMainMenu::Now()->currentTierPage, tab);
  }
  game.Tap("Battle");  // the first of that name is the footer's
  game.Picture();
}

}  // namespace
