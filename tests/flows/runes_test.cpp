// The rune page and its sheets: upgrades, contributions and awards, also while the world changes under them.
#include "app/client_settings.h"
#include "engine/ui/image.h"
#include "shared_data/rules/find.h"
#include "tests/flows/game.h"

namespace {

// The rune numbers match those of the realm's rules. AllClanLevels is what a clan rune takes from
// locked to its level 5: after 320 points the button offers the last 180.
constexpr int LongReign = 1, EmpowerWarriors = 2, Overgrowth = 7, AllClanLevels = 500;

// A member of a clan with rune points, who has seen the page before.
Clan& WithRunePoints(Game& game, int points) {
  Clan& clan = game.PutInClan();
  game.SetLevel(game.realm.state.meta.RuneUnlockLevel + 1);
  game.Record().Season.RunePoints = points;
  // Ben gets far more than the tests let him give, so his contributions cannot fail for want of
  // points.
  game.Person("Ben").player->PlayerProgress.PermanentRunePoints = 10'000;
  Preferences& store = game.client.engine.Use<ClientSettings>().Store();
  // The page's first-visit notices are stored as seen, and the season warning as given just now.
  // Otherwise they could stand in front of the page that the tests want to tap.
  store.Set("RuneHelpSeen", 1), store.Set("Unlock0Seen", 1000);
  store.Set("LastSeasonWarning", DateTime::UtcNow().Text("u"));
  return clan;
}

// Ben acts in the realm's chat and not through the player's client, which has to learn of it by
// itself. The points go to Empower Warriors.
void BenGives(Game& game, const Clan& clan, int points) {
  game.realm.chat.Act(game.Person("Ben"), clan.GenerateSpendRunePointsMessage(EmpowerWarriors, points));
}

// Levels count from 0 and the costs include the unlocking, so the highest level is one less than
// the number of costs: five costs give Level 4, which is shown as 5.
void CompleteFirstRank(Game& game) {
  for (const SeasonRuneInfo& rune : game.realm.state.meta.SeasonRule.RuneInfo)
    if (rune.Rank == RuneRank::RankOne)
      Append(game.Record().Season.Runes, &RuneStat::RuneId, rune.RuneId).Level = int(rune.Cost.size()) - 1;
}

void Open(Game& game, const std::string& thing) { game.Start(), game.Tap("Runes"), game.Tap(thing); }

TEST(RuneFlow, ItsPagesShowWhatIsTrue) {
  Game game;
  WithRunePoints(game, 33);
  Player& me = game.Record();
  // Won and bought points add up on the page, 33 + 4 = 37. The 20 spent ones count only towards
  // the award of rank 2, as 20/60.
  me.PlayerProgress.PermanentRunePoints = 4, me.Season.RunePointsSpent = 20;
  // A rune rests for three hours. After 70 minutes 1h 50m would be left, and the moments until the
  // page is read make it 1h 49m. Level 1 is shown as 2 and the default level 0 as 1, together the
  // 3 in "3/25".
  me.Season.Runes = {{.RuneId = LongReign, .Level = 1, .LastUsed = DateTime::UtcNow() - TimeSpan::Minutes(70)},
                     {.RuneId = Overgrowth}};
  game.Start(), game.Tap("Runes");
  for (const char* row :
       {"[LongReign rune] 2 1h 49m Long Reign", "[Overgrowth rune] 1 Overgrowth",
        "[EmpowerWarriors rune] [Padlock] 2 Empower Warriors", "Rank 1 [Gem] 3/25", "Rank 2 [Padlock] Reach Tier 3",
        "Runes of season 1 [Rune point] 37 New runes: 27d [Sign Info]"})
    EXPECT_TRUE(game.ShowsRow(row));
  game.Tap("37");
  EXPECT_TRUE(game.Shows("33 won, 4 bought"));
  game.Tap("Award Rank 2");
  EXPECT_TRUE(game.ShowsRow("[Rune point] Spend rune points 20/60"));
  EXPECT_TRUE(game.ShowsRow("[Rune points] Unlock all runes of rank 1 2/5"));
  game.Back(), game.Tap("Overgrowth");
  EXPECT_TRUE(game.ShowsRow("1 50 brambles [Sign Tick]") && game.ShowsRow("2 60 brambles [Rune point] 6"));
  game.Tap("Sign Info", "Level 1");
  EXPECT_TRUE(game.ShowsRow("[Ring] Radius 4.2"));
  game.Back(), game.Back(), game.Tap("Long Reign");
  EXPECT_TRUE(game.Shows("Resting 1h 49m"));
  // Read before the tap, since waking the rune costs 11 gems.
  const int gems = me.PlayerProgress.Gems;
  game.Tap("Wake it now");
  EXPECT_EQ(game.Record().PlayerProgress.Gems, gems - 11);
  // Once awake, the rune offers its next upgrade again in place of the rest.
  EXPECT_TRUE(game.ShowsRow("Upgrade [Rune point] 7"));
}

TEST(RuneFlow, ASlowUpgradeIsPaidOnce) {
  Game game;
  WithRunePoints(game, 100);
  Open(game, "Long Reign");
  // Five seconds without an answer leave time to close the sheet, open it again and tap a second
  // time while the first request is still under way.
  game.Delay("upgraderune", 5);
  // The place is kept and not the name, because the reopened sheet need not offer "Unlock" while
  // the first request runs.
  const Vec2 unlock = game.Reach("Unlock");
  game.Tap(unlock);
  game.Back(), game.Tap("Long Reign"), game.Tap(unlock);
  // This has to stop the test when it fails, as the next line follows the pointer. The points must
  // fly off from near the tapped button.
  ASSERT_TRUE(game.WaitFor([&] { return game.Seen("Flight"); }));
  EXPECT_LT((game.Seen("Flight")->FindBelow<Image>()->rect.ScreenPosition() - unlock).Length(), 60);
  EXPECT_TRUE(game.Shows("Level 1", 10));
  game.Tap("Upgrade");
  EXPECT_TRUE(game.Shows("Level 2"));
  EXPECT_EQ(game.Record().GetRuneDisplayLevel(LongReign), 2);
  // Unlocking and one upgrade cost 11 together. If the second tap had been paid too, fewer than 89
  // would be left.
  EXPECT_EQ(game.Record().RunePoints(), 89);
  // The points vanish in the server's record, and the sync tells the client, so that the refusal
  // rests on what it now knows.
  game.Record().Season.RunePoints = 0, game.Sync();
  game.Tap("Upgrade");
  EXPECT_TRUE(game.Shows("You need more rune points."));
}

TEST(RuneFlow, MembersUnlockAClanRuneTogether) {
  Game game;
  BenGives(game, WithRunePoints(game, 50), 22);
  Open(game, "Empower Warriors");
  // The first level costs 35. After Ben's 22 the button offers the missing 13 and not all 50
  // points, which leaves 37.
  game.Tap("13");
  EXPECT_TRUE(game.Shows("Level 1"));
  EXPECT_EQ(game.Record().RunePoints(), 37);
  // Cleo has given nothing, yet the rune is unlocked for her as well.
  EXPECT_TRUE(game.Person("Cleo").player->IsRuneUnlocked(EmpowerWarriors));
  // This points into the server's record, so the changes in the loop reach the client only with
  // the sync.
  RuneStat& rune = *FindBy(game.Record().Season.Runes, &RuneStat::RuneId, EmpowerWarriors);
  for (const char* state : {"rising", "resting", "complete"}) {
    SCOPED_TRACE(state);
    if (state == std::string("resting")) rune.LastUsed = DateTime::UtcNow();
    // The rest from the round before is cleared as well, or the complete rune would still be
    // resting.
    if (state == std::string("complete")) rune.LastUsed = {}, rune.Level = 4;
    game.Sync();
    game.Tap("Banner");
    EXPECT_TRUE(game.ShowsRow("1 Ben [Rune point] 22") && game.ShowsRow("2 Wren [Rune point] 13"));
    game.Back();
  }
}

TEST(RuneFlow, AClanRuneTakesOnlyWhatItNeeds) {
  // What the clan still needs when the finger lifts: with 0 the player keeps all 500 points, with
  // 5 he pays just those and keeps 495, though the button said 180.
  for (const int missing : {0, 5}) {
    Game game;
    const Clan& clan = WithRunePoints(game, 500);
    BenGives(game, clan, AllClanLevels - 180);
    Open(game, "Empower Warriors");
    const Vec2 give = game.Reach("180");
    // Press and release are apart so that Ben can give in between, after the button was drawn and
    // before it acts.
    game.Press(give);
    BenGives(game, clan, 180 - missing);
    game.Release(give);
    EXPECT_TRUE(game.Shows(missing ? "Level 5" : "already reached its highest level"));
    EXPECT_EQ(game.Record().RunePoints(), 500 - missing);
    game.CloseAll(), game.Tap("Clan");
    EXPECT_TRUE(game.Shows("Empower Warriors has reached level 5!"));
  }
}

TEST(RuneFlow, AContributionLostWithTheChatCanBeRepeated) {
  Game game;
  WithRunePoints(game, 31);
  Open(game, "Empower Warriors");
  game.Forgive("ClanChat");
  const Vec2 give = game.Reach("31");
  // The servers run on for 45 seconds without the client while the button is held, so the
  // contribution is sent on a chat that is lost by then.
  game.Press(give), game.RunServers(45), game.Release(give);
  game.Run(2), game.Tap(give), game.Run(1);
  // The points are taken once for the two attempts, 31 and not more.
  EXPECT_EQ(game.Record().RunePoints(), 0);
  // Even without points the button names 1, and tapping it tells why nothing can be given.
  game.Run(2), game.Tap("1");
  EXPECT_TRUE(game.Shows(Localised("NoRunePointsAvailable")));
}

TEST(RuneFlow, ARuneThatIsLostDuringTheSearchStaysAtHome) {
  Game game;
  const Clan& clan = WithRunePoints(game, 0);
  // 35 points are just enough to unlock the clan's rune.
  BenGives(game, clan, 35);
  game.Record().Season.Runes.push_back({.RuneId = LongReign, .Level = 1, .LastUsed = DateTime::UtcNow()});
  game.Start();
  game.Tap("Battle"), game.Tap("Long Reign"), game.Tap(Localised("TakeRune"));
  EXPECT_TRUE(game.Shows("This rune is still resting."));
  game.Back(), game.Tap("Empower Warriors");
  game.Tap(Localised("TakeRune"));
  EXPECT_TRUE(game.Shows("with Empower Warriors"));
  game.Tap("Battle");
  ASSERT_TRUE(game.Shows("Looking for an opponent"));
  game.Forgive("ClanChat");
  Account& ben = game.Person("Ben");
  // Ben throws the player out during the search. The clan's rune goes with the membership, so the
  // battle has to begin without it.
  game.realm.chat.Act(ben, clan.GenerateKickPlayerMessage(*ben.player, game.Record().PublicProfileID));
  game.WaitForBattle();
  EXPECT_FALSE(game.Seen("Rune"));
}

TEST(RuneFlow, ARanksAwardIsCollected) {
  Game game;
  WithRunePoints(game, 0), CompleteFirstRank(game);
  Open(game, "Award Rank 1");
  const int gems = game.Record().PlayerProgress.Gems;
  // The call to collect gets lost once, and the 25 seconds below leave room to repeat it. The
  // award must still count once, in the server's record and in the client's own copy.
  game.Lose("collectrunerankaward");
  game.Tap("Collect");
  game.Pass(25);
  EXPECT_EQ(game.Record().PlayerProgress.Gems, gems + 20);
  EXPECT_EQ(Mine().PlayerProgress.Gems, gems + 20);
  EXPECT_TRUE(game.CanTap("Long Reign")) << game.Screen();
}

TEST(RuneFlow, ATapJustAfterTheSeasonsEndIsRefusedWithItsReason) {
  // The clan rune still needs 100 points, but the player has only 37, so that is what its button
  // offers.
  const struct { const char *sheet, *button; } cases[] = {{"Award Rank 1", "Collect"}, {"Empower Warriors", "37"}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.sheet);
    Game game({.seasonEndsTonight = true, .timeOfDay = TimeSpan::Seconds(24 * 3600 - 20)});
    BenGives(game, WithRunePoints(game, 37), AllClanLevels - 100), CompleteFirstRank(game);
    Open(game, c.sheet);
    const Vec2 button = game.Reach(c.button);
    game.Press(button);
    // The servers alone pass midnight by 0.2 seconds while the client holds the button and still
    // shows the old season.
    game.RunServers((DateTime::UtcNow().Date() + TimeSpan::Days(1) - DateTime::UtcNow()).TotalSeconds() + 0.2);
    // Taken after the change of season and before the release, so a late award or contribution
    // that reached the new season would show as a difference.
    const std::string before = WriteJson(game.Record().Season);
    game.Release(button);
    EXPECT_TRUE(game.Shows("all runes start afresh"));
    game.Run(2);
    EXPECT_EQ(WriteJson(game.Record().Season), before);
    // A refusal by the rules must not be told as trouble with the connection.
    EXPECT_FALSE(game.Said("Cannot reach"));
    game.CloseAll(), game.Tap("Runes");
    if (game.CanTap("OK")) game.Tap("OK");
    game.Tap("Empower Warriors");
    // Ben's 400 points belonged to the old season. The rune is locked again and needs its first
    // 35.
    EXPECT_TRUE(game.Shows("0/35"));
  }
}

}  // namespace
