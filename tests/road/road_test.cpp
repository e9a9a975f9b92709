// The whole game, played as a new player does.
#include <gtest/gtest.h>

#include <filesystem>

#include "app/game_master.h"
#include "app/loading_ui.h"
#include "app/player_model_coordinator.h"
#include "app/screens.h"
#include "programs/skarnfall/client.h"
#include "tests/battle/coordinators/test_screen.h"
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
  game.Picture();
}

// Start, swap a card, fight, win or lose, return, and start again.
TEST(Road, TwoBattlesAndAnotherDay) {
  const std::string folder = testing::TempDir() + "skarnfall_road/";
  std::filesystem::remove_all(folder);
  {
    Game game(folder);
    game.client.engine.Use<UIFactory>().gameplayUI = [](Site at) -> Ref<IGameplayUI> {
      return at.AddComponent<TestScreen>();
    };
    AddBattles(game.client.engine);
    ASSERT_TRUE(game.MenuReady());
    game.Run(0.5);
    PlayerModelCoordinator::Now()->SwapTroop(CardId::Boar, 0);
    for (const bool fights : {false, true}) {
      game.Tap("Battle");
      game.Run(0.2);
      auto& screen = static_cast<TestScreen&>(*IGameplayUI::Now());
      ASSERT_TRUE(game.WaitFor([&] { return screen.gatesOpened; }, 12));
      EXPECT_FALSE(LoadingUI::instance->Shown());
      const auto over = [&] {
        if (fights && screen.forwarder) screen.forwarder->PlayerActionSpawnUnit(0);
        return screen.ended;
      };
      ASSERT_TRUE(game.WaitFor(over, 300));
      EXPECT_TRUE(fights || !screen.won) << "who does nothing does not win";
      IGameCoordinator::Now()->LeaveBattle();
      ASSERT_TRUE(game.WaitFor([] { return GameMaster::Now()->ReadyToJoinBattle(); }, 3));
      EXPECT_FALSE(GameMaster::Now()->IsInABattle());
    }
    game.Picture();
  }
  Game game(folder);
  ASSERT_TRUE(game.MenuReady());
  EXPECT_EQ(game.Record().Decks[0].TroopCards[0], CardId::Boar);
  std::filesystem::remove_all(folder);
}

}  // namespace
