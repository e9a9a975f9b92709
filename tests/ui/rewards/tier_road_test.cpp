// The road of tiers shows how a player is promoted and demoted.
#include "app/parts/scroll_locks.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/app/offline_client.h"
#include "ui/kit/popup.h"
#include "ui/kit/words.h"
#include "ui/rewards/tiers/tier_ui.h"

namespace {

// The player already has tier 2, but the road is opened with 1 as the former tier. It therefore
// starts in the colours of tier 1 and turns tier 2 to colour during the frames that follow.
TEST(TierRoad, ColoursANewTierWhileThePlayerWatches) {
  OfflineClient client;
  client.Session().player->PlayerProgress.Tier = 2;
  const Ref<TierUI> road = kit::OpenPopup(client.engine, BuildTierRoad, std::optional<int>(1));
  client.Run(0.3);
  // The entries run from the highest tier down: tier 17 has index 0, and tier 2 has index 17 - 2 =
  // 15. Shield and card must agree, so either both are in colour or neither is.
  const auto reached = [&](int tier) {
    const TierEntryUI& entry = road->tierEntries[size_t(17 - tier)];
    const bool shield = entry.pictures[0]->material != "grey";
    EXPECT_EQ(shield, entry.cards[0]->tile->state.found == kit::Found::Owned) << tier;
    return shield;
  };
  EXPECT_EQ(road->tierEntries.size(), 18u);
  EXPECT_EQ(road->seasonResetMarkers[0].marker->FindAllBelow<Label>().back()->Text(),
            kit::Grouped(Rules().TierResetRules.back()))
      << "the points that the season's end leaves";
  EXPECT_NE(road->footerPoints->Text(), "0");
  EXPECT_TRUE(reached(1));
  EXPECT_FALSE(reached(2)) << "not yet";
  EXPECT_FALSE(reached(3));
  // Locks follow the tier the player has now: tier 2 has no active lock although it is still grey
  // at this point.
  for (const TierEntryUI& entry : road->tierEntries)
    EXPECT_EQ(entry.lock && entry.lock->object.Active(), entry.tier > 2) << entry.tier;
  const float before = road->scroll->Position().y;
  client.Run(5);
  EXPECT_TRUE(reached(2));
  EXPECT_GT(road->scroll->Position().y, before);
  // The lock on scrolling outlasts the animation and goes only when the road is closed.
  EXPECT_TRUE(client.engine.Use<ScrollLocks>().Any());
  road->Close(), client.Frame();
  EXPECT_FALSE(client.engine.Use<ScrollLocks>().Any());
}

TEST(TierRoad, GreysLostTiers) {
  const struct { int former, now; } falls[] = {{3, 1}, {2, 2}, {17, 17}};
  for (const auto& fall : falls) {
    OfflineClient client;
    client.Session().player->PlayerProgress.Tier = fall.now;
    const Ref<TierUI> road = kit::OpenPopup(client.engine, BuildTierRoad, std::optional<int>(fall.former));
    // The search goes from the top down, so the first entry that is not grey is the highest one
    // reached.
    const auto reached = [&] {  // the highest one in colour
      const auto isGrey = [](const TierEntryUI& entry) { return entry.pictures[0]->material == "grey"; };
      return std::ranges::find_if_not(road->tierEntries, isGrey)->tier;
    };
    EXPECT_EQ(reached(), fall.former);
    client.Run(6);
    EXPECT_EQ(reached(), fall.now);
  }
}

TEST(TierRoad, CardsThatAreNotReleasedAreNotInChestsYet) {
  for (const bool released : {true, false}) {
    OfflineClient client;
    client.Session().player->PlayerProgress.Tier = 2, client.Session().player->PlayerProgress.Cards.clear();
    // The rules are copied, changed and then swapped in as a whole, so other holders of the old
    // ones see no change.
    auto rules = std::make_shared<MetaRuleset>(*client.Session().metaRuleset);
    for (MetaCardRule& card : rules->Cards)
      if (card.AvailableTier == 2 && !released) card.ReleaseDate = client.Session().ClientTimeUTC() + TimeSpan::Days(1);
    client.Session().metaRuleset = rules;
    // The player stands 37 points below TierRules[3], which is the number the label must name
    // while the cards of tier 2 are unreleased.
    client.Session().player->PlayerProgress.VictoryPoints = rules->TierRules[3] - 37;
    const Ref<TierUI> road = kit::OpenPopup(client.engine, BuildTierRoad, std::optional<int>(1));
    const auto says = [&](const Ref<Label>& text) {
      return text->Text() == (released ? "Now in chests" : "Points to go: 37");
    };
    EXPECT_TRUE(std::ranges::any_of(road->object.FindAllBelow<Label>(), says)) << released;
  }
}

}  // namespace
