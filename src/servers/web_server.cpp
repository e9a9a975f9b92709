#include "servers/web_server.h"

#include <algorithm>

#include "core/assets.h"
#include "core/files.h"
#include "core/log.h"
#include "servers/web_endpoint.h"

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
  for (const auto* family : {&SessionEndpoints, &CollectionEndpoints, &WorldEndpoints})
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
      http(engine, port, [this](const HttpServer::Request& request) { return Answer(request); }) {
  ReadInto(meta, metaText);
  ReadInto(battle, battleText);
  ReadInto(challenges, challengeText);
  battle.FillOutRuleStats();
}
WebServer::~WebServer() = default;

ServerSettings WebServer::Settings() const {
  return {.APIUrl = http.Address() + "api/",
          .statusUrl = http.Address() + "status.json",
          .newsUrl = http.Address() + "news.json"};
}

void WebServer::Spoil(const std::string& endpoint, HttpServer::Reply reply, int times) {
  for (; times > 0; --times) spoilt.emplace_back(endpoint, reply);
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
  asked.push_back(request.method + " " + endpoint->path);
  const bool needsSession = std::string_view(endpoint->path).find('$') != std::string_view::npos;
  if (needsSession && !(call.account = InSession(token))) return {.status = 401, .body = "\"no session\""};
  try {
    return {.body = endpoint->answer(call)};
  } catch (const Refused& refused) {
    LogInfo(std::string("refused: ") + endpoint->path + ": " + refused.what());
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
  const bool fights = found != matches.end() && found->second.players.size() == 2 && !isOver(found->first);
  return fights ? &found->second : nullptr;
}

WebServer::Account* WebServer::InSession(const std::string& sessionToken) {
  if (sessionToken.empty()) return nullptr;
  for (const auto& [id, account] : accounts)
    if (account->sessionToken == sessionToken) return account.get();
  return nullptr;
}

WebServer::Account& WebServer::AccountOf(const std::string& deviceID) {
  for (const auto& [id, account] : accounts)
    if (account->devices.count(deviceID)) return *account;
  auto account = std::make_unique<Account>();
  account->player = std::make_shared<Player>();
  account->devices.insert(deviceID);
  account->profileKey = SecretGuid();
  Player& player = *account->player;
  player.id = SecretGuid();
  player.PublicProfileID = random.Guid();
  player.DisplayName = std::string(UnchosenName);
  player.Decks = Player::StartingDeck(meta);
  player.PlayerProgress = Empty;
  player.PlayerProgress.Cards = Player::StartingCards(meta);
  player.PlayerProgress.AwardedKingdoms = {KingdomId::AncientRuins};
  player.PlayerProgress.Gold = 1000;
  player.PlayerProgress.Gems = 100;
  player.Stats = Empty;
  player.Stats.FirstLogin = DateTime::UtcNow();
  player.Info = Empty;
  player.NextChampionChest = DateTime::UtcNow() + TimeSpan::Minutes(meta.ChestRewardRuleset.ChampionChestMinutes);
  player.Season = Empty;
  player.Season.SeasonId = meta.SeasonRule.SeasonId;
  player.currentActiveTutorial = Tutorial::TutorialFirstMatch;
  const std::string id = player.PublicProfileID;
  return *(accounts[id] = std::move(account));
}

// As many cards as its rule says, of those that the player's tier has, in a few piles.
ChestReward WebServer::FillChest(int chestId, int tier, Player& player) {
  const ChestContentsRarityRule* rule = meta.GetChestById(chestId);
  if (!rule) throw Refused(400, "no such chest");
  ChestReward reward;
  reward.ChestId = chestId;
  reward.ChestTier = tier;
  reward.Gold = random.Whole(rule->GoldMinForTier(tier), rule->GoldMaxForTier(tier) + 1);
  if (random.Chance(rule->GemsChance)) reward.Gems = rule->GemsForTier(tier);
  if (random.Chance(rule->DustChance)) reward.Dust = rule->DustForTier(tier);
  std::vector<const MetaCardRule*> cards;
  for (const MetaCardRule& card : meta.Cards)
    if (card.AvailableTier <= player.PlayerProgress.Tier && meta.DoesCardDropInChest(card.CardId, DateTime::UtcNow()))
      cards.push_back(&card);
  int left = rule->CardCountForTier(tier);
  for (int piles = std::max(1, rule->MinUniqueCardCount); left > 0 && piles > 0 && !cards.empty(); --piles) {
    const auto drawn = cards.begin() + random.Whole(0, int(cards.size()));
    const int count = piles == 1 ? left : std::max(1, left / piles);
    reward.CardRewards.push_back({(*drawn)->CardId, (*drawn)->Rarity, count, !player.HasCard((*drawn)->CardId)});
    left -= count;
    cards.erase(drawn);
  }
  reward.SortRewards(meta);
  reward.ApplyRewardsToPlayer(player);
  return reward;
}
