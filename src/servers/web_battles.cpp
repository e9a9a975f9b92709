// Battles: finding an opponent, the rewards of both players, and replays.
#include <algorithm>

#include "replies/battle_payloads.h"
#include "servers/web_endpoint.h"
#include "shared_data/rules/find.h"

namespace {

using Call = WebCallToServer;
using battle::BattleLog;

constexpr int SearchSeconds = 10;  // until a client asks for a wider search
constexpr size_t MostLogsKept = 20;
const std::string ChallengeBracket = "challenge ";  // and its id: its players meet only each other
// Empty: the battle belongs to no challenge.
std::string ChallengeOf(const WebServer::Match& match) {
  return match.bracket.starts_with(ChallengeBracket) ? match.bracket.substr(ChallengeBracket.size()) : "";
}

std::string PublicProfile(Call& call) {
  const WebServer::Account* account = call.server.Find(call.arguments[0]);
  if (!account) throw Refused(404, "no such player");
  return WriteJson(call.server.ProfileOf(*account));
}

// During a battle this is the profile as it was at the beginning: both clients must build the battle with the same
// cards.
std::string BattleProfile(Call& call) {
  if (const WebServer::Account* account = call.server.Find(call.arguments[0]))
    if (const WebServer::Match* match = call.server.FightOf(*account))
      for (const PlayerProfile& profile : match->profiles)
        if (profile.PlayerProfileID == call.arguments[0]) return WriteJson(profile);
  return PublicProfile(call);
}

// ---- Finding a battle

BattleTokenPayload TokenFor(Call& call, const std::string& guid) {
  BattleTokenPayload answer;
  answer.battleToken = call.server.relayToken(*call.account, call.server.matches.at(guid), guid);
  answer.increaseRangeRequestInterval = SearchSeconds;
  answer.isCancelable = true;
  call.account->matchGUID = guid;
  return answer;
}

// Gives up a match in which this player was still waiting for an opponent.
void LeaveWaiting(Call& call) {
  const auto match = call.server.matches.find(std::exchange(call.account->matchGUID, ""));
  if (match != call.server.matches.end() && match->second.players.size() == 1 && !call.server.hasBegun(match->first))
    call.server.matches.erase(match);
}

BattleTokenPayload OpenMatch(Call& call, const std::string& bracket, int rune) {
  if (!call.server.relayToken) throw Refused(404, "there is no relay");
  LeaveWaiting(call);
  const std::string guid = SecretGuid();
  WebServer::Match& match = call.server.matches[guid];
  match.bracket = bracket;
  match.players = {call.account};
  match.runes[call.player().PublicProfileID] = rune;
  return TokenFor(call, guid);
}

int ChosenRune(Call& call) {
  const int runeId = call.Number(0);
  if (runeId != 0 && !call.player().IsRuneUnlocked(runeId)) throw Refused(403, "this rune is locked");
  return runeId;
}

// Joins a waiting player, or waits for one.
BattleTokenPayload FindMatch(Call& call, const std::string& bracket, int rune) {
  if (call.server.FightOf(*call.account)) return TokenFor(call, call.account->matchGUID);  // after a disconnect
  for (auto& [guid, match] : call.server.matches)
    if (match.bracket == bracket && match.players.size() == 1 && match.players[0] != call.account &&
        match.players[0]->matchGUID == guid && !call.server.isOver(guid)) {
      match.Join(*call.account);
      match.runes[call.player().PublicProfileID] = rune;
      return TokenFor(call, guid);
    }
  return OpenMatch(call, bracket, rune);
}

std::string JoinBattle(Call& call) { return WriteJson(FindMatch(call, "ranked", ChosenRune(call))); }

std::string JoinChallengeBattle(Call& call) {
  const ChallengeState& state = call.player().ChallengeState;
  const ChallengeRule* rule = call.server.challenges.FindChallenge(state.id);
  if (!rule || state.Complete) throw Refused(403, "not in a challenge");
  return WriteJson(FindMatch(call, ChallengeBracket + rule->Id, rule->allowRune ? ChosenRune(call) : 0));
}

// The match of a token that this player was given.
WebServer::Match& OwnMatch(Call& call, const std::string& token) {
  const auto match = call.server.matches.find(call.account->matchGUID);
  if (match == call.server.matches.end() || token.find(match->first) == token.npos)
    throw Refused(403, "not your match");
  return match->second;
}

// If the opponent has not connected by now, the player gets another one.
std::string IncreaseRange(Call& call) {
  const WebServer::Match& match = OwnMatch(call, call.arguments[0]);
  if (match.players.size() == 2 && !call.server.hasBegun(call.account->matchGUID)) {
    const std::string bracket = match.bracket;
    const int rune = match.runes.at(call.player().PublicProfileID);
    call.server.matches.erase(std::exchange(call.account->matchGUID, ""));
    return WriteJson(FindMatch(call, bracket, rune));
  }
  BattleTokenPayload answer;
  answer.battleToken = call.arguments[0];
  answer.increaseRangeRequestInterval = SearchSeconds;
  answer.isCancelable = true;
  return WriteJson(answer);
}

std::string CancelBattle(Call& call) {
  GenericResultPayload answer;
  OwnMatch(call, call.arguments[0]);
  answer.Succeeded = !call.server.hasBegun(call.account->matchGUID);
  if (answer.Succeeded) LeaveWaiting(call);
  return WriteJson(answer);
}

std::string JoinFriendlyBattle(Call& call) {
  for (auto& [guid, match] : call.server.matches)
    if (match.bracket == "friendly" && call.Field("token").find(guid) != std::string::npos) {
      const bool seated = std::find(match.players.begin(), match.players.end(), call.account) != match.players.end();
      if (!seated && match.players.size() > 1) throw Declined();  // somebody else has accepted it
      if (!seated) match.Join(*call.account);
      match.runes[call.player().PublicProfileID] = ChosenRune(call);
      return WriteJson(TokenFor(call, guid));
    }
  throw Declined();  // the invitation has been withdrawn
}

// ---- Rewards

// A victory over a stronger player is worth more. Nobody loses points in the first tier.
int VictoryPoints(int won, const Player& player, const PlayerProfile& other) {
  constexpr int ForVictory = 30, ForDefeat = -20, MostForStrength = 10, PointsPerPoint = 20;
  if (won == 0 || (won < 0 && player.PlayerProgress.Tier == 0)) return 0;
  const int strength = std::clamp((other.VictoryPoints - player.PlayerProgress.VictoryPoints) / PointsPerPoint,
                                  -MostForStrength, MostForStrength);
  return (won > 0 ? ForVictory : ForDefeat) + strength;
}

void Count(PlayerStats& stats, int won, int points) {
  const DateTime now = DateTime::UtcNow();
  ++stats.TotalGames, ++stats.AlltimeBattles;
  ++(won > 0 ? stats.Wins : won < 0 ? stats.Losses : stats.Draws);
  stats.CurrentWinStreak = won > 0 ? stats.CurrentWinStreak + 1 : 0;
  stats.CurrentLossStreak = won < 0 ? stats.CurrentLossStreak + 1 : 0;
  stats.CurrentDrawStreak = won == 0 ? stats.CurrentDrawStreak + 1 : 0;
  stats.CurrentNonWinStreak = won > 0 ? 0 : stats.CurrentNonWinStreak + 1;
  stats.LastBattle = now;
  if (won <= 0) return;
  ++stats.WeeklyWins;
  stats.ThreeStarWins += points == 3;
  stats.LastWin = now;
}

// Destroyed buildings count, whether the battle was won or lost: gold, rune points, and progress of the champion's and
// the clan's chest.
void RewardDestruction(WebServer& server, Player& player, PlayerBattleRewardPayload& reward) {
  const MetaRuleset& rules = server.meta;
  const int points = reward.DestructionPoints;
  if (points < 1) return;
  if (player.Stats.GoldRewardedBattlesToday < rules.MaximumDailyGoldRewardedBattles) {
    ++player.Stats.GoldRewardedBattlesToday;
    reward.GoldAward = ValueAt(ValueAt(rules.GoldRewardForDestructionByTier, player.PlayerProgress.Tier), points - 1);
    player.PlayerProgress.Gold += reward.GoldAward;
  }
  player.Season.RunePoints += reward.RunePoints = points;
  if (const auto clan = server.clans.find(player.ClanID); clan != server.clans.end()) {
    const DateTime now = DateTime::UtcNow();
    if (clan->second.CanDonateToClanChest(rules.clanRuleset, now, player.ClanJoinDate)) {
      const int shields = clan->second.ClanChestDonationSize(points, rules.clanRuleset, player.PublicProfileID);
      clan->second.ClanChestProgress[player.PublicProfileID] += shields;
      player.SevenDayLog.AddClanChestContributions(shields, now);
    }
  }
  player.ProcessChampionChests(rules);
  if (player.ChampionChestCount < 1) return;
  player.ChampionChestPoints += points;
  const int* needed = EntryAt(rules.ChestRewardRuleset.ChampionUpgradePointsRequired, player.ChampionChestRarityBump);
  if (needed && player.ChampionChestPoints >= *needed) player.UpgradeChampionChest(rules);
}

// The next chest of the rotation, if there is room for it. The very first one opens immediately, to show what chests
// are for. In the tiers of prestige, every fourth one is the tier's own.
void RewardChest(const MetaRuleset& rules, PlayerProgress& progress, bool first, PlayerBattleRewardPayload& reward) {
  constexpr int FirstPrestigeTier = 9, Every = 4;
  const std::vector<int>& rotation = rules.ChestRewardRuleset.ChestRotation;
  const auto free = std::find(progress.CurrentChests.begin(), progress.CurrentChests.end(), std::nullopt);
  if (free == progress.CurrentChests.end() || rotation.empty()) return;
  const int prestige = progress.Tier - FirstPrestigeTier;
  if (prestige >= 0 && ++progress.PrestigeBattleChestIndex % Every == 0) {
    *free = ChestSlot{.Rarity = rules.GetChestIDByName("GuardianBattle3") + prestige, .Tier = prestige};
  } else {
    const size_t next = size_t(std::max(0, progress.ChestRewardSequenceIndex++)) % rotation.size();
    *free = ChestSlot{.Rarity = first ? SharedConstants::TutorialOneChest : rotation[next], .Tier = progress.Tier};
  }
  reward.Chest = *free;
}

// Does nothing if the player has left the challenge since.
void CountForChallenge(WebServer& server, const std::string& id, Player& player, bool won,
                       PlayerBattleRewardPayload& reward) {
  ChallengeState& state = player.ChallengeState;
  const ChallengeRule* rule = server.challenges.FindChallenge(id);
  if (!rule || state.id != id || state.Complete) return;
  ++(won ? state.Wins : state.Losses);
  const bool lost = rule->MaxLosses > 0 && state.Losses >= rule->MaxLosses;
  state.Complete = reward.ChallengeCompleted = lost || state.Wins >= rule->MaxWins;
  for (const OneTimeChallengeRewardRule& once : rule->OneTimeRewards) {
    const std::string key = rule->Id + "-->" + std::to_string(once.WinsRequired);
    auto& claimed = player.ChallengeHistory.ClaimedChallengeRewards;
    if (!won || state.Wins != once.WinsRequired || std::find(claimed.begin(), claimed.end(), key) != claimed.end())
      continue;
    claimed.push_back(key);
    WebServer::Gift gift{.gold = once.GoldAward, .gems = once.GemAward, .dust = once.DustAward};
    for (const GenericChestAward& chest : once.ChestAwards)
      gift.chests.emplace_back(chest.ChestId, chest.UsePlayerTier ? player.PlayerProgress.Tier : chest.ChestTier);
    gift.cards.assign(once.CardAward.begin(), once.CardAward.end());
    server.Give(gift, player, reward.ChallengeRewards.emplace());
  }
}

void TireRune(Player& player, int runeId) {
  if (auto* rune = FindBy(player.Season.Runes, &RuneStat::RuneId, runeId))
    rune->LastUsed = DateTime::UtcNow(), rune->CooldownBoosted = false;
}

std::string MatchReward(Call& call) {
  const auto match = call.server.matches.find(call.arguments[1]);
  if (match == call.server.matches.end() || match->second.bracket != call.arguments[0]) throw Refused(404, "no match");
  const auto& players = match->second.players;
  if (std::find(players.begin(), players.end(), call.account) == players.end()) throw Refused(403, "not your match");
  const auto reward = match->second.rewards.find(call.player().PublicProfileID);
  if (reward == match->second.rewards.end()) throw Refused(409, "the battle is not over");
  PlayerBattleRewardPayload answer = reward->second;
  answer.Player = call.account->player;
  return WriteJson(answer);
}

// ---- Replays

std::string BattleLogOf(Call& call) {
  for (const BattleLog& log : call.server.battleLogs)
    if (log.header.matchGUID == call.arguments[0]) return log.ToString();
  return "";
}

std::string BattleHeaderOf(Call& call) {
  for (const BattleLog& log : call.server.battleLogs)
    if (log.header.matchGUID == call.arguments[0]) return log.header.ToString();
  return "";
}

// The latest battles of all players.
std::string BattleHeadersFor(Call& call) {
  std::vector<battle::BattleHeader> headers;
  const size_t most = call.arguments.size() > 1 ? size_t(std::max(0, call.Number(1))) : MostLogsKept;
  for (auto log = call.server.battleLogs.rbegin(); log != call.server.battleLogs.rend() && headers.size() < most; ++log)
    headers.push_back(log->header);
  return WriteJson(headers);
}

// Gives both players the same deck, at a level that both have reached.
void Lend(const ChallengeDeck& deck, std::array<PlayerProfile, 2>& players) {
  const int level = std::min({players[0].Level, players[1].Level, SharedConstants::MaxCardLevel - 1});
  for (PlayerProfile& player : players) {
    player.CurrentKingdom = deck.Kingdom;
    for (const auto& [from, to] : {std::pair{&deck.Deck.TroopCards, &player.ActiveDeck.TroopCards},
                                   {&deck.Deck.SpellCards, &player.ActiveDeck.SpellCards}}) {
      *to = Empty;
      for (const int card : *from) to->push_back({card, level});
    }
  }
}

}  // namespace

PlayerProfile WebServer::ProfileOf(const Account& account) const {
  PlayerProfile profile = account.player->GetPlayerProfile(meta);
  if (profile.DisplayName == UnchosenName) profile.DisplayName = "Player " + profile.PlayerProfileID.substr(0, 4);
  if (const auto clan = clans.find(account.player->ClanID); clan != clans.end())
    profile.ClanIcon = clan->second.Icon, profile.ClanBackground = clan->second.Background,
    profile.ClanBorder = clan->second.Border;
  return profile;
}

int WebServer::BoostedCardOf(const Match& match) const {
  const ChallengeRule* rule = challenges.FindChallenge(ChallengeOf(match));
  return rule && !rule->allowCardOfTheDay ? 0 : calendar.cardOfTheDay;
}

BattleLog WebServer::Begin(const std::string& guid) {
  Match& match = matches.at(guid);
  for (size_t seat = 0; seat < 2; ++seat) {
    const Account& account = *match.players.at(seat);
    PlayerProfile& profile = match.profiles[seat] = ProfileOf(account);
    profile.ActiveDeck.RuneId = match.runes[profile.PlayerProfileID];
    profile.ActiveDeck.RuneLevel = account.player->GetRuneLevel(profile.ActiveDeck.RuneId);
  }
  const ChallengeRule* rule = challenges.FindChallenge(ChallengeOf(match));
  if (rule && !rule->overrideDecks.empty())
    Lend(rule->overrideDecks[std::hash<std::string>()(guid) % rule->overrideDecks.size()], match.profiles);
  BattleLog log;
  log.header.matchTime = DateTime::UtcNow();
  log.header.matchBracket = match.bracket, log.header.matchGUID = guid;
  log.header.players = match.profiles;
  return log;
}

void WebServer::Settle(const std::string& guid, BattleLog log) {
  const auto found = matches.find(guid);
  if (found == matches.end()) return;
  Match& match = found->second;
  for (int seat = 0; seat < 2; ++seat) {
    Account& account = *match.players.at(size_t(seat));
    Player& player = *account.player;
    const int winner = int(log.header.winningPlayer) - 1;
    const int won = winner < 0 ? 0 : winner == seat ? 1 : -1;
    PlayerBattleRewardPayload& reward = match.rewards[player.PublicProfileID];
    reward.PlayerWon = won > 0;
    reward.DestructionPoints = log.header.playerDestructionPoints[size_t(seat)];
    if (log.header.playerUsedRune[size_t(seat)]) TireRune(player, match.runes[player.PublicProfileID]);
    if (match.bracket == "friendly") continue;
    if (const std::string challenge = ChallengeOf(match); !challenge.empty()) {
      if (won != 0) CountForChallenge(*this, challenge, player, won > 0, reward);
      if (!account.bot) RewardDestruction(*this, player, reward);
      continue;
    }
    const int before = player.PlayerProgress.VictoryPoints, highestTier = player.PlayerProgress.HighestTier;
    reward.TierChanged = player.AddVictoryPoints(meta, VictoryPoints(won, player, match.profiles[size_t(1 - seat)]));
    reward.VictoryPoints = player.PlayerProgress.VictoryPoints - before;
    log.header.playerVictoryPointDelta[size_t(seat)] = reward.VictoryPoints;
    if (account.bot) continue;
    Count(player.Stats, won, reward.DestructionPoints);
    player.SevenDayLog.AddBattles(1, DateTime::UtcNow());
    RewardDestruction(*this, player, reward);
    const bool first = player.Stats.Wins == 1 && !account.given.contains("first chest");  // by the tutorial
    if (won > 0) RewardChest(meta, player.PlayerProgress, first, reward);
    if (won > 0) CountForGoals(player, AchievementId::WinA, 1, reward.achievementPayloads);
    CountForGoals(player, AchievementId::TierA, player.PlayerProgress.HighestTier - highestTier,
                  reward.achievementPayloads);
  }
  if (battleLogs.size() >= MostLogsKept) battleLogs.erase(battleLogs.begin());
  battleLogs.push_back(std::move(log));
  beforeAnswer();
}

const std::vector<WebEndpoint> BattleEndpoints{
    {"GET", "player/$/joinbattle/*", JoinBattle},
    {"GET", "player/$/joinchallengebattle/*", JoinChallengeBattle},
    {"GET", "player/$/increasematchmaking/*/*", IncreaseRange},
    {"GET", "player/$/cancelbattle/*", CancelBattle},
    {"GET", "player/$/createfriendlybattle", [](Call& call) { return WriteJson(OpenMatch(call, "friendly", 0)); }},
    {"POST", "player/$/joinfriendlybattle/*", JoinFriendlyBattle},
    {"GET", "getbattleprofile/*", BattleProfile},
    {"GET", "playerpublicprofile/*", PublicProfile},
    {"GET", "player/$/getmatchreward/*/*", MatchReward},
    {"POST", "player/$/battleexperience",
     [](Call& call) {
       call.JsonField<BattleExperience>("experience");
       return std::string("\"\"");
     }},
    {"GET", "getbattleheader/*", BattleHeaderOf},
    {"GET", "getbattlelogwithversion/*/*", BattleLogOf},
    {"GET", "getplayerbattleheaders/*", BattleHeadersFor},
    {"POST", "getplayerbattleheaderscount/*/*/*",
     [](Call& call) {
       if (call.Field("secretKey") != call.server.replayKey) throw Refused(403, "a stranger");
       return BattleHeadersFor(call);
     }},
};
