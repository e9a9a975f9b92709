/*
 * Tests the battle screen, built alone in an offline client: the arrows between kingdoms, the
 * loading of kingdom art and the hints about chests. The tests change the session's player,
 * refresh the screen and then look at its parts or at the popup on top.
 */
#include "art/kingdoms.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/app/offline_client.h"
#include "ui/menu/battle_screen_ui.h"

namespace {

struct HomePage : OfflineClient {
  // The screen is refreshed once before its first frame, so each test starts from a filled page.
  HomePage() : home(Root().Make(BuildBattleScreen)) { home->RefreshUI(), Frame(); }
  Ref<BattleScreenUI> home;
};

TEST(HomePage, ArrowsCycleThroughTheAwardedKingdoms) {
  using enum KingdomId;
  HomePage client;
  // Each case names the awarded kingdoms, the current one, the direction and the expected result.
  // Steps wrap round at both ends, and a current kingdom outside the list moves as if it were the
  // first entry: Woodlands leads forward to Necropolis.
  const struct {
    const char* what;
    std::vector<KingdomId> awarded;
    KingdomId now;
    bool forward;
    KingdomId then;
  } cases[] = {{"forward", {AncientRuins, Necropolis, Volcano}, AncientRuins, true, Necropolis},
               {"from the last to the first", {AncientRuins, Necropolis, Volcano}, Volcano, true, AncientRuins},
               {"from the first to the last", {AncientRuins, Necropolis, Volcano}, AncientRuins, false, Volcano},
               {"from one that was not awarded", {AncientRuins, Necropolis}, Woodlands, true, Necropolis},
               {"with only one", {Desert}, Desert, true, Desert}};
  for (const auto& c : cases) {
    ::Player& player = *client.Session().player;  // a new one after each change
    player.PlayerProgress.AwardedKingdoms = c.awarded, player.CurrentKingdom = c.now;
    client.home->RefreshUI();
    // Called directly, so it runs even where the arrows cannot be pressed. With one kingdom it
    // must stay where it is.
    client.home->ChangeKingdom(c.forward), client.Frame();
    EXPECT_EQ(client.Player().CurrentKingdom, c.then) << c.what;
    EXPECT_EQ(client.home->parts.kingdomButtons[0]->interactable, c.awarded.size() > 1) << c.what;
  }
}

TEST(HomePage, LoadsTheOtherKingdomsEvenAfterAnEarlyBattle) {
  HomePage client;
  Object& table = client.home->parts.table->object;
  // Switching the table off this early interrupts its loading, which has to resume once it is
  // active again.
  table.SetActive(false), client.Frame();
  table.SetActive(true), client.Run(0.5);
  EXPECT_EQ(table.FindObject("Other kingdoms")->ChildCount(), 2 * (art::KingdomCount - 1))
      << "island and castle of each";
}

TEST(HomePage, ExplainsChestsAndWarnsWhenAllSlotsAreFull) {
  HomePage client;
  auto& chests = client.Session().player->PlayerProgress.CurrentChests;
  // Refreshes first, because the hint follows the chests only when the page is refreshed.
  const auto suggestsChest = [&] { return client.home->RefreshUI(), client.home->parts.startsChest->Active(); };
  const auto warns = [&] { return client.home->TryStartBattle(), bool(kit::TopPopup(client.engine)); };
  chests.assign(4, std::nullopt);
  EXPECT_FALSE(suggestsChest());
  chests[0] = ChestSlot{.Rarity = 1};
  EXPECT_TRUE(suggestsChest());
  // The refresh in the next check sees a chest being unlocked. That is remembered, so the same
  // waiting chest no longer brings up the hint afterwards.
  chests[0]->IsUnlocking = true;
  EXPECT_FALSE(suggestsChest());
  chests[0]->IsUnlocking = false;
  EXPECT_FALSE(suggestsChest()) << "the player has started one before";
  chests.assign(4, ChestSlot{.Rarity = 1});
  EXPECT_TRUE(suggestsChest()) << "the next victory would win none";

  // Two rounds show that the warning is not limited to the first attempt. Each popup is closed and
  // given time to go, so that the next one found is new.
  for (int battle = 0; battle < 2; ++battle) {
    EXPECT_TRUE(warns());
    kit::TopPopup(client.engine)->Close(), client.Run(0.5);
  }
  chests[3].reset();
  EXPECT_FALSE(warns());
  EXPECT_EQ(client.home->Landing().chest, client.home->parts.chests[3]->parts.chestParent) << "the only free slot";
}

}  // namespace
