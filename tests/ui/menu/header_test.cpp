/*
 * Tests the counters at the top of the menu against a player whose progress is changed in memory.
 * The fixture puts a header and its animation component into an offline client. The tests write to
 * the player's progress, then tell the component what to animate or hold back, and let frames or
 * seconds pass before reading what is shown.
 */
#include "core/format.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/app/offline_client.h"
#include "ui/menu/header_stat_animation_ui.h"

namespace {

// The component is given its header by hand, and this has to happen before the first refresh or
// frame.
struct HeaderClient : OfflineClient {
  HeaderClient() {
    header = Root().Make([](Site at) { return kit::AddHeader(at, {}); });
    stats = header->object.AddComponent<HeaderStatAnimationUI>();
    stats->header = header;
  }
  // Reads the number on the counter and not the player's gold, so a gain that is still on its way
  // can be told from one that has landed.
  int64_t Gold() const { return header->gold->amount->value; }
  Ref<kit::Header> header;
  Ref<HeaderStatAnimationUI> stats;
};

TEST(Header, CountsGainsWhenTheyHaveLanded) {
  HeaderClient client;
  PlayerProgress& has = client.Session().player->PlayerProgress;
  has.Gold = 1000;
  client.stats->RefreshHeaderStats(), client.Frame();
  EXPECT_EQ(client.Gold(), 1000);
  has.Gold += 300;
  bool ended = false;
  // The player's gold is 1300 already. The refresh below must not give that away: the counter
  // still says 1000 after 0.3 seconds and reaches 1300 by 1.5.
  client.stats->AnimateRewards({.gold = 300}, [&] { ended = true; });
  client.stats->RefreshHeaderStats(), client.Run(0.3);
  EXPECT_EQ(client.Gold(), 1000);
  client.Run(1.2);
  EXPECT_EQ(client.Gold(), 1300);
  EXPECT_TRUE(ended);

  // Holding back 70 shows 1300 - 70 = 1230. Removing an equal entry brings back 1300, while
  // removing 80 matches nothing and leaves the 70 in force for the steps after the loop.
  for (const int shown : {70, 80}) {  // held back until a screen has shown it; 80 was never held back
    client.stats->AddDiff({kit::Currency::Gold, 70}), client.Run(1);
    EXPECT_EQ(client.Gold(), 1230);
    client.stats->RemoveDiff({kit::Currency::Gold, shown}), client.Run(1);
    EXPECT_EQ(client.Gold(), shown == 70 ? 1300 : 1230);
  }

  client.stats->Destroy();  // the next menu must not hold back these 70 for ever
  client.Frame();
  client.stats = client.header->object.AddComponent<HeaderStatAnimationUI>();
  client.stats->header = client.header, client.stats->RefreshHeaderStats(), client.Run(1);
  EXPECT_EQ(client.Gold(), 1300);

  ended = false;  // nothing waits for dust
  // No frame runs before the check, so the callback has to be called within AnimateRewards itself.
  client.stats->AnimateRewards({.dust = 5}, [&] { ended = true; });
  EXPECT_TRUE(ended);
}

TEST(Header, CountersStayAsLongAsSomethingArrives) {
  HeaderClient client;
  const auto dustIsSeen = [&] {
    const Ref<kit::PurseView> purse = client.header->rect.ParentRect()->FindBelow<kit::PurseView>();
    for (const Ref<kit::PurseView>& each : client.header->rect.ParentRect()->FindAllBelow<kit::PurseView>())
      if (each->currency == kit::Currency::Dust)
        return each->rect.ScreenMiddle().y < client.engine.interface.screen.size.y - kit::HeaderHeight;
    return false;
  };
  // The second gain starts 1.8 seconds after the first, while the counter is still out, and must
  // keep it there for as long again.
  for (int gain = 0; gain < 2; ++gain) {
    client.stats->AnimateRewards({.dust = 5}, {});
    client.Run(1.8);
    EXPECT_TRUE(dustIsSeen()) << gain;
  }
  client.Run(2);
  EXPECT_FALSE(dustIsSeen());
}

TEST(Header, PendingExperienceCanReachBackIntoThePreviousLevel) {
  HeaderClient client;
  const std::vector<int>& need = Session::Now()->metaRuleset->ProgressionRules;
  PlayerProgress& has = client.Session().player->PlayerProgress;
  has.Level = 3, has.Experience = 20;
  EXPECT_EQ(client.stats->XpText(), Format("Level 4: 20 of {0} experience", need[3]));
  // 20 - 50 is -30, so the text goes back one level and shows 30 less than that level needs. Level
  // counts from zero and the text from one.
  client.stats->AddXPDiff(50);
  EXPECT_EQ(client.stats->XpText(), Format("Level 3: {0} of {1} experience", need[2] - 30, need[2]));
  // The 50 are still held back, but 70 - 50 = 20 stays within this level.
  has.Level = 19, has.Experience = 70;
  EXPECT_EQ(client.stats->XpText(), "Level 20: Complete");
}

}  // namespace
