// What lies on top of what: alerts above everything, and nothing of the menu above a battle.
#include "app/game_master.h"
#include "app/loading_ui.h"
#include "tests/flows/game.h"
#include "webapi/session_requests.h"

namespace {

void FailAPing(Game& game) {
  game.Forgive("ping");
  game.Fail("ping");
  ServerPingWebRequest::Send();
}

TEST(LayersFlow, AnAlertAndItsConnectionTestLieAboveTheSearch) {
  Game game;
  game.Start();
  game.Tap("Battle", "Row");
  game.Reach("Cancel");
  FailAPing(game);
  ASSERT_TRUE(game.Shows("Cannot reach"));
  game.Back();
  EXPECT_TRUE(LoadingUI::Now()->Shown()) << "the back key does not reach the search";
  game.Tap("Test connection");
  EXPECT_TRUE(game.Shows("20 of 20"));
  const int runs = Session::Runs();
  game.Tap("Try Again");
  EXPECT_GT(Session::Runs(), runs);
}

TEST(LayersFlow, MessagesDuringTheSearchAreReadAfterItAndLeaveNoLock) {
  Game game;
  game.Start();
  game.Tap("Battle", "Row");
  game.Reach("Cancel");
  const auto messages = {"You have been promoted", "You have been removed"};
  for (const char* message : messages) Session::Now()->messages.Raise(message, "Clan");
  game.Tap("Cancel");
  for (const char* message : messages) {
    EXPECT_TRUE(game.Shows(message));
    game.Tap("OK");
  }
  EXPECT_TRUE(game.WaitFor([&] { return game.MenuIsFree(); }));
}

TEST(LayersFlow, WhatIsWonAsABattleBeginsIsShownAfterIt) {
  const auto winCards = [](int gold) {
    Session::Now()->gained.Raise(
        {.gold = gold, .cards = {{.CardId = Mine().PlayerProgress.Cards[0].CardId, .Quantity = 37}}});
  };
  const struct {
    const char* what;
    std::function<void()> win;
    const char* shown;
  } cases[] = {{"a reveal that is open", [&] { winCards(0); }, "37"},
               {"a reveal that waits for its coins", [&] { winCards(500); }, "37"},
               {"a new level", [] { Session::Now()->levelUpPending = true; }, "Continue"}};
  Game game;
  game.Start();
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    c.win(), game.Run(0.1);
    GameMaster::Now()->PlayTrainer(0);
    ASSERT_TRUE(game.WaitFor([] { return !LoadingUI::Now()->Shown(); }, 20));
    game.Run(3), game.Back();
    const Rect* hit = game.client.engine.interface.Hit(game.client.engine.interface.screen.size / 2);
    EXPECT_TRUE(!hit || hit->FindAbove<Canvas>()->rect.name != "Popups");
    GameMaster::Now()->GoBackToMenuScene();
    EXPECT_TRUE(game.Shows(c.shown));
    game.Run(1), game.Back();
    EXPECT_TRUE(game.WaitFor([&] { return game.MenuIsFree(); }, 3)) << game.Screen();
  }
}

}  // namespace
