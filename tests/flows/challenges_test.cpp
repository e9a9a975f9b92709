// Challenges, from their sheet to their chest, also while their rules change.
#include "core/format.h"
#include "tests/flows/game.h"

namespace {

// Level and challenge state are put into the record before Start, so the client meets them when it
// loads, and each test begins on the challenges sheet.
struct ChallengeGame : Game {
  explicit ChallengeGame(const ChallengeState& state = {}, Vec2 screen = {720, 1280}) : Game({.screen = screen}) {
    // One above the higher of the two limits, so that both challenges and runes are open.
    SetLevel(std::max(realm.state.challenges.MinPlayerLevel, realm.state.meta.RuneUnlockLevel) + 1);
    Record().ChallengeState = state;
    Start();
    Tap("Challenges");
  }
  // Reaches the rule by its position: Open Field must stay first in the list, just as Hall of
  // Heroes is taken to be second further down.
  void ChangeOpenField(const std::function<void(ChallengeRule&)>& change) {
    ChangeChallenges([&](ChallengesRuleset& rules) { change(rules.Challenges[0]); });
  }
  // Read from the server's record, so it tells what was really charged and not what the client
  // shows.
  int Gems() { return Record().PlayerProgress.Gems; }
};

TEST(ChallengeFlow, ItsPagesShowWhatIsTrue) {
  for (const Vec2 screen : {Vec2{720, 1280}, {1280, 800}}) {
    SCOPED_TRACE(screen.x);
    ChallengeGame game({.id = "CHALLENGE_WINTERFEAST", .Wins = 1, .Losses = 2}, screen);
    // The first entry gives 10 gold and 1 card, and each win adds 40 and 6. One win makes 50 and
    // 7, and all seven make 10 + 7 * 40 = 290 and 1 + 7 * 6 = 43, the totals expected below.
    for (const char* text : {"Winter Feast", "50", "7", "Next win: 40 gold and 6 cards more"})
      EXPECT_TRUE(game.Shows(text)) << text;
    // The corner is a fraction of the part's own area, with {0, 0} its minimum and {0, 1} its
    // upper end. Converting to screen coordinates makes parts comparable that lie in different
    // parents.
    const auto edge = [&](const char* part, Vec2 corner) {
      const Rect& rect = *game.Seen(part);
      return (rect.ToScreen() * (rect.Area().min + rect.Area().Size() * corner)).y;
    };
    EXPECT_GE(edge("Head", {0, 0}), edge("Prize", {0, 1})) << "the chest covers the title";
    // The full rows are only compared on the narrow screen; the wide one is checked for its texts
    // and for the title staying clear of the chest.
    if (screen.x > 720) continue;
    EXPECT_TRUE(game.ShowsRow("50 [Coin] 7 [Cards]"));
    EXPECT_TRUE(game.ShowsRow("1 of 7 wins [Sign Cross] [Sign Cross] Losses [Cards] [Gilded chest]"));
    game.Tap("About the challenge");
    EXPECT_TRUE(game.ShowsRow(
        "No runes, many gifts Free for everyone. Fight without runes and pick your own cards from the chest. At 0 wins "
        "[Coin] 10   [Cards] 1 At 7 wins [Coin] 290   [Cards] 43 On the way, once [HealingCircle] x4 At 4 wins "
        "[Gilded chest] + At 7 wins [Rune point] [Sign Cross] No runes [Cards] [Sign Tick] Card of the day [Hourglass] "
        "Ends in 47d 0h Give up Winter Feast [Sign Cross]"));
    game.Tap("Give up");
    // With a win there is a chest to lose or keep, so the question differs from the one asked at 0
    // wins.
    EXPECT_TRUE(game.Shows(Localised("ChallengeGiveUpWithChest")));
    // The first Back leaves the question, the second the page about the challenge, and the run
    // goes on.
    game.Back(), game.Back(), game.Tap("Back to the list");
    EXPECT_TRUE(
        game.ShowsRow("[Swords] Winter Feast Win up to [Coin] 290   [Cards] 43 [Hourglass] 47d 0h New! "
                      "1 of 7 wins [Sign Cross] [Sign Cross]"));
    game.Tap("Challenge Hall of Heroes");
    EXPECT_TRUE(game.Shows("Finish your other challenge first."));
    // The first "Give up" asks and the second confirms.
    for (const char* thing : {"Challenge Winter Feast", "About the challenge", "Give up", "Give up"}) game.Tap(thing);
    const ChestContentsRarityRule& chest =
        game.realm.state.challenges.FindChallenge("CHALLENGE_WINTERFEAST")->ChestContents;
    // One win is one tier, so the contents of the entry itself are left out: 40 and 6 instead of
    // 50 and 7.
    EXPECT_TRUE(game.ShowsRow(Format("{0} [Coin] {1} [Cards]", chest.GoldMinPerTier, chest.CardCountPerTier)))
        << "only what the win has added";
    const int level = game.realm.state.challenges.MinPlayerLevel;
    // The text shows the stored level plus one, hence level + 1 below for a limit stored as level.
    game.Record().ChallengeState = {}, game.Record().PlayerProgress.Level = level - 1, game.Sync();
    EXPECT_TRUE(game.Shows("Challenges open at level " + std::to_string(level + 1)));
  }
}

TEST(ChallengeFlow, IsJoinedFromItsSheetAndGivenUp) {
  ChallengeGame game;
  const int gems = game.Gems();
  game.Tap("Challenge Hall of Heroes");
  game.Lose("joinchallenge");
  game.Tap("Join");
  // Waits longer than the reply timeout, since the join only shows once the client has looked up
  // what became of it.
  EXPECT_TRUE(game.PassUntil([&] { return game.Says("0 of 12 wins"); }, 25)) << game.Screen();
  // The fee is taken once, although the reply was lost.
  EXPECT_EQ(game.Gems(), gems - 50);
  game.Tap("Step 6");
  EXPECT_TRUE(game.Shows(Localised("WinsReward", 6)) && game.ShowsRow("[Coin] x500 Gold"));
  game.Back();
  game.Tap("About the challenge"), game.Tap("Give up");
  EXPECT_TRUE(game.Shows(Localised("ChallengeGiveUpEmpty")));
  game.Tap("Give up");
  // An empty id stands for no challenge under way.
  EXPECT_EQ(game.Record().ChallengeState.id, "");
  EXPECT_TRUE(game.Shows(Localised("ChallengesStanding")));
  for (const char* join : {"Join for free", "Join"})  // the first time, and the second
    for (const char* thing : {"Challenge Open Field", join, "About the challenge", "Give up", "Give up"})
      game.Tap(thing);
  // Open Field was joined twice but costs a single fee, as the first entry is free.
  EXPECT_EQ(game.Gems(), gems - 50 - game.realm.state.challenges.Challenges[0].GemEntryFee);
}

TEST(ChallengeFlow, TheLastWinLeadsToTheChest) {
  // One win short of the seven, so the next victory completes the challenge.
  ChallengeGame game({.id = "CHALLENGE_WINTERFEAST", .Wins = 6});
  game.Tap("Challenge battle");
  game.EndBattle(Ending::Victory);
  game.Tap("Continue");
  bool offersBattle = false;
  // The comma notes at every poll whether a battle was on offer, while only "Collect" ends the
  // wait. Checking once at the end would miss a button that appeared briefly.
  EXPECT_TRUE(game.WaitFor([&] { return offersBattle |= game.CanTap("Challenge battle"), game.CanTap("Collect"); }));
  EXPECT_FALSE(offersBattle);
  game.Tap("Collect");
  // Taps the middle of the 720 x 1280 screen to get through whatever comes before the button, and
  // gives up after 30 tries rather than hang.
  for (int i = 0; i < 30 && !game.CanTap("Open the challenge chest"); ++i) game.Tap(Vec2{360, 640}), game.Run(1);
  game.Tap("Open the challenge chest");
  game.CloseAll();
  EXPECT_EQ(game.Record().ChallengeState.id, "");
  EXPECT_EQ(WriteJson(Mine()), WriteJson(game.Record()));
}

TEST(ChallengeFlow, ASheetOnlyJoinsOnTheTermsThatItShows) {
  ChallengeGame game;
  const int gems = game.Gems();
  game.Tap("Challenge Open Field");
  // The open sheet still promises a free entry. Joining must be refused without taking gems, and
  // the sheet must then show the new price.
  game.ChangeOpenField([](ChallengeRule& rule) { rule.FirstEntryFree = false, rule.GemEntryFee = 57; });
  game.Tap("Join for free");  // before the next ping
  EXPECT_EQ(game.Gems(), gems);
  EXPECT_TRUE(game.Shows("57") && game.Says(Localised("ChallengeChanged"))) << game.Screen();

  game.ChangeOpenField([](ChallengeRule& rule) { rule.EndDate = DateTime::UtcNow() + TimeSpan::Seconds(40); });
  game.Pass(45);
  EXPECT_FALSE(game.CanTap("Join"));
  EXPECT_TRUE(game.Said(Localised("ChallengeEnded")));

  // It ends while the request is on its way.
  game.Tap("Challenge Hall of Heroes");
  // Set straight in the server's state once the sheet is open, so the client still offers "Join"
  // and only the server can refuse.
  game.realm.state.challenges.Challenges[1].EndDate = DateTime::UtcNow();
  game.Tap("Join");
  EXPECT_TRUE(game.Shows(Localised("ChallengeEnded")) && game.CanTap("OK")) << game.Screen();
  // Still the amount from the start: none of the refused attempts has cost anything.
  EXPECT_EQ(game.Gems(), gems);
}

TEST(ChallengeFlow, ARunFollowsNewRules) {
  ChallengeGame game({.id = "CHALLENGE_BASIC", .Wins = 2});
  game.Tap("Challenge battle");
  game.CloseRuneNews();
  // Removes the last rule, not the one being played, so the run must carry on and a battle can
  // still be sought.
  game.ChangeChallenges([](ChallengesRuleset& rules) { rules.Challenges.pop_back(); });  // another one
  // Long enough for a ping to bring the new rules to the client.
  game.Pass(31);
  game.Tap("Battle");
  EXPECT_TRUE(game.WaitFor([&] { return game.Calls("joinchallengebattle") == 1; }));
  game.Back();  // cancels the search

  // Two wins are now enough.
  game.Tap("Challenge battle");
  // The limit drops to the two wins already made, so the run is complete without another battle
  // and the chest takes the place of the battle button.
  game.ChangeOpenField([](ChallengeRule& rule) { rule.MaxWins = 2; });
  game.Pass(31);
  game.Tap("Open the challenge chest");
  game.CloseAll();
  EXPECT_EQ(game.Record().ChallengeState.id, "");
}

TEST(ChallengeFlow, AWithdrawnOneSaysSoAndLeadsToTheList) {
  ChallengeGame game({.id = "CHALLENGE_WINTERFEAST"});
  // Keeps only the first two challenges, so the one under way has no rule any more, while the
  // client still believes in it until the tap.
  game.ChangeChallenges([](ChallengesRuleset& rules) { rules.Challenges.resize(2); });
  game.Tap("Challenge battle");  // before the next ping
  EXPECT_TRUE(game.Shows(Localised("ChallengeEnded")));
  game.Tap("OK");
  EXPECT_TRUE(game.Shows(Localised("ChallengesStanding")));
}

}  // namespace
