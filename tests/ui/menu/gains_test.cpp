// What a player gains, from the reply to the last thing he sees of it.
#include "app/parts/scroll_locks.h"
#include "catalogue/cards.h"
#include "replies/reward_payloads.h"
#include "tests/app/offline_client.h"
#include "ui/menu/main_menu_ui.h"
#include "ui/rewards/chests/chest_popup_ui.h"

namespace {

struct MenuClient : OfflineClient {
  MenuClient() : OfflineClient("", BuildMainMenu) { Run(0.5); }
  MainMenuUI& Menu() const { return static_cast<MainMenuUI&>(*IMainMenu::Now()); }
  ChestPopupUI& Reveal() const { return *ChestPopupUI::Now(); }
  bool PagesHeld() { return engine.Use<ScrollLocks>().Any(); }
  bool shown = false;
  Gain Deal() {
    return {.gold = 30, .cards = {{.CardId = CardId::Swordsman, .Quantity = 2}}, .shown = [this] { shown = true; }};
  }
};

TEST(Gains, FlyThenAreRevealedAndTheNewLevelComesLast) {
  MenuClient client;
  Session& session = client.Session();
  EXPECT_FALSE(client.PagesHeld());
  session.gained.Raise(client.Deal());
  session.levelUpPending = true;
  client.Run(0.5);
  EXPECT_FALSE(client.Reveal().IsDisplayed()) << "the coins still fly";
  EXPECT_TRUE(client.PagesHeld());
  client.Run(2);
  EXPECT_TRUE(client.Reveal().IsDisplayed());
  EXPECT_TRUE(client.PagesHeld());
  EXPECT_TRUE(session.levelUpPending && !client.shown);
  for (int tap = 0; tap < 3; ++tap) client.Tap(client.Menu().rect), client.Run(1);
  EXPECT_TRUE(client.shown);
  EXPECT_FALSE(session.levelUpPending);
  EXPECT_FALSE(client.PagesHeld());
}

TEST(Gains, WaitForAPlayerWhoFights) {
  MenuClient client;
  client.Menu().SetShown(false);
  client.Session().gained.Raise(client.Deal());
  client.Run(3);
  EXPECT_FALSE(client.Reveal().IsDisplayed());
  client.Menu().SetShown(true);
  client.Run(3);
  EXPECT_TRUE(client.Reveal().IsDisplayed());
}

// What a challenge gives once is shown after the battle's own reward, and is then his to spend.
TEST(Gains, OfAChallengeAreHandedOutInTheMenu) {
  MenuClient client;
  const auto gold = [&] { return client.engine.Use<kit::Purse>().Has(kit::Currency::Gold); };
  const auto before = gold();
  client.Menu().SetShown(false);
  ChestOpenPayload chest;
  chest.Reward.emplace().Gold = 100;
  GenericRewardPayload reward;
  reward.ChestPayloads = {chest};
  client.Session().oneTimeReward = std::make_shared<const GenericRewardPayload>(reward);
  client.Session().changed.Raise();
  EXPECT_EQ(gold(), before - 100);
  client.Menu().SetShown(true);
  client.Run(3);
  EXPECT_TRUE(client.Reveal().IsDisplayed());
  EXPECT_EQ(gold(), before);
}

}  // namespace
