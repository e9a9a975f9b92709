// The web API follows the rules, and trusts no client.
#include "servers/web_server.h"

#include "catalogue/cards.h"
#include "catalogue/runes.h"
#include "core/standing_clock.h"
#include "engine/draw/bitmap.h"
#include "replies/battle_payloads.h"
#include "replies/clan_payloads.h"
#include "replies/player_payloads.h"
#include "replies/reward_payloads.h"
#include "replies/store_payloads.h"
#include "servers/chests.h"
#include "servers/clans.h"
#include "servers/days.h"
#include "servers/matches.h"
#include "shared_data/player/tutorial_provider.h"
#include "shared_data/rules/find.h"
#include "tests/servers/caller.h"

namespace {

// Runs the web server and its realm in the test's own process. Tests make calls as a client would,
// but also read and change the realm directly to set a scene or check its outcome. The realm is
// declared before the server, which is constructed with it, and so also outlives it.
struct ServerStage : Caller {
  RealmState realm;
  WebServer server{engine, realm};
  ServerStage() {
    // Tokens are made up here, so that no relay has to run. The profile key makes those of two
    // players in the same match differ, and the guid ties both to that match.
    realm.relayToken = [](const auto& player, const auto& match, const std::string& guid) {
      return player.profileKey + ":127.0.0.1:1:" + match.bracket + ":" + guid + ":1";
    };
  }
  std::string Address() const override { return server.Settings().APIUrl; }
  // Besides answering calls, this lets the server notice that the clock or the calendar has
  // changed, so tests call it directly after such a change.
  void Serve() override { server.Process(); }

  // Settles a battle between these two, which the second one wins, with this rune or without one.
  std::string Fight(const std::string& bracket, const std::string& first, const std::string& second, int rune = 0) {
    // No battle is simulated: a match is entered by hand, begun, and settled with a log that is
    // filled in here. The order of the players matters, since `first` gets index 0 and `second`
    // index 1 in the match, its profiles and the log.
    const std::string guid = SecretGuid();
    realm.matches[guid] = {.bracket = bracket, .players = {&realm.AccountOf(first), &realm.AccountOf(second)}};
    // The rune is stored under the winner's public id, not under the name of the device. 0 stands
    // for no rune.
    realm.matches[guid].runes[realm.AccountOf(second).player->PublicProfileID] = rune;
    battle::BattleLog log = BeginBattle(realm, guid);
    log.header.winningPlayer = WinningPlayer::Player1;
    // The winner has destroyed three towers and the loser one. Other tests count on this 3, for
    // instance for rune points and for the shields of a clan's chest.
    log.header.playerDestructionPoints = std::array{1, 3}, log.header.playerUsedRune = std::array{false, rune != 0};
    SettleBattle(realm, guid, log);
    // The match stays in the realm after it is settled, so callers can look up its profiles and
    // rewards by this guid.
    return guid;
  }
};

// All calls are made for one player, whose record must be the same afterwards. Status 200 in the
// table does not mean success: such a call is well formed, but may not change anything either.
TEST(WebServer, RefusesInvalidCalls) {
  ServerStage s;
  const std::string me = s.Login("a");
  Player& player = *s.realm.AccountOf("a").player;
  const struct {
    const char* what;
    std::string path;
    int status;
  } cases[] = {
      {"no session", "player/nobody/joinbattle/0", 401},
      {"an empty session", "player//joinbattle/0", 401},
      {"no such call", "player/" + me + "/fly", 404},
      {"not a number", "player/" + me + "/levelupcard/x/True", 400},
      {"a card that the player does not have", "player/" + me + "/swapcard/0/0/80/0", 200},
      {"no such deck", "player/" + me + "/swapcard/9/0/1/0", 400},
      {"a kingdom that the player has not won", "player/" + me + "/setkingdom/4", 403},
      {"an empty chest slot", "player/" + me + "/openchest/1/True", 200},
      {"no such chest slot", "player/" + me + "/openchest/-1/True", 400},
      {"an upgrade without rune points", "upgraderune/" + me + "/1", 200},
      {"invalid characters", "player/" + me + "/pushtokenupdate/x/%FF", 400},
  };
  // Without gems, the purchase of a chest below must fail for lack of them. This comes before the
  // record is written down, since it changes the record itself.
  player.PlayerProgress.Gems = 0;
  // Comparing the whole record as text also finds a change in a field that no single check here
  // would look at.
  const std::string before = WriteJson(player);
  for (const auto& c : cases) EXPECT_EQ(s.Get(c.path).status, c.status) << c.what;
  // Refusals that happen in normal play are valid replies with a reason.
  EXPECT_EQ(s.Get("purchasechest/" + me + "/3").body, R"({"Succeeded":false,"ErrorMessage":"NotEnoughGems"})");
  EXPECT_EQ(WriteJson(player), before);
  // The same path is valid with Get. With Post it has to count as an unknown call.
  EXPECT_EQ(s.Ask(HttpMethod::Post, "player/" + me + "/joinbattle/0").status, 404);
  // Knowing a social id proves nothing.
  EXPECT_EQ(s.Ask(HttpMethod::Post, "player/" + me + "/movesocialidtoplayer/FB", {{"socialID", "7"}}).body,
            R"({"Succeeded":false,"ErrorMessage":"SignInNotChecked"})");
}

TEST(WebServer, OpensChestsForGems) {
  ServerStage s;
  const std::string me = s.Login("a");
  Player& player = *s.realm.AccountOf("a").player;
  // The slot has a chest whose unlocking has not been started, so it can be opened only for gems.
  player.PlayerProgress.CurrentChests[0] = ChestSlot{.Rarity = 2};
  const int gold = player.PlayerProgress.Gold, gems = player.PlayerProgress.Gems;
  // The last part of the path says whether the player agrees to pay gems. With False the chest
  // stays closed and in its slot, which the next call relies on.
  EXPECT_EQ(s.Get("player/" + me + "/openchest/0/False").body, R"({"Succeeded":false,"ErrorMessage":"ChestNotReady"})");
  const auto chest = s.GetAs<ChestOpenPayload>("player/" + me + "/openchest/0/True");
  ASSERT_TRUE(chest.Reward);
  EXPECT_GT(chest.gemsSpent, 0);
  // A chest can contain gems itself, so the price alone does not explain the new balance. With 100
  // gems, a price of 12 and 2 gems inside, 90 must be left.
  EXPECT_EQ(player.PlayerProgress.Gems, gems - chest.gemsSpent + chest.Reward->Gems);
  EXPECT_EQ(player.PlayerProgress.Gold, gold + chest.Reward->Gold);
  EXPECT_FALSE(chest.Reward->CardRewards.empty());
  // The slot must be free again, or the same chest could be opened a second time.
  EXPECT_FALSE(player.PlayerProgress.CurrentChests[0]);
  EXPECT_EQ(player.PlayerProgress.GetAchievementProgress(AchievementId::ChestsA).Progress, 1);
}

// Names that are empty, blank, broken by a line end or 21 letters long are refused. A space within
// the name and a letter outside ASCII are fine.
TEST(WebServer, ChecksTheNamesOfNewClans) {
  ServerStage s;
  const std::string me = s.Login("a");
  const struct {
    std::string name;
    bool good;
  } cases[] = {
      {"", false}, {"   ", false}, {"up\nand down", false}, {std::string(21, 'W'), false}, {"Die Ähren", true}};
  for (const auto& c : cases) {
    Caller::Form form{{"clanName", c.name}, {"locationType", "International"}, {"recruitment", "Public"}};
    // The other fields get acceptable values in every case, so only the name can decide whether
    // the clan is created.
    for (const char* number :
         {"icon", "background", "border", "minTier", "inactiveDaysAutoKick", "inactiveDaysAutoDemote"})
      form.emplace_back(number, "1");
    Read<CreateClanPayload> reply(s.Ask(HttpMethod::Post, "clans/createclan/" + me, form).body);
    EXPECT_EQ(reply->Succeeded, c.good) << c.name;
  }
}

// The table also shows which rule comes first: an invitation opens a closed clan and makes up for
// a tier that is too low, but it does not help if the clan is full.
TEST(WebServer, LetsPlayersIntoAClanIfTheyFit) {
  using enum JoinClanRequestResult;
  using enum ClanRecruitmentType;
  ServerStage s;
  // The limit comes from the rules, so the cases for the last place and for a full clan stay right
  // when the limit is changed.
  const int most = s.realm.meta.clanRuleset.maxMembers;
  const struct {
    const char* what;
    int members, lowestTier;
    ClanRecruitmentType entry;
    bool invited;
    JoinClanRequestResult result;
  } cases[] = {
      {"the last place", most - 1, 3, Public, false, Success},   {"none left", most, 3, Public, true, ClanFull},
      {"for higher tiers", 1, 4, Public, false, NotMinimumTier}, {"closed", 1, 3, Closed, false, ClanClosed},
      {"on request", 1, 3, Private, false, RequestPending},      {"by invitation", 1, 4, Closed, true, Success}};
  for (const auto& c : cases) {
    // The description of the case also names the account, so each case has a player of its own who
    // has not joined a clan in an earlier one.
    Account& account = s.realm.AccountOf(c.what);
    // With tier 3, a clan that asks for 3 just admits the player, and one that asks for 4 does
    // not.
    account.player->PlayerProgress.Tier = 3;
    Clan clan{.MinimumTier = c.lowestTier, .Recruitment = c.entry};
    for (int i = 0; i < c.members; ++i) clan.Members[std::to_string(i)] = ClanRank::Member;
    if (c.invited) clan.InvitedPlayers.insert(account.player->PublicProfileID);
    // Join() is called directly, with a clan that exists only in this loop and is not entered in
    // the realm.
    EXPECT_EQ(Join(s.realm, account, clan), c.result) << c.what;
  }
}

// The limits are inclusive: a clan with ten members is found with a minimum or a maximum of 10,
// but not with a minimum of 11 or a maximum of 9.
TEST(WebServer, FindsClansWithinTheLimitsOfTheSearch) {
  ServerStage s;
  const std::string me = s.Login("a");
  // This is the only clan in the realm, so a search finds either one clan or none.
  Clan& clan = s.realm.clans["owls"];
  clan.Name = "The Quiet Owls", clan.Score = 500;
  clan.LocationType = ClanLocationType::Continent, clan.Location = "EU";
  for (int i = 0; i < 10; ++i) clan.Members[std::to_string(i)] = ClanRank::Member;
  const struct {
    const char *field, *within, *beyond;
  } cases[] = {{"minMembers", "10", "11"}, {"maxMembers", "10", "9"},         {"minScore", "500", "501"},
               {"maxScore", "500", "499"}, {"locationContinent", "EU", "AS"}, {"locationType", "Continent", "Country"}};
  for (const auto& c : cases)
    for (const char* limit : {c.within, c.beyond}) {
      // Only one field is sent. The missing ones must not restrict the search, or the clan would
      // not be found with the value in `within` either.
      const std::string found = s.Ask(HttpMethod::Post, "clans/searchclans/" + me, {{c.field, limit}}).body;
      EXPECT_EQ(Read<SearchClanPayload>(found)->Clans.size() == 1, limit == c.within) << c.field;
    }
}

TEST(WebServer, OpensAClansChestOnceAWeek) {
  ServerStage s;
  const std::string me = s.Login("a");
  Player& player = *s.realm.AccountOf("a").player;
  Clan& clan = s.realm.clans["owls"];
  // Both sides need the id: the player's record points to the clan, and the clan must know its own
  // name.
  player.ClanID = clan.id = "owls";
  StartClanWeek(s.realm, clan);
  // Nobody has won a shield for the clan yet, so there is nothing to open.
  EXPECT_FALSE(s.GetAs<ChestOpenPayload>("player/" + me + "/openclanchest").Succeeded);
  // A single entry with the greatest number of shields fills the chest at once, without any
  // battles.
  clan.ClanChestProgress["a"] = s.realm.meta.clanRuleset.GetMaxShields();
  const int gold = player.PlayerProgress.Gold;
  EXPECT_TRUE(s.GetAs<ChestOpenPayload>("player/" + me + "/openclanchest").Succeeded);
  const ChestContentsRarityRule& chest = *s.realm.meta.GetChestById(s.realm.meta.GetChestIDByName("Clan"));
  const int level = clan.ClanChestLevel(s.realm.meta.clanRuleset);
  // The amount of gold is random, so only its lower bound can be checked: what the player had,
  // plus the least that a chest of this level gives.
  EXPECT_GE(player.PlayerProgress.Gold, gold + chest.GoldMinForTierUncapped(level)) << "the fuller, the more";
  // Repairing the record must not make it forget that this week's chest has been opened.
  player.Repair(s.realm.meta);  // as when the servers start
  EXPECT_FALSE(s.GetAs<ChestOpenPayload>("player/" + me + "/openclanchest").Succeeded);
}

TEST(WebServer, KeepsAtMostTwoFreeChests) {
  ServerStage s;
  const std::string me = s.Login("a");
  Player& player = *s.realm.AccountOf("a").player;
  const DateTime longAgo = DateTime::UtcNow() - TimeSpan::Days(9);
  // Nine days have passed since both chests were due. If each missed chest were kept, far more
  // than two could be opened now.
  player.NextFreeChest = player.NextChampionChest = longAgo;
  player.ChampionChestRarityBump = 1, player.ChampionChestPoints = 10;
  player.PlayerProgress.Tier = 4;
  for (const char* kind : {"openfreechest", "openchampionchest"}) {
    int opened = 0;
    // Nine attempts are well above the limit of two, so a third chest would be noticed.
    for (int i = 0; i < 9; ++i) {
      player.ProcessFreeChests(s.realm.meta), player.ProcessChampionChests(s.realm.meta);  // as a ping does
      const auto chest = s.GetAs<ChestOpenPayload>("player/" + me + "/" + kind);
      // A chest counts only if it was filled for the player's tier, 4. The check of Succeeded
      // comes first, because a refused call need not have a reward to look into.
      opened += chest.Succeeded && chest.Reward->ChestTier == 4;
    }
    EXPECT_EQ(opened, 2) << kind;
  }
  EXPECT_EQ(player.ChampionChestPoints, 0) << "they belonged to the first chest";
  EXPECT_EQ(player.ChampionChestRarityBump, 0) << "the next one has to be improved anew";
}

TEST(WebServer, MatchesTwoPlayers) {
  ServerStage s;
  const std::string ann = s.Login("a"), bo = s.Login("b");
  // The first player finds nobody and waits in a new match. The second one joins it, so there is
  // one match with two players, not two matches.
  const auto first = s.GetAs<BattleTokenPayload>("player/" + ann + "/joinbattle/0");
  const auto second = s.GetAs<BattleTokenPayload>("player/" + bo + "/joinbattle/0");
  EXPECT_NE(first.battleToken, second.battleToken);  // each with a key of their own
  ASSERT_EQ(s.realm.matches.size(), 1u);
  EXPECT_EQ(s.realm.matches.begin()->second.players.size(), 2u);
  // From here on the realm believes that battles have begun, and a search whose battle has begun
  // can no longer be cancelled.
  s.realm.hasBegun = [](auto&) { return true; };
  EXPECT_FALSE(
      s.GetAs<GenericResultPayload>("player/" + ann + "/cancelbattle/" + std::string(first.battleToken)).Succeeded);
  // No reward before the battle is decided, whatever a client claims.
  const std::string reward = "/getmatchreward/ranked/" + s.realm.matches.begin()->first;
  // The battle has not been settled, so the server has no result to pay for, although the call
  // names a real match and one of its players.
  EXPECT_EQ(s.GetAs<GenericResultPayload>("player/" + ann + reward).ErrorMessage, "BattleResultMissing");
  // Nobody can cancel another player's search.
  const auto third = s.GetAs<BattleTokenPayload>("player/" + s.Login("c") + "/joinbattle/0");
  // The first player uses the third player's token here. The reply does not matter, only that both
  // matches are still there.
  s.Get("player/" + ann + "/cancelbattle/" + std::string(third.battleToken));
  EXPECT_EQ(s.realm.matches.size(), 2u);
}

// A difference of up to 300 points is allowed in both directions. Players with 1000 and 1300
// points meet, but those with 1000 and 1301 do not.
TEST(WebServer, MatchesOnlyPlayersOfSimilarStrength) {
  for (const int ahead : {-301, -300, 0, 300, 301}) {
    // Each difference needs a new realm, or players would still be waiting from the case before.
    ServerStage s;
    const std::string ann = s.Login("a"), bo = s.Login("b");
    s.realm.AccountOf("a").player->PlayerProgress.VictoryPoints = 1000;
    s.realm.AccountOf("b").player->PlayerProgress.VictoryPoints = 1000 + ahead;
    for (const std::string& session : {ann, bo}) s.Get("player/" + session + "/joinbattle/0");
    // If the two do not fit, each of them waits in a match of their own and there are two matches.
    EXPECT_EQ(s.realm.matches.size() == 1, std::abs(ahead) <= 300) << ahead;
  }
}

TEST(WebServer, RewardsBothPlayersOnce) {
  ServerStage s;
  const std::string ann = s.Login("a"), bo = s.Login("b");
  Player &loser = *s.realm.AccountOf("a").player, &winner = *s.realm.AccountOf("b").player;
  // Nobody loses points in the first tier, so the loser needs enough of them to have left it.
  loser.AddVictoryPoints(s.realm.meta, 260);
  const std::string reward = "/getmatchreward/ranked/" + s.Fight("ranked", "a", "b");
  const auto lost = s.GetAs<PlayerBattleRewardPayload>("player/" + ann + reward);
  EXPECT_FALSE(lost.PlayerWon || lost.Chest);
  EXPECT_LT(lost.VictoryPoints, 0);
  // The loss is reported as a negative number, so it is added: with 260 points and -20 in the
  // reply, 240 must be left.
  EXPECT_EQ(loser.PlayerProgress.VictoryPoints, 260 + lost.VictoryPoints);
  EXPECT_GT(lost.GoldAward, 0);
  for (int asked = 0; asked < 2; ++asked) {  // a client asks again if the reply got lost
    const auto won = s.GetAs<PlayerBattleRewardPayload>("player/" + bo + reward);
    EXPECT_TRUE(won.PlayerWon && won.Chest);
    // The winner began with no points, so the total has to equal the reward, also after the second
    // call. If asking paid again, it would be twice as much.
    EXPECT_EQ(winner.PlayerProgress.VictoryPoints, won.VictoryPoints);
    EXPECT_EQ(winner.Stats.Wins, 1);
  }
}

TEST(WebServer, ADuelLeavesARunesRestAsItWas) {
  ServerStage s;
  s.Login("a"), s.Login("b");
  auto& runes = s.realm.AccountOf("b").player->Season.Runes;
  const int id = s.realm.meta.SeasonRule.RuneInfo[0].RuneId;
  // The rune has level 2 and a boost that is still unused. An empty LastUsed means that it has not
  // been played yet.
  runes.push_back({.RuneId = id, .Level = 2, .CooldownBoosted = true});
  const std::string duel = s.Fight("friendly", "a", "b", id);
  // The winner has index 1 in the match. A friendly battle uses the rune at its real level,
  // although it does not use it up.
  EXPECT_EQ(s.realm.matches[duel].profiles[1].ActiveDeck.RuneLevel, 2);
  EXPECT_TRUE(runes[0].CooldownBoosted && runes[0].LastUsed == DateTime());
  s.Fight("ranked", "a", "b", id);
  // A ranked battle must have done both: used the boost and noted the time. If either were left
  // out, the expression would be true.
  EXPECT_FALSE(runes[0].CooldownBoosted || runes[0].LastUsed == DateTime());
}

TEST(WebServer, GivesPrestigeTiersTheirOwnChest) {
  ServerStage s;
  const std::string me = s.Login("b");
  s.Login("a");
  Player& player = *s.realm.AccountOf("b").player;
  const MetaRuleset& rules = s.realm.meta;
  // The points for tier 11 are given at once. Prestige tiers begin with tier 9, so this is the
  // third of them.
  player.AddVictoryPoints(rules, rules.TierRules[11]);
  const int own = rules.GetChestIDByName("GuardianBattle1");
  const auto& slots = player.PlayerProgress.CurrentChests;
  // Four victories fill the four chest slots in order. The test expects the special chest exactly
  // once, and in the last slot.
  for (int victory = 0; victory < 4; ++victory) s.Fight("ranked", "a", "b");
  // Empty slots count as 0, so that the search does not read a chest that is not there.
  EXPECT_EQ(std::ranges::count(slots, own, [](const auto& slot) { return slot ? slot->Rarity : 0; }), 1);
  ASSERT_EQ(slots[3]->Rarity, own);
  const auto chest = s.GetAs<ChestOpenPayload>("player/" + me + "/openchest/3/True");
  // Prestige tiers count from 0 in the reply, hence tier 11 is reported as 11 - 9 = 2.
  EXPECT_EQ(chest.Tier, 2);  // won in the third prestige tier
}

TEST(WebServer, CountsAChallengeToItsEnd) {
  ServerStage s;
  const std::string me = s.Login("b");
  s.Login("a");
  Player& player = *s.realm.AccountOf("b").player;
  // Below this level the player could not join, and the calls below would fail for the wrong
  // reason.
  player.PlayerProgress.Level = s.realm.challenges.MinPlayerLevel;
  const ChallengeRule& rule = s.realm.challenges.Challenges[0];
  EXPECT_EQ(s.GetAs<GenericResultPayload>("player/" + me + "/joinchallengebattle/0").ErrorMessage, "ChallengeEnded");
  // A second tap on the same challenge has to succeed too, but must not count as another entry,
  // nor start the run again.
  for (int tap = 0; tap < 2; ++tap)
    EXPECT_TRUE(s.GetAs<JoinChallengePayload>("player/" + me + "/joinchallenge/" + rule.Id).Succeeded);
  EXPECT_EQ(player.ChallengeHistory.ChallengeEntryCount[rule.Id], 1);
  const std::string other = s.realm.challenges.Challenges[1].Id;
  // Only one challenge can be played at a time.
  EXPECT_FALSE(s.GetAs<JoinChallengePayload>("player/" + me + "/joinchallenge/" + other).Succeeded);
  const int points = player.PlayerProgress.VictoryPoints, first = rule.OneTimeRewards[0].WinsRequired;
  for (int win = 1; win <= rule.MaxWins; ++win) {
    // Before every win up to the last one the run is still open, so its chest must not be given
    // out yet.
    EXPECT_FALSE(s.GetAs<ChestOpenPayload>("player/" + me + "/openchallengechest").Reward);
    const std::string guid = s.Fight("challenge " + rule.Id, "a", "b");
    const auto& reward = s.realm.matches[guid].rewards[player.PublicProfileID];
    // Later steps can bring rewards as well, so their presence alone is not enough. The gold tells
    // the first step apart, and it must appear after exactly that win: if it needs 3 wins, at 3
    // and not at 2 or 4.
    EXPECT_EQ(bool(reward.ChallengeRewards) && reward.ChallengeRewards->GoldAwarded == rule.OneTimeRewards[0].GoldAward,
              win == first);
    EXPECT_EQ(reward.ChallengeCompleted, win == rule.MaxWins);
  }
  // However many wins a challenge brings, the points for ranked battles stay as they were.
  EXPECT_EQ(player.PlayerProgress.VictoryPoints, points);
  EXPECT_GT(player.PlayerProgress.ELO, 0) << "without points, only a rating leads to stronger opponents";
  const auto chest = s.GetAs<ChestOpenPayload>("player/" + me + "/openchallengechest");
  ASSERT_TRUE(chest.Reward);
  EXPECT_GE(chest.Reward->Gold, rule.MaxGoldAward());
  // Opening the chest ends the run, which frees the player to join a challenge again.
  EXPECT_TRUE(player.ChallengeState.id.empty());

  // After giving up, players keep what their wins have added, and a battle that is still running no longer counts.
  s.Fight("ranked", "a", "b");
  EXPECT_EQ(player.PlayerProgress.ELO, 0) << "the player fights for points again";
  // The player gives up twice, first without a win and then with as many wins as the first reward
  // needs. The second run also shows that this reward is not paid again.
  for (const int wins : {0, first}) {
    s.Get("player/" + me + "/joinchallenge/" + rule.Id);
    for (int win = 0; win < wins; ++win) {
      const std::string guid = s.Fight("challenge " + rule.Id, "a", "b");
      EXPECT_FALSE(s.realm.matches[guid].rewards[player.PublicProfileID].ChallengeRewards) << "only in the first run";
    }
    EXPECT_TRUE(s.GetAs<LeaveChallengePayload>("player/" + me + "/leavechallenge").Succeeded);
    // This battle is settled after the player has left. It must not raise the number of wins, on
    // which the contents of the chest depend.
    s.Fight("challenge " + rule.Id, "a", "b");
    EXPECT_EQ(player.ChallengeState.Wins, wins);
    const auto left = s.GetAs<ChestOpenPayload>("player/" + me + "/openchallengechest");
    EXPECT_EQ(left.Succeeded, wins > 0);
    // Without a win there is no chest and no reward, so the count of cards below would have
    // nothing to read.
    if (!wins) continue;
    int cards = 0;
    for (const CardRewardObject& pile : left.Reward->CardRewards) cards += pile.Quantity;
    // The number of cards grows evenly with the wins: with 10 cards for each win, a run with 3
    // wins gives 30.
    EXPECT_EQ(cards, wins * rule.ChestContents.CardCountPerTier);
  }
  EXPECT_EQ(player.PlayerProgress.ELO, 0) << "while the points are recent";
}

TEST(WebServer, FollowsTheRulesOfEachChallenge) {
  ServerStage s;
  s.Login("a"), s.Login("b");
  Player& player = *s.realm.AccountOf("b").player;
  const int tier = player.PlayerProgress.Tier = 4;
  for (const ChallengeRule& rule : s.realm.challenges.Challenges)
    for (const OneTimeChallengeRewardRule& step : rule.OneTimeRewards) {
      // Each run is set to one win before the step, so that a single battle reaches it. For a step
      // at 6 wins the state begins with 5.
      player.ChallengeState = {.id = rule.Id, .Wins = step.WinsRequired - 1};
      const Match& match = s.realm.matches[s.Fight("challenge " + rule.Id, "a", "b")];
      // A card of the day may be boosted only where the rules of the challenge allow it. 0 means
      // that no card is.
      EXPECT_EQ(BoostedCardOf(s.realm, match) != 0, rule.allowCardOfTheDay) << rule.Id;
      const GenericRewardPayload& given = *match.rewards.at(player.PublicProfileID).ChallengeRewards;
      // Collected by card id, the reward can be compared with the rule whatever order the cards
      // come in.
      std::map<int, int> cards;
      for (const CardRewardObject& pile : given.CardPayloads) cards[pile.CardId] = pile.Quantity;
      EXPECT_EQ(cards, step.CardAward) << rule.Id;
      // Only chests that were filled for the player's tier are counted, so a chest of another tier
      // is noticed as one too few.
      EXPECT_EQ(std::ranges::count(given.ChestPayloads, tier, &ChestOpenPayload::Tier), std::ssize(step.ChestAwards))
          << rule.Id;
      EXPECT_EQ((std::array{given.GoldAwarded, given.GemsAwarded, given.DustAwarded}),
                (std::array{step.GoldAward, step.GemAward, step.DustAward}))
          << rule.Id;
    }
}

TEST(WebServer, GivesBothPlayersTheDeckOfAChallenge) {
  ServerStage s;
  s.Login("a"), s.Login("b");
  // The levels differ on purpose. The player in the challenge has level 4, and the lent cards as
  // well as both castles must follow that level, not the opponent's 7.
  s.realm.AccountOf("a").player->PlayerProgress.Level = 7;
  s.realm.AccountOf("b").player->PlayerProgress.Level = 4;
  const auto& rules = s.realm.challenges.Challenges;
  const auto lends = std::ranges::find_if(rules, [](const ChallengeRule& rule) { return !rule.overrideDecks.empty(); });
  // The rest of the test reads the rule that was found, which would not be possible at the end of
  // the list.
  ASSERT_NE(lends, rules.end());
  const Deck& lent = lends->overrideDecks[0].Deck;
  // Only the second player takes part in the challenge, yet the opponent has to get its deck as
  // well.
  s.realm.AccountOf("b").player->ChallengeState.id = lends->Id;
  const auto& match = s.realm.matches[s.Fight("challenge " + lends->Id, "a", "b")];
  for (const PlayerProfile& player : match.profiles)
    for (size_t i = 0; i < lent.SpellCards.size(); ++i)
      EXPECT_EQ(std::pair(player.ActiveDeck.SpellCards.at(i).CardId, player.ActiveDeck.SpellCards.at(i).Level),
                std::pair(lent.SpellCards[i], 4));
  for (const PlayerProfile& player : match.profiles) EXPECT_EQ(player.Level, 4) << "of castle and towers";
  EXPECT_EQ(s.realm.AccountOf("b").player->PlayerProgress.ELO, 0) << "it says nothing about the winner's own cards";
}

// Each of these victories destroys three towers.
TEST(WebServer, PaysForARankedVictory) {
  ServerStage s;
  s.Login("a"), s.Login("b");
  const MetaRuleset& rules = s.realm.meta;
  Player &weak = *s.realm.AccountOf("a").player, &player = *s.realm.AccountOf("b").player;
  // Both totals are set again before every battle, so each reward depends only on the given
  // difference and not on the battles before. The returned reward is a copy, so it stays the same
  // when more matches are added.
  const auto wins = [&](int opponentIsAhead) {
    player.PlayerProgress.VictoryPoints = 200, weak.PlayerProgress.VictoryPoints = 200 + opponentIsAhead;
    return s.realm.matches[s.Fight("ranked", "a", "b")].rewards.at(player.PublicProfileID);
  };
  const int runePoints = player.Season.RunePoints;
  const PlayerBattleRewardPayload reward = wins(0);
  EXPECT_EQ(player.Season.RunePoints, runePoints + 3);
  // An equal opponent is worth 30 points. A lead or a lag of 100 points changes this by 5, to 35
  // or 25, as the next calls check.
  EXPECT_EQ(reward.VictoryPoints, 30);
  EXPECT_EQ(weak.PlayerProgress.VictoryPoints, 200) << "nobody loses points in the first tier";
  EXPECT_EQ(wins(100).VictoryPoints, 35) << "a strong opponent is worth more";
  EXPECT_EQ(wins(-100).VictoryPoints, 25);
  // The rules list the gold by the number of destroyed towers, beginning with one, so the entry
  // for three towers has index 2.
  EXPECT_EQ(reward.GoldAward, ValueAt(rules.GoldRewardForDestructionByTier, player.PlayerProgress.Tier).at(2));
  EXPECT_EQ(reward.RunePoints, 3);
  // The second battle reached 200 + 35 = 235. The third one ended at 225, and the highest value
  // must not follow it down.
  EXPECT_EQ(player.Stats.HighestVictoryPoints, 235);
  for (const AchievementId goal : {AchievementId::WinA, AchievementId::TierA})
    EXPECT_TRUE(std::ranges::count(reward.achievementPayloads, goal, &AchievementReportPayload::AchievementId));
  // With the day's limit already reached, the next victory still counts but brings no gold.
  player.Stats.GoldRewardedBattlesToday = rules.MaximumDailyGoldRewardedBattles;
  EXPECT_EQ(wins(0).GoldAward, 0) << "a day's gold is limited";
  // The four victories have filled all slots by now. Each chest has to be the one that the
  // rotation names for its place, and of the tier in which it was won.
  for (size_t slot = 1; slot < 4; ++slot) {
    const ChestSlot& chest = *player.PlayerProgress.CurrentChests[slot];
    EXPECT_EQ(std::pair(chest.Rarity, chest.Tier),
              std::pair(rules.ChestRewardRuleset.ChestRotation[slot], player.PlayerProgress.Tier));
  }
  const auto streaks = [&] { return std::pair(player.Stats.CurrentWinStreak, weak.Stats.CurrentLossStreak); };
  EXPECT_EQ(streaks(), std::pair(4, 4));
  // The roles are swapped. A single battle ends both the streak of wins and the streak of losses.
  s.Fight("ranked", "b", "a");
  EXPECT_EQ(streaks(), std::pair(0, 0));
}

TEST(WebServer, DestroyedTowersFillTheChampionsAndTheClansChest) {
  ServerStage s;
  // The clock must stand still, so that the clan's week cannot end between two battles. It is
  // released at the end, since it is shared with the tests that follow.
  standingClock = DateTime(2027, 1, 13);  // a Wednesday, in the middle of the clan's week
  s.Login("a"), s.Login("b");
  Player& player = *s.realm.AccountOf("b").player;
  const std::string& id = player.PublicProfileID;
  Clan& clan = s.realm.clans["owls"];
  player.ClanID = clan.id = "owls";
  clan.Members[id] = ClanRank::Leader;
  // This comes after the clock is set, so that the week is the one around that date.
  StartClanWeek(s.realm, clan);
  // The loop below counts on 10 points for the first improvement. If the rules change, the test
  // stops here and not with a puzzling number later.
  ASSERT_EQ(s.realm.meta.ChestRewardRuleset.ChampionPointsNeeded(0), 10);
  const int before = player.CurrentChampionChestRarity(s.realm.meta);
  for (int battle = 1; battle <= 4; ++battle) {
    s.Fight("ranked", "a", "b");  // three towers each
    // The battles bring 3, 6, 9 and 12 points in all, so only the fourth one passes 10 and
    // improves the chest by one step.
    EXPECT_EQ(player.CurrentChampionChestRarity(s.realm.meta), before + (battle == 4)) << battle;
    EXPECT_EQ(clan.ClanChestProgress[id], 3 * battle);
  }
  standingClock.reset();
}

TEST(WebServer, FillsChestsAsPromised) {
  ServerStage s;
  Player& player = *s.realm.AccountOf("a").player;
  const MetaRuleset& rules = s.realm.meta;
  player.AddVictoryPoints(rules, rules.TierRules[7]);
  const int tier = player.PlayerProgress.Tier;
  // A chest keeps the tier in which it was won. One from four tiers below must be filled by the
  // numbers of that tier, even if the player has climbed since.
  for (const int won : {tier - 4, tier})  // the tier in which the chest was won
    for (const char* name : {"Wooden", "Silver", "Golden", "Magic", "Champion7"}) {
      const int id = rules.GetChestIDByName(name);
      std::map<Rarity, int> counts;
      int all = 0;
      for (const CardRewardObject& card : FillChest(s.realm, id, won, player).CardRewards)
        counts[card.Rarity] += card.Quantity, all += card.Quantity;
      // The kinds of cards are random, but their total is fixed by the chest and its tier.
      EXPECT_EQ(all, rules.GetChestById(id)->CardCountForTier(won)) << name;
      // Common cards are left out here. For the rarer ones the rules promise a least number, and
      // chance may add to it but never take away.
      for (const Rarity rarity : {Rarity::Uncommon, Rarity::Rare, Rarity::Heroic, Rarity::Titan})
        EXPECT_GE(counts[rarity],
                  rules.ChestRewardRuleset.MinimumCardCountForRarity(id, rarity, won, rules, &player, -1))
            << name << " " << int(rarity);
    }
  // A chest with a choice gives nothing before the player has chosen.
  const int gold = player.PlayerProgress.Gold;
  const int draft = rules.GetChestIDByName("ChallengeDraft");
  const ChestReward reward = FillChest(s.realm, draft, tier, player);
  ASSERT_EQ(reward.CardRewardChoices.size(), 2u);
  // Each of the two choices offers as many cards as the chest has drafts.
  EXPECT_EQ(int(reward.CardRewardChoices[0].size()), rules.GetChestById(draft)->Drafts);
  EXPECT_EQ(player.PlayerProgress.Gold, gold);
  // The choice is kept in the player's record, where it waits for the player's decision.
  EXPECT_EQ(player.PendingDraftRewards.size(), 1u);
}

// The average worth of a chest, by the gold that the shop asks for such cards.
double WorthOf(const std::function<ChestReward()>& open) {
  // Contents are random, so one chest says little. The average of 300 is steady enough to compare
  // chests with each other.
  constexpr int Opened = 300;
  const std::map<Rarity, int> prices{
      {Rarity::Common, 9}, {Rarity::Uncommon, 38}, {Rarity::Rare, 200}, {Rarity::Titan, 475}, {Rarity::Heroic, 2500}};
  int64_t worth = 0;
  for (int i = 0; i < Opened; ++i) {
    const ChestReward reward = open();
    worth += reward.Gold;
    // Gold counts as it is and each card at its price: a chest with 100 gold and 4 uncommon cards
    // is worth 100 + 4 * 38 = 252. A rarity without a price would throw here, so it cannot be
    // forgotten silently.
    for (const CardRewardObject& card : reward.CardRewards) worth += card.Quantity * prices.at(card.Rarity);
  }
  return double(worth) / Opened;
}

TEST(WebServer, SellsChestsThatAreWorthTheirPrice) {
  ServerStage s;
  // A fixed seed gives the same chests in each run, so the comparison of averages cannot fail now
  // and then by chance.
  s.realm.random = Random(1);
  const MetaRuleset& rules = s.realm.meta;
  Player& player = *s.realm.AccountOf("a").player;
  // The loop counts in the player's own tier, so that the prices, which are read from the player's
  // progress, always belong to the same tier as the contents.
  for (int& tier = player.PlayerProgress.Tier; tier < 9; ++tier) {
    double before = 0;
    // The order of the names matters: within a tier, each chest has to give more for a gem than
    // the one before it in this list.
    for (const char* name : {"Golden", "Magic", "Heroic", "GrandHeroic"}) {
      const int id = rules.GetChestIDByName(name);
      const bool heroic = rules.ChestRewardRuleset.IsHeroicChest(id);
      // In the lower tiers the shop has no offers of this kind, so there is no price worth
      // comparing.
      if (heroic && tier < rules.StoreRules.MinimumHeroicOfferTier) continue;
      int withHero = 0, opened = 0;
      const double worth = WorthOf([&] {
        const ChestReward reward = FillChest(s.realm, id, tier, player);
        // A chest with several heroic cards is counted once. The count must match the number of
        // opened chests, because the card is promised in every one of them and not just on
        // average.
        withHero += std::ranges::count(reward.CardRewards, Rarity::Heroic, &CardRewardObject::Rarity) > 0, ++opened;
        return reward;
      });
      const double perGem = worth / player.PlayerProgress.GetChestCost(rules, id);
      EXPECT_GT(perGem, before) << name << " in tier " << tier;
      EXPECT_TRUE(!heroic || withHero == opened) << name << " in tier " << tier;
      before = perGem;
    }
  }
}

// Also for players who lose all their battles. Giving up after each win pays no better than playing on.
TEST(WebServer, TheChestOfAChallengeIsWorthItsFee) {
  ServerStage s;
  s.realm.random = Random(1);
  Player& player = *s.realm.AccountOf("a").player;
  const int golden = s.realm.meta.GetChestIDByName("Golden");
  for (int& tier = player.PlayerProgress.Tier = 4; tier < 10; tier += 2) {
    // A gem's worth is measured by the golden chest of the same tier. The entry fee is then
    // compared with what it would have bought there.
    const double perGem = WorthOf([&] { return FillChest(s.realm, golden, tier, player); }) /
                          player.PlayerProgress.GetChestCost(s.realm.meta, golden);
    for (const ChallengeRule& rule : s.realm.challenges.Challenges) {
      const auto worth = [&](const ChallengeState& run) {
        return WorthOf([&] { return FillChest(s.realm, rule.ChestOf(run), run.Wins, tier, player); });
      };
      const double paid = perGem * rule.GemEntryFee, all = worth({.Wins = rule.MaxWins});
      // Even a run without a single win must give back more than 80 percent of the fee's worth.
      EXPECT_GT(worth({.Losses = rule.MaxLosses, .Complete = true}), 0.8 * paid) << rule.Id << " in tier " << tier;
      // If the full run has 10 wins, ten chests for one win each may together be worth at most 1.2
      // times the chest for all 10. Otherwise it would pay to give up early and join again.
      EXPECT_LT(worth({.Wins = 1, .Complete = true}) * rule.MaxWins, 1.2 * all) << rule.Id << " in tier " << tier;
    }
  }
}

TEST(WebServer, PaysForEachGoalOnce) {
  ServerStage s;
  Player& player = *s.realm.AccountOf("a").player;
  const int gold = player.PlayerProgress.Gold;
  std::vector<AchievementReportPayload> changed;
  // The total goes from 9 to 10 and 11. One of these steps completes the goal, and counting on
  // beyond it must not pay again.
  for (const int chests : {9, 1, 1}) CountForGoals(s.realm.meta, player, AchievementId::ChestsA, chests, changed);
  EXPECT_EQ(std::ranges::count(changed, true, &AchievementReportPayload::JustCompleted), 1);
  EXPECT_EQ(player.PlayerProgress.Gold, gold + s.realm.meta.GetAchievementRule(AchievementId::ChestsA)->GoldReward);
}

TEST(WebServer, SellsWhatTheShopShows) {
  ServerStage s;
  const std::string me = s.Login("a");
  Player& player = *s.realm.AccountOf("a").player;
  player.PlayerProgress.Level = 10;
  std::set<DailyDealType> sold;
  for (int day = 0; day < 10; ++day) {
    // The number of the day also serves as the tier, so ten rounds cover the tiers 0 to 9 as well
    // as ten sets of deals.
    player.PlayerProgress.Tier = day;
    // The purse is filled up each day, so that no purchase fails for lack of gold or gems.
    player.PlayerProgress.Gold = player.PlayerProgress.Gems = 100000;
    // An empty time is long past, so fetching the shop's contents brings in new deals.
    player.StoreContents.NextStoreRotation = {};
    s.Get("fetchstorecontents/" + me);
    const auto& deals = player.StoreContents.DailyDeals;
    for (size_t slot = 0; slot < deals.size(); ++slot) {
      // The call names the rotation from which the deal was taken, since a slot has another deal
      // after the next one.
      const std::string deal = std::to_string(slot) + "/False/" + std::to_string(player.StoreContents.RotationCount);
      const auto bought = s.GetAs<PurchaseDailyDealPayload>("purchasedailydeal/" + me + "/" + deal);
      // A deal gives one kind of thing, so the sum of all kinds must be its quantity. A chest adds
      // 1 only if it was filled for the current tier; a wrong one makes the sum too small.
      int given = bought.GoldAwarded + bought.GemsAwarded + bought.DustAwarded + bought.RunesAwarded;
      for (const CardRewardObject& pile : bought.CardPayloads) given += pile.Quantity;
      for (const ChestOpenPayload& chest : bought.ChestPayloads) given += chest.Reward->ChestTier == day;
      EXPECT_EQ(given, deals[slot].Quantity) << deals[slot].ToString();
      EXPECT_EQ(bought.goldSpent + bought.gemsSpent, deals[slot].Price) << deals[slot].ToString();
      // The same slot of the same rotation cannot be bought twice.
      EXPECT_FALSE(s.GetAs<PurchaseDailyDealPayload>("purchasedailydeal/" + me + "/" + deal).Succeeded);
      sold.insert(deals[slot].DealType);
    }
    EXPECT_EQ(s.GetAs<ChestOpenPayload>("purchasechest/" + me + "/3").Reward->ChestTier, day);
  }
  // With this many deals, fewer than four different kinds would mean that the choice hardly
  // varies.
  EXPECT_GE(sold.size(), 4u);
}

TEST(WebServer, RewardsALevelWhateverBroughtIt) {
  // The order of the members matters: the login comes first, and the later ones refer to the
  // account and the player found before them.
  struct Scene : ServerStage {
    std::string me = Login("a");
    Account& account = realm.AccountOf("a");
    Player& player = *account.player;
    int cardId = player.PlayerProgress.Cards.front().CardId;
  };
  const struct {
    const char* what;
    std::function<HttpReply(Scene&)> gain;
  } cases[] = {
      {"an upgrade",
       [](Scene& s) { return s.Get("player/" + s.me + "/levelupcard/" + std::to_string(s.cardId) + "/False"); }},
      {"a donation",
       [](Scene& s) {
         // A donation needs somebody else in the same clan who asks for the card, so a second
         // player is set up here with a request for up to five.
         Player& bo = *s.realm.AccountOf("b").player;
         s.player.ClanID = bo.ClanID = "owls";
         ClanMessage& request = s.realm.donationRequests["request"];
         request.InitiatingPlayer = bo.PublicProfileID, request.CardRequest = s.cardId, request.TotalAllowed = 5;
         return s.Get("player/" + s.me + "/donatecards/request/5");
       }},
      {"a letter",
       [](Scene& s) {
         const std::string id =
             s.player.Inbox.AddCustomerServiceMessage(DateTime::UtcNow(), "", "", 9, 0, 0, "", 0, 0).id;
         return s.Get("player/" + s.me + "/removeinboxmessage/" + id);
       }},
  };
  for (const auto& c : cases) {
    Scene s;
    PlayerProgress& progress = s.player.PlayerProgress;
    // The player lacks a single point of experience for level 3. Whatever a case brings is
    // therefore enough, and the cases differ only in the way it is gained.
    progress.Level = 2, progress.CumulativeExperience = s.realm.meta.CumulativeProgressionRules[2] - 1;
    // Twenty cards are enough both for an upgrade and for giving five away.
    progress.Cards.front().Quantity = 20;
    s.Get("fetchstorecontents/" + s.me);
    // Besides counting the locked deals, this checks that each lock agrees with the level that the
    // player sees.
    const auto locked = [&] {
      const auto& deals = s.player.StoreContents.DailyDeals;
      for (const DailyDeal& deal : deals)
        EXPECT_EQ(deal.Locked, deal.DisplayUnlockLevel > s.player.DisplayLevel()) << c.what;
      return std::ranges::count(deals, true, &DailyDeal::Locked);
    };
    const auto before = locked();
    const int gems = progress.Gems;
    const std::string reply = c.gain(s).body;
    EXPECT_EQ(progress.Level, 3) << c.what;
    EXPECT_EQ(progress.Gems, gems + s.realm.meta.GetAchievementRule(AchievementId::LevelA)->GemReward) << c.what;
    // The client learns of the completed goal from the reply to the very call that brought the
    // level.
    EXPECT_NE(reply.find("\"JustCompleted\":true"), reply.npos) << c.what << ": " << reply;
    // The new level has to unlock deals in the shop that was fetched before, without another
    // fetch.
    EXPECT_LT(locked(), before) << c.what;
    // The same call is made again. Whether it still succeeds does not matter, but the reward for
    // the level must not be paid a second time.
    c.gain(s);
    EXPECT_EQ(progress.Gems, gems + 10) << c.what;
  }
}

TEST(WebServer, TakesGemsOnlyForMissingGold) {
  ServerStage s;
  const std::string me = s.Login("a");
  Player& player = *s.realm.AccountOf("a").player;
  s.Get("fetchstorecontents/" + me);
  const int price = player.StoreContents.DailyDeals[1].Price, rotation = player.StoreContents.RotationCount;
  const std::string deal = "purchasedailydeal/" + me + "/1/";
  // One piece of gold is missing, and the gems could make up for it.
  player.PlayerProgress.Gold = price - 1, player.PlayerProgress.Gems = 10;
  // False means that the player has not agreed to pay with gems, so the purchase fails although
  // there are enough.
  EXPECT_FALSE(s.GetAs<PurchaseDailyDealPayload>(deal + "False/" + std::to_string(rotation)).Succeeded);
  // This names a rotation that is not the current one. The player would otherwise pay for a deal
  // other than the one on the screen.
  EXPECT_FALSE(s.GetAs<PurchaseDailyDealPayload>(deal + "True/" + std::to_string(rotation + 1)).Succeeded);
  EXPECT_TRUE(s.GetAs<PurchaseDailyDealPayload>(deal + "True/" + std::to_string(rotation)).Succeeded);
  EXPECT_EQ(player.PlayerProgress.Gold, 0);
  // The missing piece of gold costs one gem and the rest is paid in gold, so 10 gems become 9.
  EXPECT_EQ(player.PlayerProgress.Gems, 9);
}

TEST(WebServer, SellsEachOfferOnceAndForALimitedTime) {
  ServerStage s;
  const std::string me = s.Login("a");
  Player& player = *s.realm.AccountOf("a").player;
  const int tier = player.PlayerProgress.Tier = 4;
  // This is a copy, because each purchase removes an offer from the player's record while the loop
  // is still running.
  const auto offers = player.OfferState.CurrentOffers;
  ASSERT_GE(offers.size(), 2u);
  for (const auto& [track, offer] : offers) {
    const auto picture = s.engine.Use<Http>().Ask({.address = offer.ImageURL});
    // The server runs in the same thread as the test, so both have to be given turns until the
    // picture has arrived.
    WaitUntil([&] { return picture->done; }, LongEnough, [&] { s.Frame(), s.Serve(); }, 0.0001);
    EXPECT_TRUE(ReadBitmap(picture->body)) << offer.ImageURL;
    const std::string call = "purchaseoffer/" + me + "/" + track + "/" + offer.Offer + "/False";
    const int gems = player.PlayerProgress.Gems;
    // The first purchase succeeds and the repeated one is refused, so the gems are taken once.
    for (const bool succeeds : {true, false}) {
      Read<PurchaseOfferPayload> bought(s.Ask(HttpMethod::Post, call).body);
      EXPECT_EQ(bought->Succeeded, succeeds) << track;
      for (const ChestOpenPayload& chest : bought->ChestPayloads) EXPECT_EQ(chest.Reward->ChestTier, tier) << track;
    }
    EXPECT_EQ(player.PlayerProgress.Gems, gems - offer.quantity);
  }
  EXPECT_TRUE(player.OfferState.CurrentOffers.empty());
  // The player's weeks count from the first login. Moving it back six days makes this the seventh
  // day of the first week.
  player.Stats.FirstLogin = player.Stats.FirstLogin - TimeSpan::Days(6);
  s.Get("player/" + me + "/checknewoffers");
  EXPECT_TRUE(player.OfferState.CurrentOffers.empty()) << "there are no offers on the last days of a week";
  // One more day completes the week. A new one begins, with as many offers as the first.
  player.Stats.FirstLogin = player.Stats.FirstLogin - TimeSpan::Days(1);
  s.Get("player/" + me + "/checknewoffers");
  EXPECT_EQ(player.OfferState.CurrentOffers.size(), offers.size());
}

TEST(WebServer, GivesEachGiftOnce) {
  ServerStage s;
  const std::string me = s.Login("a");
  Player& player = *s.realm.AccountOf("a").player;
  s.Login("a");
  ASSERT_EQ(player.Inbox.entries.size(), 1u);  // one gift a day
  const int gold = player.PlayerProgress.Gold, gift = s.realm.meta.ConsecutiveLoginDayRewards[0].GoldAward;
  // The third login gives a new session, and the calls below use it. The gift is the same one that
  // came with the first.
  const std::string again = s.Login("a"), id = player.Inbox.entries[0].id;
  // Removing the message hands out its gift. The second call finds no such message and must not
  // pay.
  s.Get("player/" + again + "/removeinboxmessage/" + id), s.Get("player/" + again + "/removeinboxmessage/" + id);
  EXPECT_EQ(player.PlayerProgress.Gold, gold + gift);
  // The account now looks as if it had last been used yesterday, so the next login begins a new
  // day.
  s.realm.AccountOf("a").days = {{DateTime::UtcNow().Date() - TimeSpan::Days(1)}};
  const std::string tomorrow = s.Login("a");
  ASSERT_EQ(player.Inbox.entries.size(), 1u);
  // The days of the row count from 0, so the gift of the second day has the number 1.
  EXPECT_EQ(player.Inbox.entries[0].DayAward, 1);
  const int gems = player.PlayerProgress.Gems;
  // Both tutorial rewards are asked for twice, as after a lost reply, and each must be given once.
  s.Get("player/" + tomorrow + "/awardtutorialgems/"), s.Get("player/" + tomorrow + "/awardtutorialgems/");
  EXPECT_EQ(player.PlayerProgress.Gems, gems + 10);
  const int before = player.PlayerProgress.Gold;
  s.Get("player/" + tomorrow + "/tutorialonechest/"), s.Get("player/" + tomorrow + "/tutorialonechest/");
  EXPECT_EQ(player.PlayerProgress.Gold, before + SharedConstants::TutorialBattleGold);
  // The tutorial's chest fills one of the four slots, and the repeated call must not fill another.
  EXPECT_EQ(player.EmptyChestSlots(), 3);
  // If the player already had this card, there would be no reason to give gold for it.
  std::erase_if(player.PlayerProgress.Cards, [](const Card& card) { return card.CardId == CardId::Phantom; });
  player.currentActiveTutorial = Tutorial::TutorialSecondMetagame;
  for (const int given : {100, 0}) {  // for the titan that the tutorial sells
    // The gold is taken away before the second call, so a repeated gift would show as 100 and not
    // be hidden in the balance.
    player.PlayerProgress.Gold = 0;
    s.Get("player/" + tomorrow + "/settutorial/4/1");
    EXPECT_EQ(player.PlayerProgress.Gold, given);
  }
}

TEST(WebServer, GivesWhatEachDayAndEachRankOfRunesPromises) {
  ServerStage s;
  Player& player = *s.realm.AccountOf("a").player;
  const MetaRuleset& rules = s.realm.meta;
  player.PlayerProgress.Tier = 4;
  std::string call;
  const int days = int(rules.ConsecutiveLoginDayRewards.size());
  // The loop runs one day longer than the table. On that day the index stays at the last entry,
  // because of the min() below.
  for (int day = 0; day <= days; ++day) {  // the last gift is repeated
    SCOPED_TRACE(day);
    // Each round is the next day, so every login brings the next gift.
    standingClock = DateTime(2027, 1, 12 + day);
    call = "player/" + s.Login("a");
    const LoginDayReward& gift = rules.ConsecutiveLoginDayRewards[size_t(std::min(day, days - 1))];
    // The order of these five amounts must be the same as in the array that has() returns, since
    // they are added place by place.
    const std::array won{gift.GoldAward, gift.GemAward, gift.DustAward, gift.RuneAward, gift.CardQuantity};
    const auto has = [&] {
      const PlayerProgress& purse = player.PlayerProgress;
      const Card* card = player.GetCardById(gift.CardAward);
      return std::array{purse.Gold, purse.Gems, purse.CraftingDust, player.Season.RunePoints,
                        card ? card->Quantity : 0};
    };
    std::array expected = has();
    for (size_t i = 0; i < won.size(); ++i) expected[i] += won[i];
    // The newest message is the last one, and it has today's gift.
    const auto given =
        s.GetAs<GenericRewardPayload>(call + "/removeinboxmessage/" + std::string(player.Inbox.entries.back().id));
    // A chest adds random gold and cards of its own. The exact balance can therefore be compared
    // only on days without one.
    if (!gift.ChestAward) {
      EXPECT_EQ(has(), expected);
    }
    EXPECT_EQ(given.ChestPayloads.size(), size_t(gift.ChestAward != 0));
    for (const ChestOpenPayload& chest : given.ChestPayloads)
      EXPECT_EQ(std::pair(chest.ChestId, chest.Reward->ChestTier), std::pair(gift.ChestAward, 4));
  }
  // Every rune is raised to its highest level, so the awards for all ranks can be collected. With
  // five entries in Cost, that is level 4.
  for (const SeasonRuneInfo& rune : rules.SeasonRule.RuneInfo)
    Append(player.Season.Runes, &RuneStat::RuneId, rune.RuneId).Level = int(rune.Cost.size()) - 1;
  for (size_t rank = 0; rank < rules.SeasonRule.RuneRankCompleteAwards.size(); ++rank) {
    const auto given = s.GetAs<GenericRewardPayload>(call + "/collectrunerankaward/" + std::to_string(rank));
    for (const AwardPart& part : rules.SeasonRule.RuneRankCompleteAwards[rank].Parts)
      if (part.Type == AwardType::Chest) {
        // A chest from a rank must be the promised one and filled for tier 4. at() fails clearly
        // if the reply has no chest at all.
        EXPECT_EQ(std::pair(given.ChestPayloads.at(0).ChestId, given.ChestPayloads[0].Reward->ChestTier),
                  std::pair(part.AwardId, 4));
      }
  }
  standingClock.reset();
}

TEST(WebServer, LimitsGuessesOfLinkCodes) {
  ServerStage s;
  const std::string owner = s.Login("a"), thief = s.Login("b");
  const std::string code = s.Get("player/" + owner + "/generatedevicelink").body;
  const auto tryCode = [&](const std::string& guess) {
    return s.Ask(HttpMethod::Post, "player/" + thief + "/linkdevicetoplayer/" + guess, {{"deviceID", "b"}}).body;
  };
  // These guesses use up the attempts that the server allows.
  for (int guess = 0; guess < 20; ++guess) EXPECT_EQ(tryCode(std::to_string(guess)), "UnknownCode");
  // After too many guesses even the right code is refused, with the same answer, so the guesser
  // does not learn that it was right.
  EXPECT_EQ(tryCode(code), "UnknownCode");
  // A new code lifts the block, so that the owner can still link a device.
  const std::string next = s.Get("player/" + owner + "/generatedevicelink").body;
  EXPECT_EQ(tryCode(next), "OK");
}

// Players can log in on another device after their client has crashed.
TEST(WebServer, EndsSilentSessions) {
  ServerStage s;
  s.Login("a");
  Account& account = s.realm.AccountOf("a");
  // The second device belongs to the same account, so its login competes with the session of the
  // first.
  account.devices.insert("b");
  EXPECT_EQ(s.LogIn("b").LoginResult, "AlreadyLoggedIn");
  // Moving the last call back makes the session look silent, without the test having to wait.
  account.lastCall -= 100;
  EXPECT_EQ(s.LogIn("b").LoginResult, "OK");
}

TEST(WebServer, ServesPlayersDespiteManyOpenConnections) {
  // The connections are of two kinds: those that never send a request, and those that send one and
  // do not read the reply.
  for (const char* call : {"", "GET /status.json HTTP/1.1\r\n\r\n"}) {
    ServerStage s;
    const ServerSettings servers = s.server.Settings();
    // In the address, 17 characters of scheme, host and colon come before the port, and the path
    // of the API comes after it.
    const uint16_t port = ReadPort(std::string_view(servers.APIUrl).substr(17, servers.APIUrl.rfind("/api") - 17));
    std::vector<std::unique_ptr<TcpSocket>> open;
    for (int i = 0; i < 300; ++i) {
      open.push_back(std::make_unique<TcpSocket>(s.engine.Use<Network>()));
      open.back()->Connect({ThisMachine, port});
      open.back()->Send(call);
    }
    // Both players have to get in while the 300 connections are still held open.
    for (const char* player : {"a", "b"}) EXPECT_FALSE(s.Login(player).empty()) << player << " " << call;
    // What has arrived is read first, since otherwise the end of the connection might not be
    // noticed yet.
    const auto given = [](const auto& socket) {
      socket->ReceiveAll();
      return socket->PeerClosed() || socket->Now() != TcpSocket::State::Open;
    };
    // The server has to give up idle connections to make room, at least 100 of the 300.
    EXPECT_GE(std::count_if(open.begin(), open.end(), given), 100);
  }
}

TEST(WebServer, BeginsTheDayForPlayersWhoAreOnline) {
  ServerStage s;
  const std::string me = s.Login("a");
  Player& player = *s.realm.AccountOf("a").player;
  // No free chest can come due now. The flag CheckFreeChests can then only mean that the record
  // has changed because the day began.
  player.NextFreeChest = DateTime::Latest();
  PlayerStats& stats = player.Stats;
  s.realm.AccountOf("a").days = {{DateTime::UtcNow().Date() - TimeSpan::Days(1)}};
  // The count is set to 5 before each ping. The first ping begins the day and resets it to 0, the
  // second finds the day begun and leaves the 5.
  for (const int counted : {0, 5}) {  // only the first ping begins the day
    stats.GoldRewardedBattlesToday = 5;
    Read<ServerPingPayload> ping(s.Ask(HttpMethod::Post, "player/" + me + "/ping").body);
    EXPECT_EQ(stats.GoldRewardedBattlesToday, counted);
    EXPECT_EQ(ping->CheckFreeChests, counted == 0) << "the player's record has changed";
  }
}

// The clock goes from the 12th over the 13th to the 17th, back to the 13th and on to the 18th.
// Days seen before bring no second gift: on the return to the 13th there are still 3, and on the
// second 17th still 6.
TEST(WebServer, BeginsEachDayOnceWhereverTheClockHasBeen) {
  ServerStage s;
  // daysBefore is the row of days without a gap before this one. On the first 17th it is 0, since
  // the 14th to 16th were missed. After these have been played, it is 5.
  const struct {
    int day, gifts, daysBefore;
  } starts[] = {{12, 1, 0}, {13, 2, 1}, {17, 3, 0}, {13, 3, 1}, {14, 4, 2},
                {15, 5, 3}, {16, 6, 4}, {17, 6, 5}, {18, 7, 6}};
  for (const auto& start : starts) {
    standingClock = DateTime(2027, 1, start.day);
    s.Login("a");
    Player& player = *s.realm.AccountOf("a").player;
    EXPECT_EQ(int(player.Inbox.entries.size()), start.gifts) << start.day;
    EXPECT_EQ(player.Stats.ConsecutiveDaysLoggedIn, start.daysBefore) << start.day;
    const bool newWeek = start.day == 12 || start.day == 18;  // the first visit, and a Monday
    // After the check the value is set to 5, so the next round can tell a reset from a value that
    // was kept. Only a new week may set it to 0.
    EXPECT_EQ(std::exchange(player.Stats.WeeklyDonated, 5), newWeek ? 0 : 5) << start.day;
  }
  standingClock.reset();
}

// The clock goes a day ahead, over the end of the clan's week, and back while people play.
TEST(WebServer, LosesNothingWhenTheClockIsSetBack) {
  ServerStage s;
  Clan& clan = s.realm.clans["owls"];
  clan.id = "owls";
  StartClanWeek(s.realm, clan);
  // The clan's week ends between the two times: twelve hours after `today` and twelve hours before
  // `tomorrow`.
  const DateTime today = clan.ChestNextResetTime - TimeSpan::Hours(12), tomorrow = today + TimeSpan::Days(1);
  standingClock = today;
  // Seasons last a single day here, so the step to tomorrow ends one as well.
  StartSeasons(s.realm, 1);
  s.Serve();
  const int season = s.realm.calendar.season;
  const std::string me = s.Login("a"), call = "player/" + me;
  Player& player = *s.realm.AccountOf("a").player;
  const auto gifts = [&] {
    return std::ranges::count(player.Inbox.entries, InboxEntryType::DailyLoginBonus, &PlayerInboxEntry::EntryType);
  };
  // One visit at the given time: the server notices the clock, the client sends a ping, and the
  // shop is fetched so that its deals can change.
  const auto lives = [&](DateTime now) {
    standingClock = now;
    s.Serve();
    Read<ServerPingPayload> ping(s.Ask(HttpMethod::Post, call + "/ping").body);
    s.Get("fetchstorecontents/" + me);
    return *ping;
  };
  const int streak = player.Stats.ConsecutiveDaysLoggedIn, card = s.realm.calendar.cardOfTheDay;
  clan.ClanChestProgress["a"] = 7;
  // As long as the clock has not gone back, there is nothing for the client to fetch again.
  EXPECT_FALSE(lives(today).CheckChallenges);
  lives(tomorrow);
  EXPECT_TRUE(clan.ClanChestProgress.empty());
  player.PlayerProgress.CurrentChests[0] = ChestSlot{.Rarity = SharedConstants::TutorialOneChest};
  // The unlocking starts by tomorrow's clock. Once the clock is back, its end would lie a whole
  // day too far ahead.
  player.StartUnlockChest(0, s.realm.meta);
  EXPECT_NE(s.realm.calendar.cardOfTheDay, card);
  const int shop = player.StoreContents.RotationCount;

  EXPECT_TRUE(lives(today).CheckChallenges) << "the client must fetch the corrected record";
  EXPECT_EQ(gifts(), 2);
  // The shields of the interrupted week are back, although the new week had already emptied them.
  EXPECT_EQ(clan.ClanChestProgress["a"], 7);
  EXPECT_EQ(s.realm.calendar.cardOfTheDay, card);
  const ChestSlot& chest = *player.PlayerProgress.CurrentChests[0];
  // The end of the unlocking has been moved back with the clock, so the player does not wait for
  // the extra day.
  EXPECT_LE(chest.OpenTargetTime, today + TimeSpan::Hours(12));

  lives(tomorrow);
  EXPECT_EQ(gifts(), 2) << "no day begins twice";
  EXPECT_EQ(player.Stats.ConsecutiveDaysLoggedIn, streak + 1);
  // Compared with the first visit tomorrow, the shop has changed once more, while the streak and
  // the season below have moved on only by one since the start.
  EXPECT_EQ(player.StoreContents.RotationCount, shop + 1);
  EXPECT_EQ(s.realm.calendar.season, season + 1);
  standingClock.reset();
}

TEST(WebServer, RepairsTheDeckForATutorialBattle) {
  ServerStage s;
  const std::string me = s.Login("a");
  Player& player = *s.realm.AccountOf("a").player;
  const auto fits = [&](Tutorial lesson) {
    return TolvarkTutorialProvider::TutorialStateIsValid(s.realm.meta, player, lesson, 0, DateTime::UtcNow());
  };
  for (const Tutorial lesson : {Tutorial::TutorialFirstMatch, Tutorial::TutorialSecondMatch}) {
    // An empty deck is not valid for either lesson, so there is something to repair.
    player.currentActiveTutorial = lesson, player.Decks[0] = {};
    EXPECT_FALSE(fits(lesson));
    s.Get("player/" + me + "/fixtutorial/" + std::to_string(int(lesson)) + "/0");
    EXPECT_TRUE(fits(lesson));
    EXPECT_EQ(player.Decks[0].TroopCards.size(), 4u) << "a battle needs a full hand";
    // Repairing the deck must not move the player on to another lesson.
    EXPECT_EQ(player.currentActiveTutorial, lesson);
  }
}

TEST(WebServer, GivesEmotesCostumesAroundHolidays) {
  ServerStage s;
  // The days lie before, on and after the holidays, so a costume that begins too early or stays
  // too long is noticed.
  const std::pair<DateTime, const char*> days[] = {
      {{2026, 10, 23}, ""}, {{2026, 10, 31}, "HW"}, {{2026, 11, 3}, ""}, {{2027, 2, 14}, "VD"}};
  for (const auto& [day, set] : days) {
    standingClock = day;
    EXPECT_EQ(s.LogIn("a").currentEmoteSet, set) << day.Write();
  }
  standingClock.reset();
}

TEST(WebServer, BringsChallengesBackEachYear) {
  ServerStage s;
  // The end on 29 February is the difficult part, as most years do not have that day.
  ChallengeRule rule{.StartDate = {2028, 2, 1}, .EndDate = {2028, 2, 29}, .DisplayUpcomingStart = {2027, 12, 1}};
  // The server reads the challenges from this text, so replacing it is enough. Serve() then works
  // out the dates for the current day.
  s.realm.challengeText.text = WriteJson(ChallengesRuleset{.Challenges = std::vector{rule}});
  // On 28 February 2028 the challenge is still running. On the 29th it is over and moves to the
  // next year, where it ends on 1 March, since 2029 has no 29 February. In 2032 it ends on the
  // 29th again.
  const std::pair<DateTime, DateTime> ends[] = {{{2028, 2, 28}, {2028, 2, 29}},
                                                {{2028, 2, 29}, {2029, 3, 1}},
                                                {{2031, 7, 1}, {2032, 2, 29}},
                                                {{2027, 1, 1}, {2028, 2, 29}}};  // the clock is set back
  std::string known;
  for (const auto& [day, end] : ends) {
    standingClock = day;
    s.Serve();
    const ChallengeRule& now = s.realm.challenges.Challenges.at(0);
    EXPECT_EQ(now.EndDate.Write(), end.Write());
    EXPECT_EQ(now.StartDate.Text("MMdd") + now.DisplayUpcomingStart.Text("MMdd"), "02011201");
    // The announcement belongs to the December before the end, 90 days earlier. If its year were
    // not moved properly, it could lie 455 days before.
    EXPECT_LT(now.EndDate - now.DisplayUpcomingStart, TimeSpan::Days(100));
    // The hash of the text must differ from that of the round before, because clients compare it
    // to learn of new dates.
    EXPECT_NE(std::exchange(known, s.realm.challengeText.hash), s.realm.challengeText.hash) << "clients must fetch it";
  }
  standingClock.reset();
}

TEST(WebServer, BeginsNewSeasonsAndDays) {
  ServerStage s;
  const std::string me = s.Login("a");
  Player& player = *s.realm.AccountOf("a").player;
  player.AddVictoryPoints(s.realm.meta, 700);
  // The points that remain after a season depend on the tier, so they are looked up before the
  // tier changes.
  const int left = s.realm.meta.TierResetRules[size_t(player.PlayerProgress.Tier)];
  Clan& clan = s.realm.clans["owls"];
  clan.id = "owls";
  clan.Season.Runes = {{.RuneId = RuneId::EmpowerWarriors, .Unlocked = true}};
  // Entering the clan shares its runes with the player, which the next check shows.
  Enter(s.realm, player, clan, ClanRank::Leader);
  EXPECT_TRUE(player.IsRuneUnlocked(RuneId::EmpowerWarriors));
  player.PlayerProgress.BestSeasonRank = 1;
  // With 900 points against 700, this player is ahead, so the first one ends the season in second
  // place.
  s.realm.AccountOf("b").player->AddVictoryPoints(s.realm.meta, 900);
  StartSeasons(s.realm, 7);
  s.Serve();

  const std::string news = s.Get("news.json").body;
  // The calendar is put back by a day, so the server takes the present for a new day.
  s.realm.calendar.day = s.realm.calendar.day - TimeSpan::Days(1);
  s.Serve();
  EXPECT_EQ(s.Get("news.json").body, news) << "a new day alone is no news";

  const int season = s.realm.calendar.season, chosen = s.realm.calendar.candidates[2];
  // The player votes for the third candidate, and it becomes the card of the day when the next day
  // begins.
  s.Get("cardoftheday/" + me + "/2");
  // Two seasons of seven days fit into these 15 days, but the number of the season may rise only
  // by one.
  s.realm.calendar.seasonBegan = s.realm.calendar.seasonBegan - TimeSpan::Days(15);
  s.realm.calendar.day = s.realm.calendar.day - TimeSpan::Days(1);
  s.Serve();
  EXPECT_EQ(s.realm.calendar.cardOfTheDay, chosen);
  EXPECT_EQ(s.realm.calendar.season, season + 1) << "the second season is skipped, because the server did not run";
  EXPECT_EQ(s.realm.meta.SeasonRule.SeasonId, season + 1);
  EXPECT_TRUE(s.realm.meta.SeasonRule.NewCards.empty()) << "cards of the last season are no longer new";
  EXPECT_EQ(player.PlayerProgress.VictoryPoints, left);
  // The list of the last season must show the points from before the reset, with the second place
  // at index 1.
  EXPECT_EQ(Read<std::vector<Json>>(s.Get("leaderboards/lastseason").body)->at(1)["VictoryPoints"].Text(), "700");
  // Second place is noted for the last season, but it is worse than the best rank of 1, which
  // therefore stays.
  EXPECT_EQ(std::pair(player.PlayerProgress.LastSeasonRank, player.PlayerProgress.BestSeasonRank), std::pair(2, 1));
  // The clan has a single member, so its score is what this player has left.
  EXPECT_EQ(clan.Score, left);
  const int points = s.realm.meta.SeasonRule.StartingRunePointsByTier.at(size_t(player.PlayerProgress.Tier));
  EXPECT_EQ(std::pair(player.Season.RunePoints, player.PlayerProgress.StartingRunes), std::pair(points, points));
  ShareClanRunes(s.realm, player);
  EXPECT_FALSE(player.IsRuneUnlocked(RuneId::EmpowerWarriors)) << "the clan's runes start afresh, too";

  // A season can be shorter than a day, to try out its end. Players in the prestige tiers then get a chest.
  player.PlayerProgress.Tier = 11;
  player.PlayerProgress.VictoryPoints = s.realm.meta.TierRules[9] + 100;
  // A twenty-fourth of a day is one hour. With the beginning set 1.5 hours back, exactly one
  // season has ended.
  s.realm.calendar.seasonDays = 1.0 / 24;
  s.realm.calendar.seasonBegan = DateTime::UtcNow() - TimeSpan::Hours(1.5);
  s.Serve(), s.Serve();
  EXPECT_EQ(s.realm.calendar.season, season + 2);
  ASSERT_EQ(player.Inbox.entries.back().EntryType, InboxEntryType::PrestigeAward);
  // Tier 11 is the third prestige tier, so the award is for number 2, counted from 0.
  EXPECT_EQ(player.Inbox.entries.back().ChestAwardTiers, std::vector{2});
  // Prestige points are those above the threshold of tier 9, here the 100 that were added.
  EXPECT_EQ(player.PlayerProgress.PrestigePoints, 100);
}

}  // namespace
