#include "ui/clans/chest/chest_banner.h"

#include "shared_data/player/player.h"
#include "shared_data/rules/clan.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/app/offline_client.h"
#include "ui/clans/clan_page.h"

namespace {

TEST(ChestBanner, IsShownWhileThereIsSomethingToDo) {
  OfflineClient client;
  Session& session = client.Session();
  const DateTime now = session.ClientTimeUTC();
  const int level = Rules().clanRuleset.clanChestProgress.at(0);
  const struct {
    const char* what;
    double endsIn, came;  // days
    int shields;
    bool stands, opens;
  } cases[] = {
      {"being filled", 1, -30, level, true, false},
      {"being filled, but the player joined later", 1, -1, level, false, false},
      {"not filled", -1, -30, 0, false, false},
      {"ready", -1, -30, level, true, true},
      {"ready, but the player joined later", -1, -1, level, false, false},
  };
  for (const auto& c : cases) {
    session.playerClan = std::make_shared<Clan>();
    session.playerClan->ChestEndTime = now + TimeSpan::Days(c.endsIn);
    session.playerClan->ChestNextResetTime = now + TimeSpan::Days(3);
    session.playerClan->ClanChestProgress["bo"] = c.shields;
    session.player->ClanJoinDate = now + TimeSpan::Days(c.came);
    const Ref<ChestBanner> banner = client.Root().Make([](Site at) { return BuildChestBanner(at, 0, {}); });
    client.Run(0.5);
    EXPECT_EQ(banner->Room() > 0, c.stands) << c.what;
    EXPECT_EQ(c.stands && banner->open->object.Active(), c.opens) << c.what;

    banner->Toggle();
    client.Run(0.5);
    session.changed.Raise();
    EXPECT_EQ(banner->Room() > 0, !c.stands) << "toggled: " << c.what;
    banner->object.Destroy();
  }
}

}  // namespace
