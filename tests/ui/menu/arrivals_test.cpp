// Greetings on arrival in the menu.
#include "app/parts/celebration.h"
#include "app/parts/scroll_locks.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "tests/app/offline_client.h"
#include "ui/kit/popup.h"
#include "ui/menu/main_menu_ui.h"
#include "ui/rewards/tiers/tier_ui.h"

namespace {

TEST(Arrivals, ShowOneGreetingAtATime) {
  OfflineClient client("", BuildMainMenu);
  auto& menu = static_cast<MainMenuUI&>(*IMainMenu::Now());
  std::string shown;
  // Makes a greeting that adds its letter to `shown` and opens an empty popup. The letter and the
  // flag are copied, because the menu calls both functions after this one has returned.
  const auto greets = [&](char name, bool onlyAfterBattles) {
    return Arrivals::Greeting{[=](const Arrival& arrival) { return !(onlyAfterBattles && arrival.first); },
                              [&client, &shown, name] {
                                shown += name;
                                kit::OpenPopup(client.engine, kit::AddPopup, kit::PopupLook{});
                              }};
  };
  // 'b' refuses the first arrival, so that one shows "ac". A later arrival starts again with "ab".
  menu.arrivals->greetings = {greets('a', false), greets('b', true), greets('c', false)};
  // The half second after closing gives the next greeting time to open.
  const auto closes = [&] { kit::TopPopup(client.engine)->Close(), client.Run(0.5); };

  menu.arrivals->finishedFirstLoadSequence = false;
  client.engine.Use<ScrollLocks>().Set(true, ScrollLock::VictoryReward);
  menu.OnMenuSceneActivated(true);
  client.Run(0.5);
  EXPECT_EQ(shown, "") << "the rewards of the battle come first";
  client.engine.Use<ScrollLocks>().Clear();
  client.Run(0.5);
  EXPECT_EQ(shown, "a");
  closes();
  EXPECT_EQ(shown, "ac");
  // The last greeting is still open. The sequence counts as finished only once that has been
  // closed too.
  EXPECT_FALSE(menu.arrivals->finishedFirstLoadSequence);
  closes();
  EXPECT_TRUE(menu.arrivals->finishedFirstLoadSequence);

  Session::Now()->player->PlayerProgress.VictoryPoints += 30;
  menu.OnMenuSceneActivated(false);
  client.Run(0.5);
  EXPECT_EQ(shown, "ac") << "the new points still float over the page";
  // The second run lets the points land, so that 'a' appears. Closing it brings 'b'.
  client.Run(1), closes();
  EXPECT_EQ(shown, "acab") << "after a battle";
}

TEST(Arrivals, ATierThatChangesInTheMenuOpensTheRoadInItsTurn) {
  OfflineClient client("", BuildMainMenu);
  client.Run(1);
  // Takes differences, not absolute values, and hands in a changed copy as a new record of the
  // player.
  const auto change = [&](int tiers, int levels) {
    auto player = std::make_shared<Player>(client.Player());
    player->PlayerProgress.Tier += tiers, player->PlayerProgress.Level += levels;
    client.Session().RefreshRemotePlayer(player), client.Run(2);
  };
  const auto road = [&] { return client.engine.scenes.Active().FindBelow<TierUI>(); };

  // Tier and level rise in the same record, so both want to open at once and the level must win.
  change(2, 1);
  ASSERT_TRUE(Celebration::Now() && !road()) << "the road waits for the new level";
  while (Celebration::Now()) Celebration::Now()->Close(), client.Run(1);
  ASSERT_TRUE(road());
  EXPECT_EQ(road()->formerTier, 0);

  // Now the other way round: the road is already open, so the level has to wait.
  change(0, 1);
  EXPECT_FALSE(Celebration::Now()) << "a new level waits for the road";
  road()->Close(), client.Run(1);
  ASSERT_TRUE(Celebration::Now());
  while (Celebration::Now()) Celebration::Now()->Close(), client.Run(1);
  EXPECT_FALSE(road());

  // A lost tier opens the road as well. The former tier is 2, from the first change.
  change(-1, 0);
  ASSERT_TRUE(road());
  EXPECT_EQ(road()->formerTier, 2);
}

}  // namespace
