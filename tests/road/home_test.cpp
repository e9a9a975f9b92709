// The game as ./play starts it, with a realm on this machine.
#include <gtest/gtest.h>

#include "app/game_master.h"
#include "app/loading_ui.h"
#include "app/player_model_coordinator.h"
#include "app/screens.h"
#include "programs/skarnfall/client.h"
#include "programs/walk/fight.h"
#include "programs/walk/services_double.h"
#include "servers/home_realm.h"
#include "shared_data/player/player.h"
#include "tests/temporary_folder.h"
#include "tests/wait_until.h"
#include "ui/menu/shop/purchases.h"
#include "webapi/session_requests.h"

namespace {

// The client and its realm in one process. The realm is declared first, so it is still there while
// the game is being destroyed. The client is connected to it before PrepareSkarnfall starts on the
// player's folder.
struct HomeGame {
  explicit HomeGame(const std::string& folder) : home(folder) {
    TakeHome(game.client, home);
    PrepareSkarnfall(game.client, home.PlayerFolder());
  }
  // The message is evaluated only if the check fails, so front() is not called on an empty list.
  ~HomeGame() { EXPECT_TRUE(game.errors.empty()) << game.errors.front(); }
  bool WaitFor(const std::function<bool()>& condition, double seconds) {  // in real time, as the servers need some
    return WaitUntil(
        condition, seconds, [this] { game.Run(game.step); }, game.step);
  }
  bool MenuReady() {
    return WaitFor([] { return IMainMenu::Now() && GameMaster::Now()->ReadyToJoinBattle(); }, 60);
  }
  HomeRealm home;
  Driver game;
};

TEST(Home, SellsEachDealOnceAndNoExpiredOnes) {
  const TemporaryFolder folder;
  HomeGame me(folder.path);
  ASSERT_TRUE(me.WaitFor([&] { return me.game.Seen("Login") != nullptr; }, 60));
  SetPlayerNameWebRequest::Send("Wren", {});
  ASSERT_TRUE(me.MenuReady());
  Session& session = *Session::Now();
  // Looks the store up at each use, because a kept reference would go stale if the session came to
  // hold another player object.
  const auto store = [&]() -> StoreContents& { return session.player->StoreContents; };
  ASSERT_TRUE(me.WaitFor([&] { return !store().DailyDeals.empty(); }, 60));
  Engine& engine = me.game.client.engine;
  const auto isOpen = [&] { return bool(kit::TopPopup(engine)); };

  // Kept to be put back below, as the purchase needs a deal that has not run out.
  const DateTime end = store().NextStoreRotation;
  OpenDeal(engine, 1);
  EXPECT_TRUE(isOpen());
  // Leaves the open popup 3.5 seconds. It has to close by itself, and the check after it wants
  // that to happen before the deal ends, not after.
  store().NextStoreRotation = session.ClientTimeUTC() + TimeSpan::Seconds(3.5);
  EXPECT_TRUE(me.WaitFor([&] { return !isOpen(); }, 60));
  EXPECT_LT(session.ClientTimeUTC(), store().NextStoreRotation) << "while the deal is available";
  // Less than 3.5 seconds remain now, and the deal must not open again even though it has not
  // expired yet.
  OpenDeal(engine, 1);
  EXPECT_FALSE(isOpen());
  store().NextStoreRotation = end;

  const int gold = session.player->PlayerProgress.Gold, price = store().DailyDeals[1].Price;
  OpenDeal(engine, 1), me.game.Run(0.5);
  // Two taps on the same button must cost one price: with 500 gold and a price of 120, 380 must be
  // left and not 260.
  me.game.Tap("Buy"), me.game.Tap("Buy");
  EXPECT_TRUE(me.WaitFor([&] { return store().DailyDeals[1].Purchased && !isOpen(); }, 60));
  me.WaitFor([] { return false; }, 0.5);  // a duplicate reply would arrive by now
  EXPECT_EQ(session.player->PlayerProgress.Gold, gold - price);
}

TEST(Home, HasOpponentsAndSavesProgress) {
  const TemporaryFolder folder;
  {
    HomeGame me(folder.path);
    me.game.client.engine.Use<Services>().attribution = std::make_unique<TestAttribution>();
    ASSERT_TRUE(me.WaitFor([&] { return me.game.Seen("Login") != nullptr; }, 60));
    SetPlayerNameWebRequest::Send("Wren", {});
    ASSERT_TRUE(me.MenuReady());
    // No second client is started here, so the battle has to get going with this player alone.
    GameMaster::Now()->LoadBattleRelayScene(BattleKind::Relay);
    ASSERT_TRUE(me.WaitFor(BattleRuns, 90));
    EXPECT_TRUE(me.WaitFor([] { return GameplayUI::Now()->OwnSeat().context->gameRunning; }, 60));
  }
  // The block above has ended the first game and its realm, so what is found now must have come
  // from the folder. No name is sent this time, yet the menu has to be reached.
  HomeGame again(folder.path);
  ASSERT_TRUE(again.MenuReady());
  EXPECT_EQ(Session::Now()->player->DisplayName, "Wren");
  EXPECT_EQ(Session::Now()->player->Info.AttributionData.Network, "Friends") << "attribution";
}

}  // namespace
