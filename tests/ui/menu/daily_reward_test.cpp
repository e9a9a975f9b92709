// The gift of the day.
#include "catalogue/cards.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/app/offline_client.h"
#include "ui/kit/popup.h"
#include "ui/menu/main_menu_ui.h"
#include "ui/rewards/gifts/gifts.h"

namespace {

TEST(DailyReward, IsOfferedUntilCollectedAndCanBeClosedWithoutAReply) {
  OfflineClient client("", BuildMainMenu);
  Session& session = client.Session();
  // A chest that the rules do not know, as a newer server might send. It is left out of the gifts
  // below, and the others still appear.
  const int newer = 9999;
  session.player->Inbox.AddDailyLoginBonusMessage(
      *session.metaRuleset, session.ClientTimeUTC(), 500, 20,
      ChestAndCardAwards{std::vector{session.metaRuleset->GetChestIDByName("Golden"), newer}, std::vector{0},
                         std::vector<int>{CardId::Swordsman}, std::vector{10}}
          .ToString(),
      30, 40, 6);
  std::string gifts;
  for (const Gift& gift : GiftsOf(session.player->Inbox.entries[0])) gifts += gift.InWords() + ", ";
  // The gifts have an order of their own, not that of the arguments: chests and cards come first
  // and gold last.
  EXPECT_EQ(gifts, "Golden Chest, 10 × Swordsman, 20 Gems, 40 Rune points, 30 Dust, 500 Gold, ");
  session.player->PlayerProgress.Tier = 4;
  // The tier is read from the player when the gifts are listed, not from the message. It is set
  // back to 0 before the menu opens.
  EXPECT_EQ(GiftsOfNextDay(session.player->Inbox.entries[0]).at(0).tier, 4) << "filled for the player's tier";
  session.player->PlayerProgress.Tier = 0;

  const auto popup = [&] { return kit::TopPopup(client.engine); };
  IMainMenu::Now()->OnMenuSceneActivated(true);
  client.Run(1);
  ASSERT_TRUE(popup());
  kit::BackKey::Press(client.engine), client.Run(0.5);
  ASSERT_TRUE(popup()) << "it cannot be closed by accident";
  client.Tap(*popup()->object.FindObject("Collect")->AsRect());
  // Without a server no reply comes. After the tap on "Collect" the back key works, so the player
  // is not stuck.
  client.Run(0.5), kit::BackKey::Press(client.engine), client.Run(0.5);
  EXPECT_FALSE(popup());
  IMainMenu::Now()->OnMenuSceneActivated(false);
  client.Run(2.5);
  // The gift was never confirmed as collected, so the next arrival offers it again.
  EXPECT_TRUE(popup());
}

}  // namespace
