// The shop, the special offers, and ways to win gems.
#include "app/screens.h"
#include "catalogue/cards.h"
#include "tests/flows/game.h"
#include "ui/kit/page.h"
#include "ui/menu/shop/offer_carousel_ui.h"

namespace {

// Greetings and votes may come before the offer, so they are tapped away for up to 20 rounds of a
// second each. The assertion at the end leaves only this helper, and the calling test goes on.
void WaitForLaunchOffer(Game& game) {
  for (int i = 0; i < 20 && !game.WaitFor([&] { return game.CanTap("Buy"); }, 1); ++i)
    for (const char* button : {"Continue", "No vote"})
      if (game.CanTap(button)) game.Tap(button);
  ASSERT_TRUE(game.CanTap("Buy")) << game.Screen();
}

TEST(ShopFlow, TheLaunchOfferIsBoughtAsSoonAsThereAreEnoughGems) {
  Game game;
  game.SetLevel(3);
  // A reference into the server's record, which stays valid through the restart below.
  PlayerProgress& has = game.Record().PlayerProgress;
  // The offer costs 80 gems, so 79 leave one missing. With 87 it can be bought and 7 remain.
  has.Gems = 79;
  game.Launch();
  WaitForLaunchOffer(game);
  game.Tap("Buy");
  EXPECT_TRUE(game.Shows("1 more needed"));
  game.Tap("Win gems"), game.Run(2);
  EXPECT_FALSE(game.CanTap("Buy")) << "it has made way for the shop";
  EXPECT_EQ(IMainMenu::Now()->currentTierPage, kit::Tab::Shop);

  has.Gems = 87;
  // The offer that was left without buying comes again at the next start.
  game.Restart();
  WaitForLaunchOffer(game);
  game.Tap("Buy");
  EXPECT_TRUE(game.Shows("New")) << "the first golem";
  game.CloseAll();
  EXPECT_EQ(has.Gems, 7);
  EXPECT_EQ(game.Record().GetCardById(CardId::TolvarkGolem)->Quantity, 1);
  EXPECT_TRUE(game.Said("Universal Common"));
  // The client's copy must equal the server's record in every written field, not just in the gems
  // and the card checked above.
  EXPECT_EQ(WriteJson(Mine()), WriteJson(game.Record()));
}

// It opens by itself, perhaps just as the player taps something on the home page.
TEST(ShopFlow, TheLaunchOffersPriceCoversNothingThatCanBeTapped) {
  // Tall, narrow and wide screens, since the layout decides what lies beneath the price.
  for (const Vec2 screen : {Vec2{720, 1280}, {1080, 2400}, {768, 1024}, {1280, 800}, {1920, 1080}}) {
    Game game({.screen = screen});
    game.SetLevel(3);
    game.Launch();
    WaitForLaunchOffer(game);
    const Rect& price = *game.Seen("Buy");
    // Nine places on the button: its corners, the middles of its edges and its centre. They are
    // worked out as screen positions before the offer closes, because the button is gone
    // afterwards.
    std::vector<Vec2> places;
    for (const float x : {0.0f, 0.5f, 1.0f})
      for (const float y : {0.0f, 0.5f, 1.0f})
        places.push_back(price.ToScreen() * (price.Area().min + price.Area().Size() * Vec2{x, y}));
    game.CloseAll();
    for (const Vec2 place : places) {
      // The half second lets anything opened by the tap appear before the page is checked.
      game.Tap(place), game.Run(0.5);
      EXPECT_TRUE(game.MenuIsFree() && IMainMenu::Now()->currentTierPage == kit::Tab::Battle)
          << place.x << ", " << place.y << " of " << screen.x << " x " << screen.y;
    }
  }
}

TEST(ShopFlow, SellsEachChestInItsPlace) {
  Game game;
  PlayerProgress& has = game.Record().PlayerProgress;
  // The heroic chests are offered from this tier on.
  has.Tier = has.HighestTier = game.realm.state.meta.StoreRules.MinimumHeroicOfferTier;
  has.Gems = 10'000;
  game.Start();
  // Opens the shop from one of the purses, buys a chest there and checks that it cost exactly the
  // price in the rules.
  const auto buys = [&](const char* chest, const char* purse) {
    const int price = has.GetChestCost(game.realm.state.meta, game.realm.state.meta.GetChestIDByName(chest));
    // Read before the purchase. The server's record changes under the reference, so the old amount
    // has to be copied.
    const int gems = has.Gems;
    game.Tap("More", purse);
    const Ref<OfferCarouselUI> offers = game.client.engine.scenes.Active().FindBelow<OfferCarouselUI>();
    // Waits until the offers have turned by themselves, so the chest must be found and bought from
    // a carousel that has already moved.
    EXPECT_TRUE(game.WaitFor([&] { return offers->object.FindBelow<Pager>()->PageIndex() > 0; })) << "offers turn";
    game.Tap(Localised(std::string(chest) + "_Name")), game.Tap(std::to_string(price));
    game.CloseAll();
    EXPECT_EQ(has.Gems, gems - price) << chest;
  };
  buys("GrandHeroic", "Coin");
  buys("Heroic", "Gem");
}

TEST(ShopFlow, TellsWhichGemsCanStillBeWonAndWhen) {
  const std::string daily = "[Crown] Daily reward Day 2 [Gem] up to 5";
  const struct {
    int level, daysBefore;  // the second day's gift is gems, the seventh's a chest
    // Rewards already claimed leave the sum: 60 gems without any, and 20 once the expert challenge
    // is claimed.
    std::vector<std::string> claimed;
    std::string challenges;
  } cases[] = {
      {6, -1, {}, "[Cup] Challenges [Gem] up to 60"},
      {2, 5, {}, "[Cup] Challenges Opens at level 5 [Gem] up to 60"},
      {6, 5, {"CHALLENGE_EXPERT-->12"}, "[Cup] Challenges [Gem] up to 20"},
      {6, 5, {"CHALLENGE_EXPERT-->12", "CHALLENGE_EQUALARMS-->6"}, "[Cup] Challenges Starts in 47d [Gem] up to 30"}};
  for (const auto& c : cases) {
    Game game;
    game.SetLevel(c.level);
    // A login yesterday lets the run of days go on. With a longer gap the count set below would
    // not be the one that matters.
    game.Record().Stats.LastLogin = DateTime::UtcNow() - TimeSpan::Days(1);
    game.Record().Stats.ConsecutiveDaysLoggedIn = c.daysBefore;
    game.Record().ChallengeHistory.ClaimedChallengeRewards = c.claimed;
    game.Start();
    game.Tap("Shop");
    EXPECT_TRUE(game.ShowsRow(c.challenges));
    // Checked both ways: the daily row must be there in the first case and must be missing where
    // the next gift is not gems.
    EXPECT_EQ(bool(game.ShowsRow(daily)), c.daysBefore < 0);
  }
}

}  // namespace
