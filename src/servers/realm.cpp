#include "servers/realm.h"

#include <algorithm>
#include <limits>

#include "core/files.h"
#include "core/log.h"
#include "servers/clans.h"
#include "servers/days.h"
#include "servers/matchmaking.h"
#include "servers/townsfolk.h"
#include "shared_data/json.h"

namespace {

constexpr double GhostSeconds = 60;     // after which a match is dropped if a player has never reached the relay
constexpr double RewardSeconds = 3600;  // in which players can still ask for the result of a battle
constexpr double SecondsBetweenUpdates = 0.5;
constexpr double ArrivalSeconds = 60;  // for players to log in after a start, before they count as absent

uint16_t Beside(uint16_t port, int number) { return port ? uint16_t(port + number) : uint16_t(0); }

// In old saves 0 is a part of a shield like any other. It now means none, and that part is the last of its kind.
void KeepShield(Clan& clan) {
  constexpr int LastBorder = 3, LastBackground = 6, LastIcon = 6;
  if (!clan.Border) clan.Border = LastBorder;
  if (!clan.Background) clan.Background = LastBackground;
  if (!clan.Icon) clan.Icon = LastIcon;
}

// Prices may have fallen since the clan has paid.
void KeepRunes(RealmState& state, Clan& clan) {
  for (ClanRuneStat& rune : clan.Season.Runes)
    if (const SeasonRuneInfo* rule = state.meta.SeasonRule.GetRuneInfo(rune.RuneId)) RaiseClanRune(rune, *rule);
  for (const auto& [id, rank] : clan.Members)
    if (const Account* member = state.Find(id)) ShareClanRunes(state, *member->player);
}

}  // namespace

struct Realm::Record {
  struct Talk {
    std::vector<ClanMessage> history;
    static constexpr auto Fields = FieldList(Field("history", &Talk::history));
  };
  std::vector<SavedAccount> people;
  std::map<std::string, int> townsfolk;       // victory points by public profile id
  std::map<std::string, DateTime> joinDates;  // of townsfolk who have joined a player's clan
  std::map<std::string, Clan> clans;
  std::map<std::string, Talk> chats;  // of old saves; chats now have a file of their own
  std::map<std::string, ClanMessage> donationRequests;
  std::map<std::string, RealmState::ClanWeek> previousWeeks;
  std::map<std::string, std::set<std::string>> turnedAway;
  std::map<std::string, RealmState::Gifts> gifts;
  Calendar calendar;

  static constexpr auto Fields = FieldList(
      Field("people", &Record::people), Field("townsfolk", &Record::townsfolk), Field("clans", &Record::clans),
      Field("chats", &Record::chats), Field("donationRequests", &Record::donationRequests),
      Field("previousWeeks", &Record::previousWeeks), Field("joinDates", &Record::joinDates),
      Field("turnedAway", &Record::turnedAway), Field("gifts", &Record::gifts), Field("calendar", &Record::calendar));
};

Realm::Realm(Engine& engine, Options wanted)
    : web(engine, state, wanted.port),
      relay(engine, Beside(wanted.port, 1)),
      chat(engine, state, Beside(wanted.port, 2)),
      options(std::move(wanted)),
      file(options.folder.empty() ? "" : options.folder + "realm.json") {
  Introduce(state, relay);
  web.doorKey = options.doorKey;
  // Clients with the key to a home realm belong to its owner, so their social ids need no further proof.
  if (!options.doorKey.empty()) web.owns = [](const Account&, const std::string&) { return true; };
  state.teaches = options.teaches;
  Record record;
  if (!options.folder.empty()) Load(record);
  state.calendar = std::move(record.calendar);
  state.clans = std::move(record.clans);
  state.previousWeeks = std::move(record.previousWeeks);
  state.turnedAway = std::move(record.turnedAway);
  state.gifts = std::move(record.gifts);
  for (auto& [id, clan] : state.clans) KeepShield(clan);
  Populate(state, record.joinDates);
  for (const auto& [id, points] : record.townsfolk)
    if (Account* account = state.Find(id)) SetPoints(state, *account->player, points);
  for (SavedAccount& person : record.people) static_cast<SavedAccount&>(state.Add(person.player)) = std::move(person);
  for (auto& [id, clan] : state.clans) CountScore(state, clan), KeepRunes(state, clan);
  if (!options.doorKey.empty() && record.people.empty()) AdoptOfflinePlayer();
  state.donationRequests = std::move(record.donationRequests);
  for (const auto& [clan, talk] : record.chats)
    chat.rooms[clan].history.assign(talk.history.begin(), talk.history.end());
  if (!options.folder.empty()) {
    const std::string talk = options.folder + "talk.jsonl";
    if (found == BackedUpFile::Found::Damaged) BackedUpFile(talk).SetAside();  // its clans are gone
    chat.KeepIn(talk);
  }
  day = state.calendar.day, nextRollCall = SecondsSinceStart() + ArrivalSeconds;
  StartSeasons(state, state.seasonDays);  // one may have ended since the last run
  state.save = [this] { Keep(); };
  Keep();
}
Realm::~Realm() { Keep(); }

void Realm::Load(Record& record) {
  found = file.Read([&](const std::string& text) {
    Read<Record> read(text);
    const bool good = read && !read->people.empty() && std::ranges::all_of(read->people, [&](const auto& person) {
                        return person.player && person.player->Repair(state.meta);
                      });
    if (good) record = std::move(*read);
    return good;
  });
  if (found == BackedUpFile::Found::Unreadable) throw std::runtime_error(options.folder + "realm.json cannot be read");
  const std::string logs = options.folder + "battles.json";
  if (Read<std::vector<battle::BattleLog>> battles(ReadFile(logs).value_or("")); battles)
    state.battleLogs = std::move(*battles);
  else
    BackedUpFile(logs).SetAside();
  arena.ForgetOldRules();
}

// Players who have played here offline before keep their cards.
void Realm::AdoptOfflinePlayer() {
  Json settings;
  std::string problem;
  if (!Json::Read(ReadFile(options.folder + "settings.json").value_or(""), settings, problem)) return;
  const Json& stored = settings["player_model_0"];
  Read<Player> offline(stored);
  if (!offline || !offline->Repair(state.meta)) return;
  const std::shared_ptr<Player> player = state.NewPlayer();
  player->DisplayName = offline->DisplayName;
  player->Decks = offline->Decks;
  PlayerProgress& progress = player->PlayerProgress;
  progress.Cards = offline->PlayerProgress.Cards;
  progress.Achievements = offline->PlayerProgress.Achievements;  // they have been paid
  progress.Gold = std::max(progress.Gold, offline->PlayerProgress.Gold);
  progress.Gems = std::max(progress.Gems, offline->PlayerProgress.Gems);
  player->AddExperience(state.meta, std::max(0, offline->PlayerProgress.CumulativeExperience));
  state.Add(player).devices = {RealmState::FirstSeat};
}

// Only once there are real players: without them there is nothing worth saving.
void Realm::Keep() {
  Record record;
  for (const auto& [id, account] : state.accounts)
    if (account->bot) {
      record.townsfolk[id] = account->player->PlayerProgress.VictoryPoints;
      if (const DateTime joined = account->player->ClanJoinDate; joined != DateTime()) record.joinDates[id] = joined;
    } else {
      record.people.push_back(*account);
    }
  if (options.folder.empty() || record.people.empty()) return;
  record.clans = state.clans;
  record.previousWeeks = state.previousWeeks;
  record.turnedAway = state.turnedAway;
  record.gifts = state.gifts;
  record.donationRequests = state.donationRequests;
  record.calendar = state.calendar;
  const bool chatSaved = chat.Save(), written = file.Write(WriteJson(record)) && chatSaved;
  if (!written && canSave) LogError(options.folder + ": cannot save the realm there");
  canSave = written;
  const std::string latest = state.battleLogs.empty() ? "" : std::string(state.battleLogs.back().header.matchGUID);
  if (latest != latestBattle && WriteFile(options.folder + "battles.json", WriteJson(state.battleLogs)))
    latestBattle = latest;
}

void Realm::Process() {
  web.Process(), relay.Process(), chat.Process();
  if (!options.doorKey.empty()) arena.Process();
  if (SecondsSinceStart() < nextUpdate) return;
  nextUpdate = SecondsSinceStart() + SecondsBetweenUpdates;
  UpdateMatches();
  clanLife.Process();
  if (state.calendar.day != day) RestorePoints(state), nextRollCall = SecondsSinceStart() + ArrivalSeconds;
  day = state.calendar.day;
  if (SecondsSinceStart() > nextRollCall)
    chat.RemoveAbsentMembers(), nextRollCall = std::numeric_limits<double>::infinity();
  Keep();  // changes without an API call, such as chat messages
}

void Realm::UpdateMatches() {
  std::erase_if(state.matches, [this](const auto& match) { return !IsWanted(match.first, match.second); });
  relay.Forget([this](const std::string& guid) { return !state.matches.contains(guid); });
  for (auto& [guid, match] : state.matches) FillSeats(guid, match);
}

// A finished battle is kept until its players have started another one: they may come back late for its result.
bool Realm::IsWanted(const std::string& guid, const Match& match) const {
  const auto outcome = relay.OutcomeOf(guid);
  const double waited = SecondsSinceStart() - match.since;
  const auto isLatest = [&](const Account* player) { return !player->bot && player->matchGUID == guid; };
  if (outcome.over) return outcome.result && waited < RewardSeconds && std::ranges::any_of(match.players, isLatest);
  if (outcome.begun) return true;
  for (size_t seat = 0; seat < match.players.size(); ++seat)
    if (outcome.present[seat] && !match.players[seat]->bot) return true;
  const Account& host = *match.players.at(0);
  const bool offered = match.bracket == "friendly" && match.players.size() == 1;  // and not accepted yet
  return offered ? isLatest(&host) && host.IsOnline() : waited < GhostSeconds;
}

// Players who have waited long enough for an opponent get one of the townsfolk.
void Realm::FillSeats(const std::string& guid, Match& match) {
  const auto outcome = relay.OutcomeOf(guid);
  const bool empty = !outcome.present[0] && !outcome.present[1];
  if (outcome.begun || outcome.over || empty || match.bracket == "friendly" ||
      SecondsSinceStart() - match.since < options.searchSeconds)
    return;
  const size_t own = outcome.present[0] ? 0 : 1;
  Account* bot = FindOpponent(state, *match.players.at(own), match.bracket == "ranked");
  if (!bot) return;
  match.players.resize(2);
  match.players[1 - own] = bot;
  bot->matchGUID = guid;
  state.relayToken(*bot, match, guid);
}
