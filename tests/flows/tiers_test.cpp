// The tier road, when the tier changes outside a battle.
#include "tests/flows/game.h"
#include "ui/kit/buttons.h"
#include "ui/kit/emblems.h"
#include "ui/rewards/tiers/tier_ui.h"

namespace {

// Searches below each scene in turn and returns the first road it finds. An empty reference means
// that there is none, so test the result before dereferencing it.
Ref<TierUI> RoadOf(Game& game) {
  for (const Object* scene : game.Scenes())
    if (const Ref<TierUI> road = scene->FindBelow<TierUI>()) return road;
  return {};
}

TEST(TierFlow, ANewTierWaitsForAnOpenPopupAndIsShownOnce) {
  Game game;
  game.Start();
  game.Tap("Replays");
  game.Record().AddVictoryPoints(game.realm.state.meta, game.realm.state.meta.TierRules[2]);
  // The points went into the record while the popup was open, so the road has its reason to appear
  // from here on and must still hold back.
  game.Sync(), game.Run(3);
  EXPECT_FALSE(RoadOf(game));
  game.PressKey(Key::Back);
  ASSERT_TRUE(game.WaitFor([&] { return bool(RoadOf(game)); }));
  EXPECT_FALSE(RoadOf(game)->seasonResetFooter->Active()) << "the page is not in place yet";
  // The climb from 0 to 2 is shown as one change: tier 1 gets no road of its own.
  EXPECT_EQ(std::pair(RoadOf(game)->formerTier, RoadOf(game)->playerTier), std::pair(std::optional(0), 2));
  game.Run(4), game.Back(), game.Sync(), game.Run(3);
  EXPECT_TRUE(game.MenuIsFree());
  EXPECT_EQ(game.Seen("Tier")->Find<kit::PushButton>()->icon->picture, kit::TierPicture(2));
}

TEST(TierFlow, ASeasonsResultsComeBeforeTheLostTier) {
  Game game({.seasonEndsTonight = true});
  game.SetLevel(6);
  game.Record().Stats.FirstLogin = DateTime::UtcNow() - TimeSpan::Days(9);
  game.Record().AddVictoryPoints(game.realm.state.meta, game.realm.state.meta.TierRules[8]);
  game.Start();
  game.PassMidnight();
  // The limit of 20 rounds ends the test if the road never comes; the assertion below then prints
  // the screen.
  for (int i = 0; i < 20 && !RoadOf(game); ++i, game.Run(2))
    for (const char* button : {"Next", "Continue", "Collect"})
      if (game.CanTap(button)) game.Tap(button);
  ASSERT_TRUE(RoadOf(game)) << game.Screen();
  EXPECT_TRUE(game.Said("Results of season 1"));
  EXPECT_EQ(RoadOf(game)->formerTier, 8);
  game.Run(5);
  EXPECT_TRUE(game.CanTap("Back")) << "nothing covers it";
}

}  // namespace
