#include "servers/realm.h"

#include <algorithm>

#include "core/files.h"
#include "core/log.h"
#include "servers/matchmaking.h"
#include "servers/townsfolk.h"
#include "shared_data/json.h"

namespace {

constexpr double GhostSeconds = 60;     // after which a match is dropped if a player has never reached the relay
constexpr double RewardSeconds = 3600;  // in which players can still ask for the result of a battle
constexpr double SecondsBetweenLooks = 0.5;

uint16_t Beside(uint16_t port, int number) { return port ? uint16_t(port + number) : uint16_t(0); }

}  // namespace

struct Realm::Record {
  struct Talk {
    std::vector<ClanMessage> history;
    static constexpr auto Fields = FieldList(Field("history", &Talk::history));
  };
  std::vector<WebServer::Kept> people;
  std::map<std::string, int> townsfolk;  // victory points by public profile id
  std::map<std::string, Clan> clans;
  std::map<std::string, Talk> chats;  // of realms that were left before it had a file of its own
  std::map<std::string, ClanMessage> donationRequests;
  Calendar calendar;

  static constexpr auto Fields =
      FieldList(Field("people", &Record::people), Field("townsfolk", &Record::townsfolk),
                Field("clans", &Record::clans), Field("chats", &Record::chats),
                Field("donationRequests", &Record::donationRequests), Field("calendar", &Record::calendar));
};

Realm::Realm(Engine& engine, Options wanted)
    : web(engine, wanted.port),
      relay(engine, Beside(wanted.port, 1)),
      chat(engine, web, Beside(wanted.port, 2)),
      options(std::move(wanted)),
      file(options.folder.empty() ? "" : options.folder + "realm.json") {
  Introduce(web, relay);
  web.doorKey = options.doorKey;
  // The key to a home realm proves that the client belongs to its owner, under any name.
  if (!options.doorKey.empty()) web.owns = [](const WebServer::Account&, const std::string&) { return true; };
  web.teaches = options.teaches;
  Record record;
  if (!options.folder.empty()) Load(record);
  web.calendar = std::move(record.calendar);
  web.clans = std::move(record.clans);
  Populate(web);
  for (const auto& [id, points] : record.townsfolk)
    if (WebServer::Account* account = web.Find(id)) SetPoints(web, *account->player, points);
  for (WebServer::Kept& person : record.people)
    static_cast<WebServer::Kept&>(web.Add(person.player)) = std::move(person);
  for (auto& [id, clan] : web.clans) web.CountScore(clan);
  if (!options.doorKey.empty() && record.people.empty()) AdoptOfflinePlayer();
  web.donationRequests = std::move(record.donationRequests);
  for (const auto& [clan, talk] : record.chats)
    chat.rooms[clan].history.assign(talk.history.begin(), talk.history.end());
  if (!options.folder.empty()) {
    const std::string talk = options.folder + "talk.jsonl";
    if (found == KeptFile::Found::Damage) KeptFile(talk).SetAside();  // its clans are gone
    chat.KeepIn(talk);
  }
  day = web.calendar.day;
  web.StartSeasons(web.seasonDays);  // one may have ended since the last run
  web.beforeAnswer = [this] { Keep(); };
  Keep();
}
Realm::~Realm() { Keep(); }

void Realm::Load(Record& record) {
  found = file.Read([&](const std::string& text) {
    Read<Record> read(text);
    const bool good = read && !read->people.empty() && std::ranges::all_of(read->people, [&](const auto& person) {
                        return person.player && person.player->Mend(web.meta);
                      });
    if (good) record = std::move(*read);
    return good;
  });
  if (found == KeptFile::Found::Locked) throw std::runtime_error(options.folder + "realm.json cannot be read");
  const auto logs = ReadFile(options.folder + "battles.json");
  if (Read<std::vector<battle::BattleLog>> battles(logs.value_or("[]")); battles) web.battleLogs = std::move(*battles);
}

// Players who have played here offline before keep their cards.
void Realm::AdoptOfflinePlayer() {
  Json settings;
  std::string problem;
  if (!Json::Read(ReadFile(options.folder + "settings.json").value_or(""), settings, problem)) return;
  const Json& stored = settings["player_model_0"];
  Read<Player> former(stored);
  if (!former || !former->Mend(web.meta)) return;
  const std::shared_ptr<Player> player = web.NewPlayer();
  player->DisplayName = former->DisplayName;
  player->Decks = former->Decks;
  PlayerProgress& progress = player->PlayerProgress;
  progress.Cards = former->PlayerProgress.Cards;
  progress.Gold = std::max(progress.Gold, former->PlayerProgress.Gold);
  progress.Gems = std::max(progress.Gems, former->PlayerProgress.Gems);
  player->AddExperience(web.meta, std::max(0, former->PlayerProgress.CumulativeExperience));
  web.Add(player).devices = {WebServer::FirstSeat};
}

// Only once there are real players: without them there is nothing worth saving.
void Realm::Keep() {
  Record record;
  for (const auto& [id, account] : web.accounts)
    if (account->bot)
      record.townsfolk[id] = account->player->PlayerProgress.VictoryPoints;
    else
      record.people.push_back(*account);
  if (options.folder.empty() || record.people.empty()) return;
  record.clans = web.clans;
  record.donationRequests = web.donationRequests;
  record.calendar = web.calendar;
  const bool said = chat.Save(), written = file.Write(WriteJson(record)) && said;
  if (!written && keeps) LogError(options.folder + ": cannot save the realm there");
  keeps = written;
  const std::string latest = web.battleLogs.empty() ? "" : std::string(web.battleLogs.back().header.matchGUID);
  if (latest != latestBattle && WriteFile(options.folder + "battles.json", WriteJson(web.battleLogs)))
    latestBattle = latest;
}

void Realm::Process() {
  web.Process(), relay.Process(), chat.Process();
  if (!options.doorKey.empty()) arena.Process();
  if (SecondsSinceStart() < nextLook) return;
  nextLook = SecondsSinceStart() + SecondsBetweenLooks;
  LookAfterMatches();
  clanLife.Process();
  if (web.calendar.day != day) LiveADay(web), chat.SendAwayTheAbsent();
  day = web.calendar.day;
  Keep();  // what was said in a chat, and the like
}

void Realm::LookAfterMatches() {
  std::erase_if(web.matches, [this](const auto& match) { return !IsWanted(match.first, match.second); });
  relay.Forget([this](const std::string& guid) { return !web.matches.contains(guid); });
  for (auto& [guid, match] : web.matches) FillSeats(guid, match);
}

// A finished battle is kept until its players have started another one: they may come back late for its result.
bool Realm::IsWanted(const std::string& guid, const WebServer::Match& match) const {
  const auto outcome = relay.OutcomeOf(guid);
  const double waited = SecondsSinceStart() - match.since;
  const auto isLatest = [&](const WebServer::Account* player) { return !player->bot && player->matchGUID == guid; };
  if (outcome.over) return outcome.result && waited < RewardSeconds && std::ranges::any_of(match.players, isLatest);
  if (outcome.begun) return true;
  for (size_t seat = 0; seat < match.players.size(); ++seat)
    if (outcome.present[seat] && !match.players[seat]->bot) return true;
  const WebServer::Account& host = *match.players.at(0);
  const bool offered = match.bracket == "friendly" && match.players.size() == 1;  // and not accepted yet
  return offered ? isLatest(&host) && web.IsOnline(host) : waited < GhostSeconds;
}

// Players who wait in vain for an opponent get one of the townsfolk.
void Realm::FillSeats(const std::string& guid, WebServer::Match& match) {
  const auto outcome = relay.OutcomeOf(guid);
  const bool empty = !outcome.present[0] && !outcome.present[1];
  if (outcome.begun || outcome.over || empty || match.bracket == "friendly" ||
      SecondsSinceStart() - match.since < options.searchSeconds)
    return;
  const size_t own = outcome.present[0] ? 0 : 1;
  WebServer::Account* bot = FindOpponent(web, *match.players.at(own));
  if (!bot) return;
  match.players.resize(2);
  match.players[1 - own] = bot;
  bot->matchGUID = guid;
  web.relayToken(*bot, match, guid);
}
