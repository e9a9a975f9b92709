// Sessions, rules, reports, accounts.
#include <algorithm>

#include "replies/game_version.h"
#include "replies/player_payloads.h"
#include "replies/ruleset_payloads.h"
#include "replies/session_payloads.h"
#include "servers/days.h"
#include "servers/matches.h"
#include "servers/web_endpoint.h"

namespace {

constexpr const char* LoginKey = "stand-in";

// The client gets the key that CheckVersion asks for only while the status is "up". Otherwise it
// gets a list of messages by language, here with a single English one.
std::string StatusDocument(WebCallToServer& call) {
  Json json = Json::Record();
  json.Set("status", call.server.status);
  if (call.server.status == "up") {
    json.Set("key", LoginKey);
  } else {
    Json text = Json::Record(), texts = Json::List();
    text.Set("language", "en");
    text.Set("text", call.server.statusText);
    texts.Add(text);
    json.Set("message", texts);
  }
  return json.Write();
}

std::string CheckVersion(WebCallToServer& call) {
  VersionCheckPayload answer;
  if (call.Field("buildRegion") != "global") throw Refused(400, "no region");
  // The version is compared first, so an outdated client with a wrong key is told to update. The
  // second argument is not looked at.
  answer.status = call.arguments[0] != GameVersion ? VersionCheckStatus::MUST_UPDATE
                  : call.arguments[2] != LoginKey  ? VersionCheckStatus::PASSCODE_FAIL
                                                   : VersionCheckStatus::OKAY;
  return WriteJson(answer);
}

std::string Authenticate(WebCallToServer& call) {
  // All five fields must be filled in, and the first empty one is named in the refusal.
  for (const char* field : {"deviceID", "platform", "build", "language", "buildRegion"})
    if (call.Field(field).empty()) throw Refused(400, std::string("no ") + field);
  if (!call.server.doorKey.empty() && call.Field("doorKey") != call.server.doorKey) throw Refused(403, "wrong key");
  const std::string& device = call.Field("deviceID");
  // The seat counts only in realms with a door key. Elsewhere it is ignored, and the device alone
  // picks the account.
  Account& account = call.realm.AccountOf(device, call.server.doorKey.empty() ? "" : call.Field("seat"));
  LoginPayload login;
  // Logging in again from the same device is allowed while the account is online; only a different
  // device is turned away.
  const bool elsewhere = account.IsOnline() && account.sessionDevice != device;
  const bool banned = account.player->banDays != 0;
  // A login that fails changes nothing in the account. Its reply carries just the result and the
  // ban days.
  if (!elsewhere && !banned) {
    // The new token overwrites the old one, so an account has one session at a time.
    account.sessionToken = SecretGuid();
    account.sessionDevice = device, account.language = call.Field("language");
    account.lastCall = SecondsSinceStart();
    account.missedSeasonEnd = false;
    StartDay(call.realm, account);
    RenewOffers(call.server, account);
    // The tutorial is only for players who have not chosen a name yet, and only in realms that teach.
    const bool plays = account.player->DisplayName != UnchosenName || !call.realm.teaches;
    // A player who has a name, or any player in a realm that doesn't teach, skips the first match
    // of the tutorial. Other tutorial stages are left alone.
    if (plays && account.player->currentActiveTutorial == Tutorial::TutorialFirstMatch)
      account.player->currentActiveTutorial = Tutorial::None;
    PlayerStats& stats = account.player->Stats;
    ++stats.LoginCount;
    // Must come before LastLogin is overwritten, or both would hold the present time.
    stats.NextToLastLogin = stats.LastLogin;
    stats.LastLogin = DateTime::UtcNow();
    login.sessionToken = account.sessionToken;
    login.Player = account.player;
    login.currentEmoteSet = EmoteSetOn(DateTime::UtcNow());
    // A player who comes back during a match gets a token for it, made for the match's relay.
    if (const Match* match = FightOf(call.realm, account))
      login.activeBattleToken = call.realm.relayToken(account, *match, account.matchGUID);
    const auto clan = call.realm.clans.find(account.player->ClanID);
    if (clan != call.realm.clans.end()) login.playerClan = clan->second;
  }
  // If both apply, being logged in elsewhere is reported rather than the ban, though banDays is
  // sent in any case.
  login.LoginResult = elsewhere ? "AlreadyLoggedIn" : banned ? "Banned" : "OK";
  login.banDays = account.player->banDays;
  return WriteJson(login);
}

// Carries no data itself, only flags that tell the client what to fetch again. The rules of the
// challenges count as changed when the client's hash differs from the realm's.
std::string Ping(WebCallToServer& call) {
  ServerPingPayload ping;
  ping.ServerDateTime = DateTime::UtcNow();
  ping.CheckFreeChests = call.player().CheckFreeChests(call.realm.meta);
  ping.CheckChampionChests = call.player().CheckChampionChests();
  ping.CheckChallengeRules = call.Field("challengesHash") != call.realm.challengeText.hash;
  ping.CheckChallenges = call.account->outdated;  // makes the client fetch the player's record
  PlayerStats& stats = call.player().Stats;
  if (StartDay(call.realm, *call.account)) {  // the player has played past midnight
    RenewOffers(call.server, *call.account);
    stats.LastLogin = DateTime::UtcNow();
    ping.CheckFreeChests = true;    // makes the client fetch the record with the new day's gift
    call.account->outdated = true;  // and later pings, if it is in a battle or misses this reply
  }
  return WriteJson(ping);
}

std::string ClearSession(WebCallToServer& call) {
  // An unknown token is no error: the reply is the same, and nothing changes.
  if (Account* account = call.realm.InSession(call.arguments[0])) account->sessionToken.clear();
  return "\"\"";
}

std::string SetName(WebCallToServer& call) {
  SetNamePayload answer;
  std::string problem;
  const std::string& name = call.Field("newName");
  const bool readable = IsName(name);
  // An unreadable name never reaches SetPlayerName. For a readable one, the error code is whatever
  // that call has left in problem.
  answer.Succeeded = readable && call.player().SetPlayerName(name, problem);
  answer.errorCode = readable ? problem : "NameUnreadable";
  answer.Player = call.account->player;
  return WriteJson(answer);
}

std::string MetaRules(WebCallToServer& call) {
  MetaRulesPayload answer;
  answer.metaRulesHash = call.realm.metaText.hash;
  // The client sends the hash of the rules it has. The long text goes out only if that differs;
  // otherwise the hash alone confirms that its copy is current.
  if (call.arguments[0] != call.realm.metaText.hash) answer.metaRulesJSON = call.realm.metaText.text;
  return WriteJson(answer);
}

std::string BattleRules(WebCallToServer& call) {
  BattleRulesPayload answer;
  answer.battleRulesHash = call.realm.battleText.hash;
  // The same saving as in MetaRules: no text if the client already has it.
  if (call.arguments[0] != call.realm.battleText.hash) answer.battleRulesJSON = call.realm.battleText.text;
  return WriteJson(answer);
}

std::string ChallengeRules(WebCallToServer& call) {
  CurrentChallengesPayload answer;
  answer.challengeRulesHash = call.realm.challengeText.hash;
  answer.minPlayerLevel = call.realm.challenges.MinPlayerLevel;
  // Unlike the other rules, challenges are sent as objects and not as text. The hash and the
  // minimum level are sent even if nothing has changed.
  if (call.arguments[0] != call.realm.challengeText.hash) answer.Challenges = call.realm.challenges.Challenges;
  return WriteJson(answer);
}

std::string Hints(WebCallToServer& call) {
  CurrentHintsPayload answer;
  answer.hintsHash = call.realm.hintsText.hash;
  if (call.arguments[0] != call.realm.hintsText.hash) {
    // The hints are kept as text, so they are parsed for each client that needs them. If that
    // fails, the reply has the hash but no hints.
    Read<HintsRuleset> hints{std::string_view(call.realm.hintsText.text)};
    if (hints) answer.hints = *hints;
  }
  return WriteJson(answer);
}

std::string BattleRulesOf(WebCallToServer& call) {
  // Only the current ruleset is kept here, so a replay made under another version can't be served.
  // The text is returned as it is, without a payload around it.
  if (call.arguments[0] != std::string(call.realm.battle.RulesetVersion)) throw Declined();  // an old replay
  return call.realm.battleText.text;
}

// The body is an empty JSON string, two quotation marks, and not an empty body.
std::string Nothing(WebCallToServer&) { return "\"\""; }

// ---- One player on several devices

// A code has only six digits, so it expires soon, and after a few wrong guesses.
constexpr double LinkCodeSeconds = 600;
// Wrong guesses are counted for the whole server, not per player. The 20th in a row drops
// everyone's codes, and the count starts again.
constexpr int MostGuesses = 20;

std::string NewLinkCode(WebCallToServer& call) {
  auto& codes = call.server.linkCodes;
  // An account has one code at most: asking for a new one makes the previous one useless.
  std::erase_if(codes, [&](const auto& code) { return code.second.account == call.account; });
  std::string code;
  // The upper bound is exclusive, so codes run from 100000 to 999999 and have six digits without
  // padding. A number that is still in the map, even an expired one, is drawn again, since it
  // would overwrite another player's entry.
  do code = std::to_string(call.realm.random.Whole(100000, 1000000));
  while (codes.contains(code));
  codes[code] = {call.account, SecondsSinceStart() + LinkCodeSeconds};
  return code;
}

Account* FindByLinkCode(WebCallToServer& call, const std::string& text) {
  WebServer& server = call.server;
  const auto code = server.linkCodes.find(text);
  // An expired code or the player's own counts as a wrong guess, just like an unknown one.
  if (code != server.linkCodes.end() && SecondsSinceStart() < code->second.until &&
      code->second.account != call.account) {
    Account* account = code->second.account;
    // A code works once. The account is taken out first because erasing the entry invalidates the
    // iterator.
    server.linkCodes.erase(code);
    server.wrongLinkCodes = 0;
    return account;
  }
  if (++server.wrongLinkCodes >= MostGuesses) server.linkCodes.clear(), server.wrongLinkCodes = 0;
  return nullptr;
}

// Moves the session's device to another player. If it was the previous player's only device, that player is lost.
void MoveDevice(WebCallToServer& call, Account& to) {
  const std::string device = call.Field("deviceID");
  // The device must be the one that opened this session, so a player can't move a device that
  // belongs to someone else's session.
  if (device.empty() || device != call.account->sessionDevice) throw Refused(403, "not this session's device");
  call.account->devices.erase(device);
  // Both sessions end here: the old player's, as the device has left it, and below the new
  // player's, so the device has to log in again.
  call.account->sessionToken.clear();
  to.devices.insert(device);
  to.sessionToken.clear();
}

std::string LinkDevice(WebCallToServer& call) {
  // The code is spent as soon as it is found, before MoveDevice checks the device.
  Account* account = FindByLinkCode(call, call.arguments[0]);
  if (!account) return "UnknownCode";
  MoveDevice(call, *account);
  return "OK";
}

std::string OwnSocialId(const WebCallToServer& call) {
  // The path holds the kind of id and the field the id itself: "FB" and "123" give "FB123", the
  // form in which the friends' board looks it up.
  const std::string socialId = call.arguments[0] + call.Field("socialID");
  // Without a function to confirm ids, no social id is accepted at all.
  if (!call.server.owns) throw Declined("SignInNotChecked");
  if (!call.server.owns(*call.account, socialId)) throw Refused(403, "not this player's");
  return socialId;
}

Account* OtherWith(const std::string& socialId, const WebCallToServer& call) {
  // Searches all accounts but the caller's. Null means that nobody else has this id.
  for (const auto& [id, account] : call.realm.accounts)
    if (account->socialIds.count(socialId) && account.get() != call.account) return account.get();
  return nullptr;
}

std::string LinkDeviceSocial(WebCallToServer& call) {
  Account* other = OtherWith(OwnSocialId(call), call);
  if (!other) return "UnknownPlayer";
  // MoveDevice would end the other player's running session, so that player must be offline first.
  if (other->IsOnline()) return "OtherPlayerLoggedIn";
  MoveDevice(call, *other);
  return "OK";
}

std::string AssociateSocialId(WebCallToServer& call) {
  const std::string socialId = OwnSocialId(call);
  AssociateSocialIDPayload answer;
  // An id that belongs to another player is not taken over here. The reply describes that player
  // by name, level and tier, and both accounts stay as they are; MoveSocialId is the call that
  // takes the id.
  if (const Account* other = OtherWith(socialId, call)) {
    answer.ReturnCode = "AlreadyAssociated";
    answer.OtherPlayerName = other->player->DisplayName;
    answer.OtherPlayerLevel = other->player->DisplayLevel();
    answer.OtherPlayerTier = other->player->DisplayTier();
  } else {
    answer.ReturnCode = "OK";
    call.account->socialIds.insert(socialId);
  }
  answer.Player = call.account->player;
  return WriteJson(answer);
}

std::string MoveSocialId(WebCallToServer& call) {
  const std::string socialId = OwnSocialId(call);
  // Removes the id from every account before adding it to this one, so that OtherWith can't find a
  // second owner afterwards.
  for (const auto& [id, account] : call.realm.accounts) account->socialIds.erase(socialId);
  call.account->socialIds.insert(socialId);
  return call.PlayerRecord();
}

}  // namespace

const std::vector<WebEndpoint> SessionEndpoints{
    {"GET", "status.json", StatusDocument},
    {"POST", "versioncheck3/*/*/*", CheckVersion},
    {"POST", "authenticate", Authenticate},
    {"POST", "player/$/ping", Ping},
    {"GET", "player/$/refreshsession", Nothing},
    {"GET", "clearsessiontoken/*", ClearSession},
    {"POST", "player/$/setnamev2", SetName},
    {"GET", "currentmetarules/$/*", MetaRules},
    {"POST", "currentchallengerules/*", ChallengeRules},
    {"GET", "ruleset/getcurrenthints/*", Hints},
    {"GET", "currentbattlerules/$/*", BattleRules},
    {"GET", "battlerules/*", BattleRulesOf},
    {"POST", "recorddeviceevent",
     [](WebCallToServer& call) {
       // The event is read from the request, but nothing of it is kept.
       call.JsonField<DeviceEvent>("deviceEvent");
       return std::string("\"\"");
     }},
    {"POST", "player/$/attributiondataupdate",
     [](WebCallToServer& call) {
       call.player().Info.AttributionData = call.JsonField<AttributionData>("attributionData");
       return std::string("SUCCESS");
     }},
    {"GET", "player/$/pushtokenupdate/*/*",
     [](WebCallToServer& call) {
       // The second "*" is the token; the first one is not used.
       call.player().GcmRegistrationID = call.arguments[1];
       return call.PlayerRecord();
     }},
    {"GET", "maintenance/trace/$/*", Nothing},
    {"GET", "player/$/hasratedgame/*",
     [](WebCallToServer& call) {
       PlayerStats& stats = call.player().Stats;
       stats.LastRatedVersion = call.arguments[0], stats.LastRatedGame = DateTime::UtcNow();
       return std::string();
     }},
    {"GET", "player/$/generatedevicelink", NewLinkCode},
    {"POST", "player/$/linkdevicetoplayer/*", LinkDevice},
    {"POST", "player/$/linkdevicetoplayersocial/*", LinkDeviceSocial},
    {"POST", "player/$/associatesocialidV2/*", AssociateSocialId},
    {"POST", "player/$/movesocialidtoplayer/*", MoveSocialId},
};
