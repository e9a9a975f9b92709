// The card of the day, the vote and the shop's deals, also while the day turns.
#include "app/sprite_manager.h"
#include "shared_data/rules/battle_ruleset.h"
#include "tests/flows/game.h"

namespace {

// Plays a client against a realm held in the same process and carries both over midnight. The
// tests set the hour at which the game starts, bring a popup or the shop onto the screen, then let
// the day turn. They compare what the screen shows with the realm's calendar and the player's
// record. LateEvening leaves three minutes for getting there while it is still the old day.
constexpr TimeSpan LateEvening = TimeSpan::Minutes(23 * 60 + 57);

const std::string& CardName(int card) { return SpriteManager::CardOf(card).name; }

void ComeToTheVote(Game& game) {
  game.SetLevel(3);
  game.Start();
  game.Tap("Battle", "Home");
  game.EndBattle(Ending::Draw);
  game.Tap("Continue");
  ASSERT_TRUE(game.Shows("No vote", 20));
  EXPECT_TRUE(game.Says(Localised("CardVoteInfo", Session::Now()->battleRuleset->MatchRuleset.CardOfTheDayLevelBoost)));
}

TEST(MidnightFlow, TheVotedCardIsPresentedOnTheNextDay) {
  Game game;
  ComeToTheVote(game);
  const Calendar& calendar = game.realm.state.calendar;
  const int chosen = calendar.candidates[2];
  // The card's name gives the column and "Vote" gives the row, so the tap lands on the button
  // under this card.
  game.Tap(Vec2{game.Reach(CardName(chosen)).x, game.Reach("Vote").y});
  ASSERT_TRUE(game.WaitFor([&] { return game.MenuIsFree(); }));
  // A vote is kept as the candidate's place in the list, here 2, and not as the card's id.
  EXPECT_EQ(calendar.votes.at(game.Record().PublicProfileID), 2);

  game.Tap("Card of the day");  // and it stays open
  game.Suspend(45);
  game.PassMidnight();
  EXPECT_EQ(calendar.cardOfTheDay, chosen);
  EXPECT_TRUE(game.Shows(CardName(chosen)));
  EXPECT_TRUE(game.Shows("23h 59m"));
  game.Tap("Continue");
  EXPECT_TRUE(game.WaitFor([&] { return game.MenuIsFree(); }));
}

TEST(MidnightFlow, AnOpenVoteEndsWithItsDayEvenUnderAFinger) {
  Game game({.timeOfDay = LateEvening});
  ComeToTheVote(game);
  // The place is remembered because the button may be gone when the finger lifts.
  const Vec2 button = game.Reach("Vote");
  game.Press(button);
  game.PassMidnight();
  game.Release(button), game.Run(1);
  EXPECT_FALSE(game.Says("Which card tomorrow?"));
  EXPECT_EQ(game.Calls("cardoftheday"), 0);
}

TEST(MidnightFlow, TheNewDayArrivesOverABadLine) {
  Game game({.timeOfDay = LateEvening});
  game.Forgive("getcardoftheday");
  game.SetLevel(3);
  game.Start();
  game.Tap("Shop");
  // Set up before midnight, so that the first requests of the new day run into these failures and
  // the client has to ask again.
  game.Fail("getcardoftheday"), game.Lose("getcardoftheday"), game.Lose("fetchstorecontents");
  game.PassMidnight();
  EXPECT_TRUE(game.Shows("Card of the day"));
  EXPECT_TRUE(game.Shows(CardName(game.realm.state.calendar.cardOfTheDay)));
  game.Tap("Continue");
  EXPECT_EQ(Mine().StoreContents.RotationCount, 2);
  game.Tap("Free", "Tile"), game.Tap("Free");
  EXPECT_TRUE(game.Record().StoreContents.DailyDeals[0].Purchased);
}

TEST(MidnightFlow, CountdownsAreRightAfterTheComputerHasSlept) {
  Game game({.timeOfDay = TimeSpan::Hours(12)});
  game.SetLevel(3);
  game.Start();
  game.Tap("Card of the day");
  constexpr double NextPing = 35;
  // The moves add up: at 12:00 there are 11h 59m left, at 17:00 6h 59m, and back at 15:00 8h 59m.
  // Nine hours more then reach midnight.
  for (const auto& [hours, left] : {std::pair(0, "11h"), {5, "6h"}, {-2, "8h"}}) {
    game.time.MoveClock(TimeSpan::Hours(hours));
    EXPECT_TRUE(game.Shows(left, NextPing)) << hours;
  }
  game.time.MoveClock(TimeSpan::Hours(9));
  game.Run(NextPing);
  EXPECT_TRUE(game.Shows(CardName(game.realm.state.calendar.cardOfTheDay)));
  EXPECT_TRUE(game.Shows("23h"));
}

TEST(MidnightFlow, OffersEndAndBeginWithTheDay) {
  Game game({.timeOfDay = LateEvening});
  game.Record().Stats.FirstLogin = DateTime::UtcNow() - TimeSpan::Days(6);  // new ones come each week
  game.Start();
  EXPECT_TRUE(Mine().OfferState.CurrentOffers.empty());
  game.Tap("Shop");
  EXPECT_TRUE(game.Shows("2m 30s", 60));  // it changes every second
  game.PassMidnight();
  ASSERT_TRUE(game.WaitFor([&] { return game.CanTap("Offer"); }));
  game.Tap("Offer");
  // Only the server's record changes, so the client still shows the offer and the refusal has to
  // come from the server.
  game.Record().Stats.FirstLogin = DateTime::UtcNow() - TimeSpan::Days(6);  // over, before the client knows
  const PlayerProgress before = game.Record().PlayerProgress;
  game.Tap(game.CanTap("Free") ? "Free" : "Buy");
  EXPECT_TRUE(game.Shows("This offer is over."));
  game.Run(2), game.Tap("OK");
  EXPECT_TRUE(game.MenuIsFree());
  EXPECT_EQ(WriteJson(game.Record().PlayerProgress), WriteJson(before));
}

}  // namespace
