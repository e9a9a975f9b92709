#include "servers/web_server.h"

#include <algorithm>

#include "core/assets.h"
#include "core/files.h"
#include "core/log.h"
#include "replies/reward_payloads.h"
#include "servers/lessons.h"
#include "servers/web_endpoint.h"
#include "shared_data/player/mending.h"

namespace {

WebServer::Rules ReadRules(const char* name) {
  const auto text = ReadFile(AssetPath(std::string("rules/") + name));
  if (!text) throw std::runtime_error(std::string("there are no rules/") + name);
  return {*text, std::to_string(std::hash<std::string>()(*text))};
}

template <class Ruleset>
void ReadInto(Ruleset& rules, const WebServer::Rules& from) {
  Read<Ruleset> read{std::string_view(from.text)};
  if (!read) throw std::runtime_error(read.Problem());
  rules = std::move(*read);
}

// "player/$/openchest/*" against {"api", "player", "x", "openchest", "1"}.
bool Fits(std::string_view pattern, const std::vector<std::string>& path, std::string& token,
          std::vector<std::string>& arguments) {
  size_t segment = path[0] == "api" ? 1 : 0;
  arguments.clear();
  for (size_t begin = 0; begin <= pattern.size(); ++segment) {
    const size_t end = std::min(pattern.find('/', begin), pattern.size());
    const std::string_view wanted = pattern.substr(begin, end - begin);
    if (segment >= path.size()) return false;
    if (wanted == "$")
      token = path[segment];
    else if (wanted == "*")
      arguments.push_back(path[segment]);
    else if (wanted != path[segment])
      return false;
    begin = end + 1;
  }
  return segment == path.size();
}

const WebEndpoint* FindEndpoint(const HttpServer::Request& request, std::string& token,
                                std::vector<std::string>& arguments) {
  for (const auto* family : {&SessionEndpoints, &BattleEndpoints, &ClanEndpoints, &CollectionEndpoints, &ChestEndpoints,
                             &ShopEndpoints, &OfferEndpoints, &LessonEndpoints, &WorldEndpoints})
    for (const WebEndpoint& endpoint : *family)
      if (request.method == endpoint.method && Fits(endpoint.path, request.path, token, arguments)) return &endpoint;
  return nullptr;
}

}  // namespace

WebServer::WebServer(Engine& engine, uint16_t port)
    : metaText(ReadRules("meta.json")),
      battleText(ReadRules("battle.json")),
      challengeText(ReadRules("challenges.json")),
      hintsText(ReadRules("hints.json")),
      http(engine, port,
           [this](const HttpServer::Request& request) { return spoils ? spoils(Answer(request)) : Answer(request); }) {
  ReadInto(meta, metaText);
  Json rules;
  std::string problem;
  if (Json::Read(metaText.text, rules, problem)) seasonDays = rules["SeasonRule"]["SeasonDays"].Number();
  ReadInto(battle, battleText);
  ReadInto(challenges, challengeText);
  battle.FillOutRuleStats();
}
WebServer::~WebServer() = default;

ServerSettings WebServer::Settings() const {
  return {.APIUrl = http.Address() + "api/",
          .statusUrl = http.Address() + "status.json",
          .newsUrl = http.Address() + "news.json",
          .replayKey = replayKey,
          .doorKey = doorKey};
}

void WebServer::Spoil(const std::string& endpoint, HttpServer::Reply reply, int times) {
  for (; times > 0; --times) spoilt.emplace_back(endpoint, reply);
}

void WebServer::Process() {
  const DateTime now = DateTime::UtcNow();
  if (now < std::exchange(latest, now))
    for (const auto& [id, account] : accounts) MendTimes(*account->player, meta, now), account->outdated = true;
  const bool newDay = now.Date() != calendar.day;
  if (newDay || calendar.SeasonIsOver(now)) StartSeasons(calendar.seasonDays);
  if (newDay) {
    calendar.TurnTo(now, meta, random);
    for (auto& [id, clan] : clans) StartClanWeek(clan);
  }
  http.Process();
}

HttpServer::Reply WebServer::Answer(const HttpServer::Request& request) {
  for (auto bad = spoilt.begin(); bad != spoilt.end(); ++bad)
    if (std::find(request.path.begin(), request.path.end(), bad->first) != request.path.end()) {
      const HttpServer::Reply reply = bad->second;
      spoilt.erase(bad);
      return reply;
    }
  WebCallToServer call{.server = *this, .request = request};
  std::string token;
  const WebEndpoint* endpoint = FindEndpoint(request, token, call.arguments);
  if (!endpoint) return {.status = 404};
  constexpr size_t MostRemembered = 1000;
  if (asked.size() >= MostRemembered) asked.erase(asked.begin(), asked.begin() + MostRemembered / 2);
  asked.push_back(request.method + " " + endpoint->path);
  const bool needsSession = std::string_view(endpoint->path).find('$') != std::string_view::npos;
  if (needsSession && !(call.account = InSession(token))) return {.status = 401, .body = "\"no session\""};
  if (call.account) call.account->heard = SecondsSinceStart();
  try {
    const std::string answer = endpoint->answer(call);
    if (needsSession || request.method == "POST") beforeAnswer();
    return {.body = answer};
  } catch (const Refused& refused) {
    LogInfo(std::string("refused: ") + endpoint->path + ": " + refused.what());
    if (call.account) call.account->outdated = true;  // so the client's view is out of date
    if (refused.status == 200) return {.body = WriteJson(GenericResultPayload{.ErrorMessage = {refused.what()}})};
    return {.status = refused.status, .body = WriteJson(std::string(refused.what()))};
  }
}

bool WebServer::Knows(const HttpServer::Request& request) const {
  std::string token;
  std::vector<std::string> arguments;
  return FindEndpoint(request, token, arguments) != nullptr;
}

WebServer::Account* WebServer::Find(const std::string& publicProfileId) {
  const auto found = accounts.find(publicProfileId);
  return found == accounts.end() ? nullptr : found->second.get();
}

const WebServer::Match* WebServer::FightOf(const Account& account) const {
  const auto found = matches.find(account.matchGUID);
  if (found == matches.end() || isOver(found->first)) return nullptr;
  const Match& match = found->second;
  const bool seated = std::find(match.players.begin(), match.players.end(), &account) != match.players.end();
  return seated && match.players.size() == 2 && !match.rewards.contains(account.player->PublicProfileID) ? &match
                                                                                                         : nullptr;
}

WebServer::Account* WebServer::InSession(const std::string& sessionToken) {
  if (sessionToken.empty()) return nullptr;
  for (const auto& [id, account] : accounts)
    if (account->sessionToken == sessionToken) return account.get();
  return nullptr;
}

// A player who has been silent for longer than this has left without a word: clients ping every 30 seconds.
bool WebServer::IsOnline(const Account& account) const {
  constexpr double LongestSilence = 90;
  return account.bot || (!account.sessionToken.empty() && SecondsSinceStart() < account.heard + LongestSilence);
}

WebServer::Account& WebServer::AccountOf(const std::string& deviceID, const std::string& seat) {
  const auto holder = [&](const std::string& device) -> Account* {
    for (const auto& [id, account] : accounts)
      if (!device.empty() && account->devices.contains(device)) return account.get();
    return nullptr;
  };
  Account* account = holder(deviceID);
  if (!account && (account = holder(seat))) account->sessionToken.clear();  // the seat can have only one player
  if (!account) account = &Add(NewPlayer());
  if (Account* before = holder(seat)) before->devices.erase(seat);
  account->devices.insert(deviceID);
  if (!seat.empty()) account->devices.insert(seat);
  return *account;
}

WebServer::Account& WebServer::Add(std::shared_ptr<Player> player) {
  std::unique_ptr<Account>& account = accounts[player->PublicProfileID];
  account = std::make_unique<Account>();
  account->player = std::move(player);
  account->profileKey = SecretGuid();
  return *account;
}

std::shared_ptr<Player> WebServer::NewPlayer() {
  auto made = std::make_shared<Player>(Player::Newcomer(meta));
  Player& player = *made;
  player.id = SecretGuid();
  player.PublicProfileID = random.Guid();
  player.PlayerProgress.AwardedKingdoms = {KingdomId::AncientRuins};
  player.Stats.FirstLogin = DateTime::UtcNow();
  player.Info = Empty;
  player.UpgradeChampionChest(meta);  // the first one is there to be filled
  player.Season = Empty;
  player.Season.SeasonId = meta.SeasonRule.SeasonId;
  if (teaches) BeginLessons(player, meta);
  return made;
}
