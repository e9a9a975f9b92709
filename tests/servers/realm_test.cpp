// A realm with its townsfolk, how it is saved, and how clients share one at home.
#include "servers/realm.h"

#include <algorithm>
#include <csignal>
#include <set>

#include "catalogue/cards.h"
#include "chat/clan_chat_connector.h"
#include "core/files.h"
#include "core/format.h"
#include "core/standing_clock.h"
#include "replies/battle_payloads.h"
#include "servers/arena.h"
#include "servers/clans.h"
#include "servers/home_realm.h"
#include "servers/townsfolk.h"
#include "tests/servers/caller.h"
#include "tests/servers/relay_player.h"
#include "tests/standing_time.h"
#include "tests/stepped_time.h"
#include "tests/temporary_folder.h"
#include "tests/wait_until.h"

namespace {

// Runs a whole realm and uses it as clients do: over HTTP through Caller, over the relay through
// RelayPlayer, and directly through the realm's state to prepare or inspect a case. RealmStage
// brings engine, realm and a stepped clock together and turns them in Serve and PlaysUntil. Tests
// of restarts open one stage after another on the same folder, each in its own scope, so that a
// realm is closed before the next one reads its files. The tests of HomeRealm use HomeCaller
// instead and leave the realm to run by itself.
struct RealmStage final : Caller {
  explicit RealmStage(const std::string& folder)
      : realm(engine, {.folder = folder, .searchSeconds = 0.3, .doorKey = "open"}) {
    engine.clock.realSource = SecondsSinceStart;
    realm.relay.turnMilliseconds = 5, realm.relay.gateMilliseconds = 20;
    // Ties the end of a battle to LastTurn and leaves out overtime, so that tests can tell from a
    // turn's number how close the end is.
    realm.state.battle.MatchRuleset.TimeLimit = LastTurn * 400, realm.state.battle.MatchRuleset.OvertimeTimeLimit = 0;
  }
  // Declared before the realm, so that it is in place when the realm starts and still there when
  // it closes.
  SteppedTime time{0.001};
  Realm realm;
  std::string Address() const override { return realm.web.Settings().APIUrl; }
  void Serve() override { realm.Process(); }
  bool PlaysUntil(RelayPlayer& player, const std::function<bool()>& done) {
    // The check itself does the work: each time the player asks whether it is done, the engine and
    // the realm move on by one round.
    return player.Plays([&] { return Frame(), Serve(), done(); });
  }
};

// The first player of a match never arrives; one of the townsfolk takes the place.
TEST(Realm, AlwaysHasAnOpponent) {
  RealmStage s("");
  const std::string ghost = s.Login("a");
  // Only enters the queue. No RelayPlayer is ever made for this token, so the opponent stays away.
  s.GetAs<BattleTokenPayload>("player/" + ghost + "/joinbattle/0");
  const LoginPayload me = s.LogIn("b");
  const std::string session = "player/" + std::string(me.sessionToken);
  const auto token = s.GetAs<BattleTokenPayload>(session + "/joinbattle/0");
  RelayPlayer player(token.battleToken, me.Player->PublicProfileID, "secret");
  ASSERT_TRUE(s.PlaysUntil(player, [&] { return player.awarded; }));
  // Shows that somebody really played in place of the missing opponent.
  EXPECT_GT(player.actionsOfOther, 0);
  const BattleRelayConnector& relay = player.connector;
  const std::string match = relay.matchBracket() + "/" + relay.matchGUID();
  EXPECT_GE(s.GetAs<PlayerBattleRewardPayload>(session + "/getmatchreward/" + match).VictoryPoints, 0);
  // The battle can be replayed.
  const Read<battle::BattleLog> log(s.Get("getbattlelogwithversion/" + relay.matchGUID() + "/1").body);
  EXPECT_TRUE(log);
  const auto isThis = [&](const battle::BattleLog& kept) { return kept.header.matchGUID == relay.matchGUID(); };
  // The battle must be kept exactly once, whoever took part in it.
  EXPECT_EQ(std::ranges::count_if(s.realm.state.battleLogs, isThis), 1);
}

// Those who seldom play have strong cards, but few points.
TEST(Realm, FindsStrongerOpponentsForWhoeverKeepsWinning) {
  const struct {
    int streak, level;
    bool ranked;
    // The first three cases fit a step of 150 points for each victory after the second: 400 for
    // two, 400 + 150 = 550 for three, and 400 + 4 * 150 = 1000 for six. Thirty victories would
    // lead to 4600 that way, but 2340 is expected at level 9, and no rise at all at level 1.
    int points;
  } cases[] = {{2, 9, true, 400},   {3, 9, true, 550},  {6, 9, true, 1000},
               {30, 9, true, 2340}, {30, 1, true, 400}, {6, 9, false, 700}};
  for (const auto& c : cases) {
    RealmState realm;
    Populate(realm);
    Account& me = realm.AccountOf("a");
    me.player->PlayerProgress.VictoryPoints = 400, me.player->PlayerProgress.Level = c.level;
    me.player->Stats.TotalGames = 50, me.player->Stats.CurrentWinStreak = c.streak;
    me.player->PlayerProgress.ELO = 300;  // only counts in challenges
    SCOPED_TRACE(std::to_string(c.streak) + " victories at level " + std::to_string(c.level));
    // The townsfolk have fixed points, so somebody near the number is good enough.
    EXPECT_NEAR(FindOpponent(realm, me, c.ranked)->player->PlayerProgress.VictoryPoints, c.points, 140);
    // The end of a season takes the points of the strongest, but not their cards.
    me.player->Stats.HighestVictoryPoints = 4000;
    // Caps only the points and leaves the levels alone. Whoever chose by points alone would now
    // find opponents with far stronger cards.
    for (const auto& [id, other] : realm.accounts)
      if (other->bot) SetPoints(realm, *other->player, std::min(other->player->PlayerProgress.VictoryPoints, 1000));
    EXPECT_LE(FindOpponent(realm, me, c.ranked)->player->PlayerProgress.Level, c.level);
  }
}

TEST(Realm, ChangesOpponentsAndSparesBeginnersAndLosers) {
  RealmState realm;
  Populate(realm);
  Account& me = realm.AccountOf("a");
  me.player->PlayerProgress.VictoryPoints = 400;
  std::string latest;
  // First a beginner, with 4 battles and no defeat, then an experienced player who has just lost
  // twice. Neither may meet anyone with more than the player's own 400 points.
  for (const auto& [battles, defeats] : {std::pair(4, 0), std::pair(50, 2)}) {
    me.player->Stats.TotalGames = battles, me.player->Stats.CurrentLossStreak = defeats;
    for (size_t battle = 0; battle < 20; ++battle) {
      const Player& other = *FindOpponent(realm, me, true)->player;
      EXPECT_LE(other.PlayerProgress.VictoryPoints, 400) << defeats << " defeats";
      // The exchange also stores the new opponent in `latest`, which the log below uses.
      EXPECT_NE(std::exchange(latest, other.PublicProfileID), other.PublicProfileID);
      std::array<PlayerProfile, 2> players;
      // No battle is fought; the log is all that changes between two searches. The sides
      // alternate, so the player has to be recognized in either place.
      players[battle % 2].PlayerProfileID = me.player->PublicProfileID;
      players[1 - battle % 2].PlayerProfileID = latest;
      realm.battleLogs.emplace_back().header.players = players;
    }
  }
}

TEST(Realm, TownsfolkHaveLivesOfTheirOwn) {
  // A Sunday and the Monday after it, so that a week ends between the two.
  const DateTime sunday(2027, 1, 17), monday(2027, 1, 18);
  standingClock = sunday;
  RealmState realm;
  Populate(realm);
  auto& members = realm.clans.begin()->second.Members;
  const std::string strongest = members.rbegin()->first;
  const PlayerStats before = realm.Find(strongest)->player->Stats;
  EXPECT_GT(before.WeeklyWins, 0);
  for (const auto& [id, clan] : realm.clans) EXPECT_NE(MottoOf(clan, "de"), MottoOf(clan, "en")) << clan.Name;
  // Swaps the ranks: the first member leads and the strongest, who is last in the map, does not.
  // The second call of Populate has to put this right in a realm that is already populated.
  members.begin()->second = ClanRank::Leader, members.rbegin()->second = ClanRank::Member;  // as in older saves
  // Five cards given this week, which must come on top of what the strongest member has donated
  // anyway.
  realm.gifts[strongest] = {.all = 5, .thisWeek = 5, .weekEnd = monday};
  Populate(realm);
  for (const auto& [id, rank] : members) EXPECT_EQ(rank == ClanRank::Leader, id == strongest) << id;
  EXPECT_EQ(realm.Find(strongest)->player->Stats.WeeklyDonated, before.WeeklyDonated + 5);

  standingClock = monday;
  RestorePoints(realm);
  const PlayerStats& now = realm.Find(strongest)->player->Stats;
  EXPECT_GT(now.NextWeeklyStatReset, monday);
  // The numbers of the week start again on Monday, while the totals below keep growing.
  EXPECT_LT(now.WeeklyWins, before.WeeklyWins);
  EXPECT_LT(now.WeeklyDonated, before.WeeklyDonated);
  EXPECT_GT(now.Wins, before.Wins);
  // Growing by more than 5 means that the total has taken in the gift and gone on from there.
  EXPECT_GT(now.TotalDonated, before.TotalDonated + 5);
  // The clock is shared by all tests, so it must not stay at this date.
  standingClock.reset();

  std::set<int> titans;
  for (const auto& [id, account] : realm.accounts) {
    const auto& spells = account->player->Decks.at(0).SpellCards;
    // A set drops duplicates, so equal sizes mean that no deck holds a card twice.
    EXPECT_EQ(std::set(spells.begin(), spells.end()).size(), spells.size()) << account->player->DisplayName;
    for (const int card : spells)
      if (realm.meta.GetCardRule(card)->Rarity == Rarity::Titan) titans.insert(card);
  }
  // Counted over all decks together: the townsfolk as a whole show eleven different titans.
  EXPECT_EQ(titans.size(), 11u);
}

// A player who loses the connection at the last moment comes back for the result.
TEST(Realm, GivesReturningPlayersTheResult) {
  RealmStage s("");
  const LoginPayload me = s.LogIn("a");
  const auto token = s.GetAs<BattleTokenPayload>("player/" + std::string(me.sessionToken) + "/joinbattle/0");
  RelayPlayer player(token.battleToken, me.Player->PublicProfileID, "secret");
  // Stops two turns before the end, so that the battle is decided while the player is away.
  ASSERT_TRUE(s.PlaysUntil(player, [&] { return player.nextTurn >= LastTurn - 2; }));
  player.connector.DisconnectFromBattleRelay();
  const std::string& guid = player.connector.matchGUID();
  // The player is no longer connected here; the loop only keeps the realm running until the relay
  // has a result.
  ASSERT_TRUE(s.PlaysUntil(player, [&] { return bool(s.realm.relay.OutcomeOf(guid).result); }));
  for (int time = 0; time < 2; ++time) {  // the message that it is over may get lost, too
    // Cleared so that the wait below needs a new message and is not satisfied by the one from the
    // round before.
    player.awarded = false, player.Connect();
    EXPECT_TRUE(s.PlaysUntil(player, [&] { return player.awarded; }));
    player.connector.DisconnectFromBattleRelay();
  }
  // A match is forgotten once its player has started another one, and that one once it has been cancelled.
  const std::string session = "player/" + std::string(me.sessionToken);
  const auto next = s.GetAs<BattleTokenPayload>(session + "/joinbattle/0");
  EXPECT_TRUE(s.PlaysUntil(player, [&] { return !s.realm.relay.OutcomeOf(guid).begun; }));
  // Only the new match is left, so the former one was removed from the realm as well as from the
  // relay.
  EXPECT_EQ(s.realm.state.matches.size(), 1u);
  s.Get(session + "/cancelbattle/" + std::string(next.battleToken));
  EXPECT_TRUE(s.realm.state.matches.empty());
}

// A clan of townsfolk welcomes a new member, requests and donates cards, and accepts battles.
TEST(Realm, HasActiveClans) {
  struct Ears final : IClanChatEventHandler {
    std::vector<ClanMessage> received;
    void ConnectionFailed() override {}
    void ConnectionError(const std::string&) override {}
    void ConnectionLogMessage(const std::string&) override {}
    void HandleClanMessage(const ClanMessage& message) override { received.push_back(message); }
    const ClanMessage* FromOthers(ClanMessageType type) const {
      const auto found = std::find_if(received.begin(), received.end(), [&](const ClanMessage& message) {
        // Passes over the player's own messages, known by the name Wren, and over offers of
        // battles.
        return message.messageType == type && message.PlayerName != "Wren" && message.MessageHeader != "create";
      });
      return found == received.end() ? nullptr : &*found;
    }
  } ears;
  RealmStage s("");
  // Shortens the pauses of the townsfolk, who would otherwise keep the test waiting.
  s.realm.clanLife.pace = 0.01;
  const LoginPayload me = s.LogIn("a");
  Player& player = *s.realm.state.AccountOf("a").player;
  player.DisplayName = "Wren";
  const std::string session = me.sessionToken, call = "player/" + session;
  EXPECT_EQ(s.realm.state.clans.size(), 6u);
  for (const auto& [id, each] : s.realm.state.clans) EXPECT_GE(each.MemberCount(), 5) << each.Name;
  Clan& clan = s.realm.state.clans.begin()->second;
  s.Get("clans/joinclan/" + clan.id + "/" + session);
  ASSERT_EQ(player.ClanID, clan.id);
  int paid = 0, payers = 0, free = 0;
  for (const ClanRuneStat& rune : clan.Season.Runes)
    for (const auto& [id, points] : rune.RuneContributions) paid += points, ++payers;
  // The player has just joined and paid nothing, hence one less than the number of members.
  EXPECT_EQ(payers, clan.MemberCount() - 1) << "each of the others gives a little for each day";
  EXPECT_LE(paid, 3 * payers);
  // Counts the townsfolk who are in no clan; adding a bool adds 0 or 1.
  for (const auto& [id, account] : s.realm.state.accounts) free += account->bot && account->player->ClanID.empty();
  EXPECT_GE(free, s.realm.state.meta.clanRuleset.maxMembers - 1) << "so that a new clan can grow";
  s.realm.state.meta.clanRuleset.WeeklyHeroicDonations = false;
  for (const MetaCardRule& card : s.realm.state.meta.Cards)
    if (card.CardType == CardType::Universal || card.Rarity == Rarity::Heroic || card.CardId == CardId::Swordsman)
      player.GetCardById(card.CardId, true)->Quantity = 1;
  engine::standingSeconds += 1800;  // the first request comes within half an hour
  // Needed after the jump of 1800 seconds, or the player would seem to have been silent for half
  // an hour.
  s.realm.state.AccountOf("a").lastCall = SecondsSinceStart();
  ClanChatConnector chat(s.engine);
  chat.StartConnectionProcess(ears, s.Get("clans/getclanchattoken/" + session).body, session, player.PublicProfileID);
  const auto wait = [&](const std::function<bool()>& done) {
    // The chat has a connector of its own, which Caller does not turn, so each round has to
    // include it.
    return WaitUntil(
        done, LongEnough, [&] { s.Frame(), s.Serve(), chat.Process(); }, 0.001);
  };
  EXPECT_TRUE(wait([&] { return ears.FromOthers(ClanMessageType::Chat); }));
  ASSERT_TRUE(wait([&] { return ears.FromOthers(ClanMessageType::DonationRequest); }));
  EXPECT_EQ(ears.FromOthers(ClanMessageType::DonationRequest)->CardRequest, CardId::Swordsman)
      << "the player has some, and could request it, too";

  ClanMessage request;
  request.messageType = ClanMessageType::DonationRequest;
  request.CardRequest = CardId::Archer, request.TotalAllowed = 10;
  chat.SendMessage(request);
  EXPECT_TRUE(wait([&] { return player.GetCardById(CardId::Archer)->Quantity > 0; }));

  const auto token = s.GetAs<BattleTokenPayload>(call + "/createfriendlybattle");
  ClanMessage offer;
  offer.messageType = ClanMessageType::JoinFriendlyBattle;
  offer.MessageHeader = "create", offer.chatGUID = token.battleToken;
  chat.SendMessage(offer);
  // The offer opens a match with one player; a second one means that somebody from the clan has
  // accepted.
  EXPECT_TRUE(wait([&] { return s.realm.state.matches.begin()->second.players.size() == 2; }));
}

TEST(Realm, SurvivesRestartsAndDamagedFiles) {
  using Found = BackedUpFile::Found;
  const TemporaryFolder folder;
  const std::string file = folder.path + "realm.json", copy = folder.path + "realm.former.json";
  const std::string first = RealmState::FirstSeat;
  std::string id;
  {
    // The scope closes this realm before the next one opens the same folder.
    RealmStage s(folder.path);
    EXPECT_EQ(s.realm.Found(), Found::Nothing);
    const LoginPayload login = s.LogIn("a", first);
    id = login.Player->PublicProfileID;
    s.Ask(HttpMethod::Post, "player/" + std::string(login.sessionToken) + "/setnamev2", {{"newName", "Ann"}});
    // It is saved before the call is answered, since the realm may be killed at any time.
    EXPECT_NE(ReadFile(file).value_or("").find("\"Ann\""), std::string::npos);
  }
  {
    RealmStage s(folder.path);
    EXPECT_EQ(s.realm.Found(), Found::Intact);
    // Another seat means another player, even though this window is the first to log in after the
    // restart.
    EXPECT_NE(s.LogIn("b", "seat 2").Player->PublicProfileID, id);       // a second window, which logs in first
    // An unknown device gets the player who belongs to the seat.
    EXPECT_EQ(s.LogIn("a new one", first).Player->PublicProfileID, id);  // the device has lost its identity
    // A known device and the right seat do not help without the right key.
    EXPECT_FALSE(s.LogIn("a", first, "a guess").Player);
  }
  LogListener quiet([](const LogLine&) {});
  struct {
    const char* what;
    std::optional<std::string> newest;
  } damages[] = {{"cut short", ReadFile(file)->substr(0, 5000)}, {"gone", {}}, {"empty", "{}"}, {"nothing", "null"}};
  for (const auto& damage : damages) {
    // Removed first in each case, so that "gone" really leaves no file behind.
    std::filesystem::remove(file);
    if (damage.newest) WriteFile(file, *damage.newest);
    RealmStage s(folder.path);
    // The copy has to last through all four rounds, so a start from it must not replace it with
    // the damaged file.
    EXPECT_EQ(s.realm.Found(), Found::Backup) << damage.what;
    EXPECT_EQ(s.LogIn("a").Player->DisplayName, "Ann") << damage.what;
  }
  // Now the copy is useless, too, and nothing can be restored. The unreadable battles must be set
  // aside under another name instead of being overwritten.
  WriteFile(file, ""), WriteFile(copy, ""), WriteFile(folder.path + "battles.json", "[{");
  EXPECT_EQ(RealmStage(folder.path).realm.Found(), Found::Damaged);
  EXPECT_EQ(ReadFile(folder.path + "battles.broken.json"), "[{");
}

TEST(Realm, EndsSeasonsWhileItIsNotRunning) {
  const TemporaryFolder folder;
  int left = 0;
  {
    RealmStage s(folder.path);
    Player& player = *s.realm.state.AccountOf("a").player;
    // Rises to 1000 points and falls back to 750, so that the best tier of the season and the
    // present one can be told apart.
    player.AddVictoryPoints(s.realm.state.meta, 1000), player.AddVictoryPoints(s.realm.state.meta, -250);
    // What the present tier leaves a player at the end of a season, looked up before that end
    // changes the tier.
    left = s.realm.state.meta.TierResetRules[size_t(player.PlayerProgress.Tier)];
    // Moves the beginning back by 100 days, so that the season is over when the next realm opens.
    s.realm.state.calendar.seasonBegan = s.realm.state.calendar.seasonBegan - TimeSpan::Days(100);
  }
  {
    RealmStage s(folder.path);
    const Player player = *s.LogIn("a").Player;
    EXPECT_EQ(player.PlayerProgress.VictoryPoints, left);
    EXPECT_EQ(player.PlayerProgress.LastSeasonBestTier, 10) << "points lost later do not count";
    EXPECT_TRUE(std::ranges::count(player.Inbox.entries, InboxEntryType::PrestigeAward, &PlayerInboxEntry::EntryType));
    // The final list of the season includes the townsfolk, since only one player has logged in.
    EXPECT_GT(s.realm.state.calendar.lastPlayers.size(), 50u);
    const PlayerProgress& best = s.realm.state.Find("f01c0000-0000-4000-8000-000000000059")->player->PlayerProgress;
    EXPECT_LT(best.VictoryPoints, 2000);
    EXPECT_EQ(best.Level, 17) << "the player keeps the cards";
    // A beginning in the far future would keep the season from ever ending, so the next start has
    // to bring it back to the present or earlier.
    s.realm.state.calendar.seasonBegan = DateTime::Latest();  // as if the clock had been ahead
    s.realm.state.clans.begin()->second.ChestNextResetTime = DateTime::Latest();
  }
  RealmStage s(folder.path);
  EXPECT_LE(s.realm.state.calendar.seasonBegan, DateTime::UtcNow());
}

TEST(Realm, RaisesClanRunesThatHaveBecomeCheaper) {
  const TemporaryFolder folder;
  // The first round leaves a rune in the saved realm, and the second loads it.
  for (const bool again : {false, true}) {
    RealmStage s(folder.path);
    s.LogIn("a");
    Clan& clan = s.realm.state.clans.begin()->second;
    const SeasonRuneInfo& rule =
        *std::ranges::find(s.realm.state.meta.SeasonRule.RuneInfo, RuneRank::Clan, &SeasonRuneInfo::Rank);
    // Level 1 after 2000 points, as if the levels had been dearer when they were paid for.
    if (!again) clan.Season.Runes = {{.RuneId = rule.RuneId, .RunePointsSpent = 2000, .Level = 1, .Unlocked = true}};
    if (again) {
      // Levels count from 0, so with three costs the highest level would be 2. The points already
      // spent must now reach the top.
      EXPECT_EQ(clan.Season.Runes[0].Level + 1, int(rule.Cost.size()));
    }
  }
}

// An empty battery sets the clock back by years, for a single start.
TEST(Realm, LosesNothingWhileTheClockIsFarBehind) {
  const TemporaryFolder folder;
  const DateTime today(2027, 1, 12), longAgo(2020, 1, 1);
  std::string before;
  // The first start sets the values, the second runs with the wrong date, and the third has to
  // find everything as the first left it.
  for (const DateTime now : {today, longAgo, today}) {
    standingClock = now;
    RealmStage s(folder.path);
    s.Login("a");
    Player& player = *s.realm.state.AccountOf("a").player;
    Clan& clan = s.realm.state.clans.begin()->second;
    const Calendar& calendar = s.realm.state.calendar;
    // Only in the first round, while `before` is still empty; later rounds must find these values
    // in the files.
    if (before.empty()) player.AddVictoryPoints(s.realm.state.meta, 700), clan.ClanChestProgress["a"] = 7;
    // One text for everything that a wrong date could reset, so a single comparison covers it and
    // a failure shows both states.
    const std::string state = Format("season {0} since {1}, {2} points, gift {3}, {4} shields, card {5}",
                                     calendar.season, calendar.seasonBegan.Write(), player.PlayerProgress.VictoryPoints,
                                     player.Inbox.entries.at(0).id, clan.ClanChestProgress["a"], calendar.cardOfTheDay);
    if (before.empty()) before = state;
    // With the clock far behind the state may look different. It only must not be lost for the
    // start after that.
    EXPECT_TRUE(now == longAgo || state == before) << state << "\nbefore: " << before;
  }
  standingClock.reset();
}

TEST(Realm, ShowsBattlesOfDifferentTownsfolk) {
  RealmState realm;
  realm.battle.MatchRuleset.TimeLimit = 1000, realm.battle.MatchRuleset.OvertimeTimeLimit = 0;
  // Four players make 4 * 3 / 2 = 6 possible pairs, enough for three battles without a repeated
  // one.
  for (const char* name : {"a", "b", "c", "d"}) realm.AccountOf(name).bot = true;
  Arena arena(realm);
  constexpr size_t Shown = 3;
  for (int day = 0; day < 5; ++day) {
    realm.battleLogs.clear();
    // The limit on turns makes the test fail, rather than hang, if the arena stops producing
    // battles.
    for (int turn = 0; turn < 10000 && realm.battleLogs.size() < Shown; ++turn) arena.Process();
    // Sets within a set ignore the sides: a against b is the same pair as b against a.
    std::set<std::set<std::string>> pairs;
    for (const battle::BattleLog& log : realm.battleLogs)
      pairs.insert({log.header.players[0].PlayerProfileID, log.header.players[1].PlayerProfileID});
    EXPECT_EQ(pairs.size(), Shown);
  }
}

// The townsfolk's battles can only be watched by the rules that they were fought by.
TEST(Realm, ReplacesReplaysOfOlderRules) {
  const TemporaryFolder folder;
  std::vector<battle::BattleLog> logs;
  const auto runUntilThereIsOne = [&] {
    RealmStage s(folder.path);
    s.Login("a");
    // On the second run this is the real check: the battle that was written with the older rules
    // must have been dropped on loading.
    EXPECT_TRUE(s.realm.state.battleLogs.empty());
    EXPECT_TRUE(WaitUntil([&] { return !s.realm.state.battleLogs.empty(); }, LongEnough, [&] { s.Serve(); }, 0));
    logs = s.realm.state.battleLogs;
  };
  runUntilThereIsOne();
  // The realm that fought the battle is closed by now, so it cannot write its own version over
  // this file.
  logs.at(0).rulesetId = "an older one";
  WriteFile(folder.path + "battles.json", WriteJson(logs));
  runUntilThereIsOne();
}

// Only members who have not come back count as absent, and never the leader.
TEST(Realm, RemovesAbsentMembersOnceAllHadTimeToArrive) {
  const TemporaryFolder folder;
  standingClock = DateTime(2027, 1, 12);
  const auto clanOf = [](RealmStage& s, const char* device) {
    return std::string(s.realm.state.AccountOf(device).player->ClanID);
  };
  {
    RealmStage s(folder.path);
    Clan& clan = s.realm.state.clans["owls"];
    clan.id = clan.Name = "owls", clan.InactiveDaysAutoKick = 3;
    for (const char* device : {"leader", "returning", "absent"}) {
      s.Login(device);
      const bool leads = device == std::string("leader");
      Enter(s.realm.state, *s.realm.state.AccountOf(device).player, clan, leads ? ClanRank::Leader : ClanRank::Member);
    }
  }
  // Four days later, one more than the clan allows.
  standingClock = DateTime(2027, 1, 16);
  {
    RealmStage s(folder.path);
    // Everybody seems absent at this moment, since nobody has logged in yet. Nobody may be removed
    // in this round.
    s.Serve();
    s.Login("returning");
    // After a little more than a minute, those who are still missing count as absent.
    engine::standingSeconds += 61;
    s.Serve();
    EXPECT_EQ(clanOf(s, "leader"), "owls");
    EXPECT_EQ(clanOf(s, "returning"), "owls");
    EXPECT_EQ(clanOf(s, "absent"), "");
  }
  standingClock.reset();
}

TEST(Realm, TownsfolkTakeNoForAnAnswer) {
  const TemporaryFolder folder;
  StandingTime time(DateTime(2027, 1, 12));
  const auto twoHoursIn = [&time](RealmStage& s, const std::function<void()>& eachMinute) {
    // 120 steps of 61 seconds make 7320 seconds, just over two hours. The player's last call is
    // renewed in each step, so that the player seems to be there throughout.
    for (int minute = 0; minute < 120; ++minute) {
      s.realm.state.AccountOf("a").lastCall = SecondsSinceStart();
      s.Serve(), eachMinute();
      time.Pass(61);
    }
  };
  // A multiset, so that a second request by somebody who was refused shows as a count of 2.
  std::multiset<std::string> refused;
  std::string stays;
  DateTime joined;
  {
    RealmStage s(folder.path);
    const std::string call = "player/" + s.Login("a");
    Account& founder = s.realm.state.AccountOf("a");
    Clan& clan = s.realm.state.clans["owls"];
    // Townsfolk can only ask to join a private clan, so each attempt arrives as a letter that can
    // be refused.
    clan.id = clan.Name = "owls", clan.Recruitment = ClanRecruitmentType::Private;
    Enter(s.realm.state, *founder.player, clan, ClanRank::Leader);
    twoHoursIn(s, [&] {
      // Goes through a copy, because answering a letter removes it from the inbox.
      for (const PlayerInboxEntry& letter : std::vector(founder.player->Inbox.entries))
        if (letter.EntryType == InboxEntryType::JoinClanRequest)
          refused.insert(letter.PlayerPublicProfileID), s.Get(call + "/removeinboxmessage/" + letter.id);
    });
    EXPECT_GT(refused.size(), 1u);
    EXPECT_LT(refused.size(), 10u);
    // Now they can join without asking, but those who were refused must still stay away.
    clan.Recruitment = ClanRecruitmentType::Public;
    twoHoursIn(s, [] {});
    ASSERT_GT(clan.MemberCount(), 2);
    // A copy again, since removing members changes the map. The first who is not the leader may
    // stay, and all others are sent away.
    for (const auto& [id, rank] : std::map(clan.Members.begin(), clan.Members.end()))
      if (rank != ClanRank::Leader && !stays.empty()) {
        s.realm.chat.Act(founder, {.messageType = ClanMessageType::KickPlayer, .affectedPlayerId = id});
        refused.insert(id);
      } else if (rank != ClanRank::Leader) {
        stays = id, joined = s.realm.state.Find(id)->player->ClanJoinDate;
      }
    EXPECT_EQ(clan.MemberCount(), 2);
  }
  // A new realm on the same folder, so the refusals must have been saved and not just remembered.
  RealmStage s(folder.path);
  s.Login("a");
  twoHoursIn(s, [] {});
  const Clan& clan = s.realm.state.clans["owls"];
  EXPECT_GT(clan.MemberCount(), 2);
  for (const std::string& id : refused) EXPECT_TRUE(refused.count(id) == 1 && !clan.Members.contains(id)) << id;
  // An unchanged date shows that this member has been there all along and did not leave and come
  // back.
  EXPECT_EQ(s.realm.state.Find(stays)->player->ClanJoinDate, joined);
}

TEST(Realm, AdoptsTheOfflinePlayer) {
  const TemporaryFolder folder;
  {
    // This realm only serves to make a valid player, who is then written in the form of the
    // offline game's settings.
    RealmStage s("");
    const std::shared_ptr<Player> player = s.realm.state.NewPlayer();
    player->DisplayName = "Wren", player->PlayerProgress.Gold = 4321;
    player->PlayerProgress.GetAchievementProgress(AchievementId::LevelA).Achieved = true;
    Json settings = Json::Record();
    settings.Set("player_model_0", ToJson(*player));
    WriteFile(folder.path + "settings.json", settings.Write());
  }
  // Opens the folder that holds these settings but no realm so far, and the player at the first
  // seat takes over what is in them.
  RealmStage s(folder.path);
  EXPECT_EQ(s.LogIn("a", RealmState::FirstSeat).Player->DisplayName, "Wren");
  PlayerProgress& progress = s.realm.state.AccountOf("a").player->PlayerProgress;
  EXPECT_EQ(progress.Gold, 4321);
  EXPECT_TRUE(progress.AchievementComplete(AchievementId::LevelA)) << "or it is paid twice";
}

struct HomeCaller final : Caller {
  explicit HomeCaller(ServerSettings servers) : servers(std::move(servers)) {}
  const ServerSettings servers;
  std::string Address() const override { return servers.APIUrl; }
  // Empty because a HomeRealm works without being turned by the test. Ask still turns the client's
  // own frames.
  void Serve() override {}
};

// The client that opened the realm keeps running, without a window, until the other has left.
TEST(Home, IsSharedAndTakenOver) {
  const TemporaryFolder folder;
  // Optional, so that the test can close it at a chosen moment while `second` stays open.
  std::optional<HomeRealm> first(folder.path);
  // Asking for the servers before `second` exists makes `first` the one that opens the realm.
  const std::string address = first->Servers().APIUrl;
  ASSERT_FALSE(address.empty()) << first->Problem();
  HomeRealm second(folder.path);
  EXPECT_EQ(first->PlayerFolder(), folder.path);
  // Two clients cannot share a player's folder, so the second gets another one.
  EXPECT_NE(second.PlayerFolder(), folder.path);
  HomeCaller player(second.Servers());
  EXPECT_EQ(player.Address(), address);
  const std::string token = player.LogIn("b", player.servers.seat, player.servers.doorKey).sessionToken;
  // Closing blocks while somebody else is using the realm, so it runs beside the test.
  std::future<void> closing = std::async([&] { first.reset(); });
  EXPECT_EQ(closing.wait_for(std::chrono::milliseconds(200)), std::future_status::timeout);
  // The seat is free again although the realm behind it is still running, so a new window could
  // take it.
  EXPECT_EQ(PlayerSeat(folder.path).Folder(), folder.path);
  EXPECT_TRUE(player.Get("player/" + token + "/refreshsession").Good());
  // Ending the session is how the other player leaves, and this lets the closing go on.
  player.Get("clearsessiontoken/" + token);
  // If the closing still waits, the signal ends it, so that `get` below cannot block the whole
  // test run.
  if (closing.wait_for(std::chrono::duration<double>(LongEnough / 2)) != std::future_status::ready)
    ADD_FAILURE() << "nobody is left to wait for", std::raise(SIGINT);
  closing.get();
  EXPECT_FALSE(second.Servers().APIUrl.empty());
  // `second` has opened a realm itself, which has an address of its own.
  EXPECT_NE(second.Servers().APIUrl, address);
}

// As by Ctrl+C in the terminal of a window that was closed. Until then the terminal waits for the other window.
TEST(Home, IsHandedOverAfterABattleWhenInterrupted) {
  const TemporaryFolder folder;
  SteppedTime time(0.02);
  std::optional<HomeRealm> first(folder.path);
  // The result does not matter; the call makes `first` open the realm before `second` looks for
  // one.
  first->Servers();
  HomeRealm second(folder.path);
  HomeCaller other(second.Servers());
  const LoginPayload login = other.LogIn("b", other.servers.seat, other.servers.doorKey);
  const auto token = other.GetAs<BattleTokenPayload>("player/" + std::string(login.sessionToken) + "/joinbattle/0");
  // Optional, so that the player can drop out of the battle later on by a reset.
  std::optional<RelayPlayer> battle(std::in_place, token.battleToken, login.Player->PublicProfileID, "secret");
  ASSERT_TRUE(battle->Plays([&] { return battle->playing; }));
  // Atomic, because the line may be logged by the thread that closes the realm while this one
  // reads the flag.
  std::atomic<bool> explained = false;
  const LogListener log([&](const LogLine& line) { explained = explained || line.text.starts_with("Another window"); });
  std::future<void> closing = std::async([&] { first.reset(); });
  for (double left = LongEnough; !explained && left > 0; left -= 0.001)
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  // Only after this line is it known that the closing has begun to wait, so the signal comes later
  // than that.
  EXPECT_TRUE(explained);
  std::raise(SIGINT);
  // A battle is still going on, so even after the signal the realm has to stay for a while.
  EXPECT_EQ(closing.wait_for(std::chrono::milliseconds(200)), std::future_status::timeout);
  // Takes away the last player, after which nothing should hold the realm any longer.
  battle.reset();
  EXPECT_EQ(closing.wait_for(std::chrono::duration<double>(LongEnough)), std::future_status::ready);
  engine::standingSeconds += 1000;  // if it was ignored, the other player seems to have left now, and the realm closes
  closing.get();
  EXPECT_FALSE(second.Servers().APIUrl.empty());
}

TEST(Home, FinishesTheBattleOfAClosedWindow) {
  const TemporaryFolder folder;
  std::string guid;
  {
    SteppedTime time(0.02);
    HomeRealm home(folder.path);
    HomeCaller me(home.Servers());
    const LoginPayload login = me.LogIn("a", me.servers.seat, me.servers.doorKey);
    const std::string session = login.sessionToken;
    const auto token = me.GetAs<BattleTokenPayload>("player/" + session + "/joinbattle/0");
    RelayPlayer player(token.battleToken, login.Player->PublicProfileID, "secret");
    ASSERT_TRUE(player.Plays([&] { return player.playing; }));
    guid = player.connector.matchGUID();
    // The session ends in the middle of the battle. At the end of the scope `player` goes first
    // and `home` last, so the realm closes with a battle that nobody is playing any more.
    me.Get("clearsessiontoken/" + session);
  }
  RealmStage s(folder.path);
  // The battle counts as played, so it was finished and saved before the realm closed.
  EXPECT_EQ(s.LogIn("a").Player->Stats.TotalGames, 1);
  EXPECT_EQ(std::ranges::count(s.realm.state.battleLogs, guid, [](const auto& log) { return log.header.matchGUID; }),
            1);
}

TEST(Home, IsReopenedAfterItsClientWasKilled) {
  const TemporaryFolder folder;
  // Holding the lock here imitates a client that is gone but whose lock remains.
  std::optional<LockFile> killed(folder.path + "realm");  // the system has not cleaned up yet
  const std::string former = "http://127.0.0.1:9/";
  // The lock file names the servers of the realm, and this is how other clients find it. Here they
  // no longer answer.
  killed->Write(WriteJson(ServerSettings{.APIUrl = former, .statusUrl = former}));
  HomeRealm next(folder.path);
  // Frees the lock 100 milliseconds later, while Servers is already looking for a realm, so it has
  // to keep trying instead of giving up or trusting the former address.
  const std::future<void> clearing = std::async([&] {
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    killed.reset();
  });
  const ServerSettings servers = next.Servers();
  EXPECT_FALSE(servers.APIUrl.empty()) << next.Problem();
  EXPECT_NE(servers.APIUrl, former);
}

}  // namespace
