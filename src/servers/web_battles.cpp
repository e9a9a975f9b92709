// Battles: finding an opponent, the rewards of both players, and replays.
#include <algorithm>

#include "replies/battle_payloads.h"
#include "servers/matches.h"
#include "servers/web_endpoint.h"
#include "shared_data/rules/find.h"

namespace {

using Call = WebCallToServer;
using battle::BattleLog;

constexpr int SearchSeconds = 10;   // until a client asks for a wider search
constexpr double DuelSeconds = 25;  // for the other player of a duel to arrive; enough to repeat a lost call

std::string PublicProfile(Call& call) {
  const Account* account = call.realm.Find(call.arguments[0]);
  if (!account) throw Refused(404, "no such player");
  return WriteJson(call.realm.ProfileOf(*account));
}

// During a battle this is the profile as it was at the beginning: both clients must build the battle with the same
// cards.
std::string BattleProfile(Call& call) {
  if (const Account* account = call.realm.Find(call.arguments[0]))
    if (const Match* match = FightOf(call.realm, *account))
      for (const PlayerProfile& profile : match->profiles)
        if (profile.PlayerProfileID == call.arguments[0]) return WriteJson(profile);
  return PublicProfile(call);
}

// ---- Finding a battle

BattleTokenPayload TokenFor(Call& call, const std::string& guid) {
  BattleTokenPayload answer;
  answer.battleToken = call.realm.relayToken(*call.account, call.realm.matches.at(guid), guid);
  answer.increaseRangeRequestInterval = SearchSeconds;
  answer.isCancelable = true;
  call.account->matchGUID = guid;
  return answer;
}

// Gives up a match that has not begun. It remains for the other player, if there is one who can get a new opponent.
void LeaveWaiting(Call& call) {
  const auto match = call.realm.matches.find(std::exchange(call.account->matchGUID, ""));
  if (match == call.realm.matches.end() || call.realm.hasBegun(match->first)) return;
  if (match->second.players.size() == 1 || match->second.bracket == "friendly") call.realm.matches.erase(match);
}

BattleTokenPayload OpenMatch(Call& call, const std::string& bracket, int rune) {
  if (!call.realm.relayToken) throw Refused(404, "there is no relay");
  LeaveWaiting(call);
  const std::string guid = SecretGuid();
  Match& match = call.realm.matches[guid];
  match.bracket = bracket;
  match.players = {call.account};
  match.runes[call.player().PublicProfileID] = rune;
  return TokenFor(call, guid);
}

int ChosenRune(Call& call) {
  const int runeId = call.Number(0);
  if (runeId != 0 && !call.player().IsRuneUnlocked(runeId)) throw Declined("RuneLockedAgain");
  return runeId;
}

// Only duels may be fought with a rune that rests.
int RestedRune(Call& call) {
  const int runeId = ChosenRune(call);
  const MetaRuneRule* rule = runeId ? call.realm.meta.GetRuneRule(runeId) : nullptr;
  if (rule && !call.player().IsRuneReady(call.realm.meta, *rule, runeId, DateTime::UtcNow()))
    throw Declined("RuneInCooldown");
  return runeId;
}

// Joins a waiting player of similar strength, or waits for one.
BattleTokenPayload FindMatch(Call& call, const std::string& bracket, int rune) {
  const Match* fight = FightOf(call.realm, *call.account);  // after a disconnect
  if (fight && (fight->bracket == bracket || call.realm.hasBegun(call.account->matchGUID)))
    return TokenFor(call, call.account->matchGUID);
  constexpr int MostPointsApart = 300;
  const auto suits = [&](const Account& other) {
    const int ahead = other.player->PlayerProgress.VictoryPoints - call.player().PlayerProgress.VictoryPoints;
    return &other != call.account && std::abs(ahead) <= MostPointsApart;
  };
  for (auto& [guid, match] : call.realm.matches)
    if (match.bracket == bracket && match.players.size() == 1 && suits(*match.players[0]) &&
        match.players[0]->matchGUID == guid && !call.realm.isOver(guid)) {
      match.Join(*call.account);
      match.runes[call.player().PublicProfileID] = rune;
      return TokenFor(call, guid);
    }
  return OpenMatch(call, bracket, rune);
}

std::string JoinBattle(Call& call) { return WriteJson(FindMatch(call, "ranked", RestedRune(call))); }

std::string JoinChallengeBattle(Call& call) {
  const ChallengeState& state = call.player().ChallengeState;
  const ChallengeRule* rule = call.realm.challenges.FindChallenge(state.id);
  if (!rule || rule->IsOver(state)) throw Declined("ChallengeEnded");
  return WriteJson(FindMatch(call, ChallengeBracket + rule->Id, rule->allowRune ? RestedRune(call) : 0));
}

// The player's match, if the token belongs to it. Null: it has been given up since, or was never theirs.
const Match* OwnMatch(Call& call, const std::string& token) {
  const auto match = call.realm.matches.find(call.account->matchGUID);
  return match == call.realm.matches.end() || token.find(match->first) == token.npos ? nullptr : &match->second;
}

// If the opponent has not connected by now, the player gets another one; a duel is called off instead. An answer
// without a token ends the search.
std::string IncreaseRange(Call& call) {
  const Match* match = OwnMatch(call, call.arguments[0]);
  if (!match) return WriteJson(BattleTokenPayload());
  const bool waits = !call.realm.hasBegun(call.account->matchGUID), duel = match->bracket == "friendly";
  if (waits && duel && SecondsSinceStart() - match->since > DuelSeconds) {
    LeaveWaiting(call);
    return WriteJson(BattleTokenPayload());
  }
  if (waits && !duel && match->players.size() == 2) {
    const std::string bracket = match->bracket;
    const int rune = match->runes.at(call.player().PublicProfileID);
    call.realm.matches.erase(std::exchange(call.account->matchGUID, ""));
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
  const Match* match = OwnMatch(call, call.arguments[0]);
  answer.Succeeded = !match || !call.realm.hasBegun(call.account->matchGUID);
  if (match && answer.Succeeded) LeaveWaiting(call);
  return WriteJson(answer);
}

std::string JoinFriendlyBattle(Call& call) {
  for (auto& [guid, match] : call.realm.matches)
    if (match.bracket == "friendly" && call.Field("token").find(guid) != std::string::npos) {
      const bool seated = std::find(match.players.begin(), match.players.end(), call.account) != match.players.end();
      if (!seated && match.players.size() > 1) throw Declined("FriendlyBattleGone");  // somebody else has accepted it
      const int rune = ChosenRune(call);
      if (!seated) match.Join(*call.account);
      match.runes[call.player().PublicProfileID] = rune;
      match.since = SecondsSinceStart();  // the host has been seated since the offer
      return WriteJson(TokenFor(call, guid));
    }
  throw Declined("FriendlyBattleGone");  // the invitation has been withdrawn
}

// ---- Rewards

std::string MatchReward(Call& call) {
  const auto match = call.realm.matches.find(call.arguments[1]);
  if (match == call.realm.matches.end() || match->second.bracket != call.arguments[0])
    throw Declined("BattleResultMissing");
  const auto& players = match->second.players;
  if (std::find(players.begin(), players.end(), call.account) == players.end()) throw Refused(403, "not your match");
  const auto reward = match->second.rewards.find(call.player().PublicProfileID);
  if (reward == match->second.rewards.end()) throw Declined("BattleResultMissing");
  PlayerBattleRewardPayload answer = reward->second;
  answer.Player = call.account->player;
  call.account->outdated = false;
  return WriteJson(answer);
}

// ---- Replays

std::string BattleLogOf(Call& call) {
  for (const BattleLog& log : call.realm.battleLogs)
    if (log.header.matchGUID == call.arguments[0]) return log.ToString();
  return "";
}

std::string BattleHeaderOf(Call& call) {
  for (const BattleLog& log : call.realm.battleLogs)
    if (log.header.matchGUID == call.arguments[0]) return log.header.ToString();
  return "";
}

// The latest battles of all players.
std::string BattleHeadersFor(Call& call) {
  std::vector<battle::BattleHeader> headers;
  const size_t most = call.arguments.size() > 1 ? size_t(std::max(0, call.Number(1))) : call.realm.battleLogs.size();
  for (auto log = call.realm.battleLogs.rbegin(); log != call.realm.battleLogs.rend() && headers.size() < most; ++log)
    headers.push_back(log->header);
  return WriteJson(headers);
}

}  // namespace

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
       if (call.Field("secretKey") != call.server.replayKey) throw Refused(403, "wrong key");
       return BattleHeadersFor(call);
     }},
};
