/*
 * Checks how long a replay counts as watched, by writing the stored record directly.
 */
#include "app/replays.h"

#include "shared_data/rules/meta_ruleset.h"
#include "tests/app/offline_client.h"

namespace {

TEST(Replays, AreRememberedForAWeek) {
  OfflineClient client;
  Preferences& store = client.Session().TheStore();
  const auto daysAgo = [&](double days) { return (client.Session().ClientTimeUTC() - TimeSpan::Days(days)).Write(); };
  // Eight and six days lie on either side of the week. Reading still finds both; only the next
  // Watch drops the older one.
  store.Set("viewedBattles", R"({"old":")" + daysAgo(8) + R"(","new":")" + daysAgo(6) + "\"}");
  EXPECT_TRUE(Replays::Watched("old") && Replays::Watched("new") && !Replays::Watched("now"));
  Replays::Watch(client.engine, "now", 0);
  EXPECT_TRUE(!Replays::Watched("old") && Replays::Watched("new") && Replays::Watched("now"));
  // An unreadable record counts as empty.
  store.Set("viewedBattles", "of no use");
  EXPECT_FALSE(Replays::Watched("now"));
}

}  // namespace
