/*
 * Checks the reminders left for a player who turns away from the game, and where an opened message
 * leads. Each case changes a copy of the player's record, hands it to the session and takes the
 * focus away, which must fill `waiting`; giving the focus back must empty it.
 */
#include "app/notification_manager.h"
#include "catalogue/runes.h"
#include "core/texts.h"
#include "programs/walk/services_double.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/app/offline_client.h"

namespace {

TEST(Notifications, RemindAbsentPlayers) {
  OfflineClient client;
  // The services take ownership at the reset; this reference only looks in.
  auto& notices = *new TestNotifications;
  client.engine.Use<Services>().notifications.reset(&notices);
  const MetaRuleset& rules = *client.Session().metaRuleset;
  const DateTime now = client.Session().ClientTimeUTC();
  const int chestId = rules.ChestRewardRuleset.ChestRewardsV2[0].ChestId;
  const std::string chest = Localised(rules.GetChestById(chestId)->ChestName + "_Name");
  const ChestSlot resting{.Rarity = chestId},
      opening{.Rarity = chestId, .IsUnlocking = true, .OpenTargetTime = now + TimeSpan::Minutes(10)};
  const struct {
    const char* what;
    std::vector<std::optional<ChestSlot>> chests;
    std::string clan;
    std::vector<std::pair<std::string, double>> reminders;  // with their minutes
    bool rests = false;                                     // the champion chest, and a rune
  } cases[] = {
      {"nothing", {{}, {}}, "", {}},
      {"two chests, none being unlocked", {resting, resting}, "", {{Localised("ForgotUnlock"), 0.5}}},
      {"one of them being unlocked", {resting, opening}, "", {{Localised("ChestUnlocked", chest), 10}}},
      {"a clan that gives cards", {}, "Wrens", {{Localised("DonationRequestAvailable"), 20}}},
      {"a champion chest and a rune",
       {},
       "",
       {{Localised("ChampionChestReady"), 5}, {Localised("RuneReadyNotif", "Long Reign"), 30}},
       true},
  };
  for (const auto& c : cases) {
    auto player = std::make_shared<::Player>(client.Player());
    player->PlayerProgress.CurrentChests = c.chests;
    // The champion chest is announced only at a count of 0, so its time below matters in the last
    // case alone.
    player->ChampionChestCount = !c.rests;
    player->NextChampionChest = now + TimeSpan::Minutes(5);
    // Leaves 30 minutes of the cooldown: the rune was last used that much less than a full
    // cooldown ago.
    const TimeSpan rest = TimeSpan::Minutes(rules.GetRuneRule(RuneId::LongReign)->CooldownMinutes - 30);
    if (c.rests) player->Season.Runes = {{.RuneId = RuneId::LongReign, .Level = 1, .LastUsed = now - rest}};
    player->ClanName = c.clan;
    // Set in every case, but it leads to a reminder only where there is a clan name.
    player->NextDonationRequestTime = now + TimeSpan::Minutes(20);
    client.Session().RefreshRemotePlayer(player);
    client.engine.TellFocus(false);
    ASSERT_EQ(notices.waiting.size(), c.reminders.size()) << c.what;
    size_t i = 0;
    // The reminders of a case must stand in the order of this iteration. The index moves on in the
    // last check, after the text has been compared.
    for (const auto& [id, notice] : notices.waiting) {
      EXPECT_EQ(notice.text, c.reminders[i].first) << c.what;
      EXPECT_NEAR(notice.inSeconds, 60 * c.reminders[i++].second, 2) << c.what;
    }
    client.engine.TellFocus(true);
    EXPECT_TRUE(notices.waiting.empty()) << c.what;
  }
}

TEST(Notifications, OpenedMessagesLeadToTheirPlaceInTheMenu) {
  OfflineClient client;
  auto& notices = *new TestNotifications;
  client.engine.Use<Services>().notifications.reset(&notices);
  NotificationManager::Now()->Initialize();
  notices.open({{"FROM", "us"}, {"NAV", "SHOP:GOLD"}});
  EXPECT_EQ(client.Menu()->ledTo, "SHOP:GOLD");
}

}  // namespace
