// A season's end, its results, and the ranking boards.
#include "tests/flows/game.h"
#include "ui/kit/words.h"

namespace {

constexpr const char* Results = "Results of season 1";
// One minute before the midnight that ends the season, so a test can prepare its scene and then
// let the end come.
constexpr GameSetup LastMinutes{.seasonEndsTonight = true, .timeOfDay = TimeSpan::Minutes(23 * 60 + 59)};

// Gives the player a past in the season that ends: a first login nine days ago and victory points.
// It has to run before the game starts, since it writes to the server's record.
void BeAVeteran(Game& game, int points) {
  game.SetLevel(3);
  game.Record().Stats.FirstLogin = DateTime::UtcNow() - TimeSpan::Days(9);
  game.Record().AddVictoryPoints(game.realm.state.meta, points);
}

// Closes everything like CloseAll, and counts how often the results come.
int ResultsSeen(Game& game) {
  int seen = 0;
  // Each round gives the menu two seconds to become free. The limit of 40 rounds ends the loop
  // even if a window cannot be closed.
  for (int i = 0; i < 40 && !game.WaitFor([&] { return game.MenuIsFree(); }, 2); ++i) {
    // This counts rounds, not windows: results that stayed open through two rounds would count as
    // 2.
    seen += game.Says(Results);
    const auto buttons = {"Collect", "Continue", "No vote"};
    const auto button = std::ranges::find_if(buttons, [&](const char* name) { return game.CanTap(name); });
    // The first button of the list that can be tapped wins. A window with none of them is left by
    // going back.
    button != buttons.end() ? game.Tap(*button) : game.Back();
  }
  return seen;
}

TEST(SeasonFlow, ResultsComeOnceWhateverThePlayerDoesAtItsEnd) {
  const struct {
    const char* what;
    std::function<void(Game&)> play;
  } cases[] = {
      {"a greeting is open", [](Game& game) { game.Launch(), game.PassMidnight(); }},
      {"the season's page is open",
       [](Game& game) {
         game.Start(), game.Tap("Best players"), game.Tap("Season");
         game.PassMidnight();
       }},
      {"in a battle, after which the rules come late",
       [](Game& game) {
         game.Start(), game.Tap("Battle", "Home"), game.WaitForBattle();
         // The new rules take 15 seconds, so the battle ends and the player returns while the
         // client still has those of the old season.
         game.Delay("currentmetarules", 15);
         game.PassMidnight(), game.EndBattle(Ending::Victory), game.Tap("Continue");
         game.Pass(10);
       }},
      {"in a battle, which is rejoined after a restart",
       [](Game& game) {
         game.Start(), game.Tap("Battle", "Home"), game.WaitForBattle();
         // The restart falls into the battle after midnight, so a fresh client has to finish it
         // and then still show the results.
         game.PassMidnight(), game.Restart(), game.EndBattle(Ending::Defeat), game.Tap("Continue");
       }},
      {"a restart before they are closed", [](Game& game) { game.Start(), game.PassMidnight(), game.Restart(); }}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Game game(LastMinutes);
    BeAVeteran(game, 400);
    c.play(game);
    int seen = ResultsSeen(game);
    // The second count catches results that come late or come again. The sum must be 1, whichever
    // of the two counts saw them.
    game.Pass(30);
    EXPECT_EQ(seen + ResultsSeen(game), 1);
    // That they were seen must outlast the client, not just the running session.
    game.Restart();
    EXPECT_EQ(ResultsSeen(game), 0);
  }
}

TEST(SeasonFlow, ResultsWaitForTheRecordAndHandOutThePrestigeChest) {
  Game game(LastMinutes);
  BeAVeteran(game, 9000);
  SeasonStats& season = game.Record().Season;
  // Three different numbers, so that a row with the wrong count cannot pass.
  season.CardsUpgraded = 21, season.CardsDonated = 32, season.RunePointsSpent = 43;
  game.Start();
  // The answers that follow midnight are held back for ten seconds, and the results may take up to
  // 20 to appear.
  game.Delay("processfreechests", 10), game.Delay("checkchallenges", 10), game.Delay("fetchstorecontents", 10);
  // The call for the last season also fails at first, and the board must be filled nonetheless.
  game.Fail("lastseason");
  game.PassMidnight();
  ASSERT_TRUE(game.Shows(Results, 20));
  EXPECT_TRUE(game.Shows("Your reward for season 1"));
  EXPECT_TRUE(game.ShowsRow("Wren [Cup] " + kit::Grouped(9000)));
  EXPECT_TRUE(game.ShowsRow("1 Wren [Cup] " + kit::Grouped(9000))) << "on the board";
  for (const char* row : {"Cards upgraded 21", "Cards given away 32", "Rune points spent 43"})
    EXPECT_TRUE(game.ShowsRow(row));
  // Ranks are stored from 0, so the first place is 0. The -1 would mean that none was stored.
  EXPECT_EQ(Session::Now()->TheStore().GetInt("LastSeasonRankGlobal", -1), 0);
  game.Reach(game.realm.state.calendar.lastClans.at(0)["Name"].Text());
  // Read while the results are still open, because the chest pays out on the way to the next page.
  const int gold = game.Record().PlayerProgress.Gold;
  game.Back();
  game.Tap("Next");
  EXPECT_GT(game.Record().PlayerProgress.Gold, gold);
  // What the chest shows is left step by step until the new season's page offers its button, for
  // 30 steps at most.
  for (int i = 0; i < 30 && !game.CanTap("Start"); ++i) game.Back();
  EXPECT_TRUE(game.Shows("Season 2 begins!"));
  EXPECT_TRUE(game.Shows("690"));
  game.Tap("Start");
  EXPECT_EQ(ResultsSeen(game), 0);
}

TEST(SeasonFlow, BoardsShowTheServersRanksAndNothingElse) {
  Game game(LastMinutes);
  // Failures of the boards are provoked below, so they must not count against the test.
  game.Forgive("leaderboards");
  game.PutInClan();
  game.Person("Ben").player->PlayerProgress.VictoryPoints = 77'777;
  // The continent and the country decide which regional boards are offered, here Europe and
  // Germany.
  game.Record().Info.ContinentCode = "EU", game.Record().Info.CountryCode = "DE";
  game.Start();
  game.Tap("Best players");
  EXPECT_TRUE(game.Shows(kit::Grouped(77'777)));
  EXPECT_TRUE(game.Says("Season 1") && !game.Says("28d")) << "its last minute: " << game.Screen();
  game.Tap("Europe"), game.Tap("Germany");
  // Opening a regional board asks the server for it once.
  EXPECT_EQ(std::pair(game.Calls("EU"), game.Calls("DE")), std::pair(1, 1));
  game.Tap("Last season");
  EXPECT_TRUE(game.Shows("The first season is still going on."));
  game.Tap("Clans");
  EXPECT_TRUE(game.Shows("Testers"));
  game.Tap("Friends");
  EXPECT_TRUE(game.Shows("Cleo"));

  game.PassMidnight(), game.CloseAll();
  // The server answers twice with error 500. The page has to say so, and must not pass the failure
  // off as an empty ranking.
  game.Fail("leaderboards", 500, 2);
  game.Tap("Best players");
  EXPECT_TRUE(game.Shows("Cannot reach the server")) << "at once: the player can ask again";
  EXPECT_FALSE(game.Said("Nobody is ranked"));
  // One more failure meets the taps that follow, and they must still end with the ranks.
  game.Fail("leaderboards");
  game.Tap("Players"), game.Tap("World");
  EXPECT_TRUE(game.Shows("Wren")) << "tapping the same board asks again";
  // Before midnight this board was refused, as no season had ended. Now it holds the points of the
  // season just closed.
  game.Tap("Last season");
  EXPECT_TRUE(game.Shows(kit::Grouped(77'777)));
  game.Tap("First");
  EXPECT_TRUE(game.Shows("Testers")) << "Ben's profile";
}

}  // namespace
