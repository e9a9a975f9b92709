/*
 * Puts a clan's chest into five situations and checks whether the banner stands open, whether it
 * offers to open the chest, whether shields are taken and which level the page previews. The cases
 * share one session and one page, but each gets a new clan and a new banner. The clan is put into
 * the session before the banner is built.
 */
#include "ui/clans/chest/chest_banner.h"

#include "shared_data/player/player.h"
#include "shared_data/rules/clan.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/app/offline_client.h"
#include "ui/clans/chest/chest_state.h"
#include "ui/clans/clan_page.h"

namespace {

TEST(ChestBanner, IsShownWhileThereIsSomethingToDo) {
  OfflineClient client;
  Session& session = client.Session();
  const DateTime now = session.ClientTimeUTC();
  const int level = Rules().clanRuleset.clanChestProgress.at(0);
  const struct {
    const char* what;
    // Counted from now, so a negative number lies in the past.
    double endsIn, came;  // days
    int shields;
    bool stands, opens, takesShields;
    int sheet;  // the level whose contents are shown, from 0
  } cases[] = {
      {"being filled", 1, -30, level, true, false, true, 1},
      {"being filled, but the player joined later", 1, -1, level, false, false, false, 1},
      {"not filled", -1, -30, 0, false, false, false, 0},
      {"ready", -1, -30, level, true, true, false, 0},
      {"ready, but the player joined later", -1, -1, level, false, false, false, 0},
  };
  const Ref<ClanPage> page = client.Root().Make(BuildClanPage);
  int sheet = -1;
  const Subscription previews = page->previewsChest.Subscribe([&](int shown) { sheet = shown; });
  for (const auto& c : cases) {
    session.playerClan = std::make_shared<Clan>();
    session.playerClan->ChestEndTime = now + TimeSpan::Days(c.endsIn);
    session.playerClan->ChestNextResetTime = now + TimeSpan::Days(3);
    session.playerClan->ClanChestProgress["bo"] = c.shields;
    session.player->ClanJoinDate = now + TimeSpan::Days(c.came);
    const Ref<ChestBanner> banner = client.Root().Make([](Site at) { return BuildChestBanner(at, 0, {}); });
    client.Run(0.5);
    EXPECT_EQ(banner->Room() > 0, c.stands) << c.what;
    // The button is looked at only where the banner should stand.
    EXPECT_EQ(c.stands && banner->open->object.Active(), c.opens) << c.what;
    EXPECT_EQ(ChestState::Now().takesShields, c.takesShields) << c.what;
    page->PreviewChest();
    EXPECT_EQ(sheet, c.sheet) << c.what;

    // The player's own choice has to outlast a change of the session, which would otherwise put
    // the banner back.
    banner->Toggle();
    client.Run(0.5);
    session.changed.Raise();
    EXPECT_EQ(banner->Room() > 0, !c.stands) << "toggled: " << c.what;
    banner->object.Destroy();
  }
}

}  // namespace
