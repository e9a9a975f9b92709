/*
 * Loads the rules of a realm and manages its accounts. The constructor reads four documents,
 * keeping text and hash beside the parsed rules, and throws if one is missing. Accounts are stored
 * by public profile id; sessions and devices are found by searching through them. Profiles and
 * leaderboards are built afresh from this state on each call.
 */
#include "servers/realm_state.h"

#include <algorithm>

#include "core/assets.h"
#include "core/files.h"
#include "core/format.h"
#include "servers/lessons.h"

namespace {

std::string HashOf(const std::string& text) { return std::to_string(std::hash<std::string>()(text)); }

RealmState::Document ReadRules(const char* name) {
  const auto text = ReadFile(AssetPath(std::string("rules/") + name));
  if (!text) throw std::runtime_error(std::string("there are no rules/") + name);
  return {*text, HashOf(*text)};
}

template <class Ruleset>
void ReadInto(Ruleset& rules, const RealmState::Document& from) {
  // Parsed completely before the assignment, so a failure throws and leaves the old rules
  // untouched.
  Read<Ruleset> read{std::string_view(from.text)};
  if (!read) throw std::runtime_error(read.Problem());
  rules = std::move(*read);
}

}  // namespace

// Clients ping every 30 seconds. Players whose client has been silent for much longer count as offline.
bool Account::IsOnline() const {
  constexpr double LongestSilence = 90;
  return bot || (!sessionToken.empty() && SecondsSinceStart() < lastCall + LongestSilence);
}

RealmState::RealmState()
    : metaText(ReadRules("meta.json")),
      battleText(ReadRules("battle.json")),
      challengeText(ReadRules("challenges.json")),
      hintsText(ReadRules("hints.json")) {
  ReadInto(meta, metaText);
  Json rules;
  std::string problem;
  // The length of a season is taken from the raw JSON; it stays 0 if that cannot be read.
  if (Json::Read(metaText.text, rules, problem)) seasonDays = rules["SeasonRule"]["SeasonDays"].Number();
  ReadInto(battle, battleText);
  RenewChallenges();
  battle.FillOutRuleStats();
}

// Begins with the dates as written, so that the clock may also be set back.
void RealmState::RenewChallenges() {
  ReadInto(challenges, challengeText);
  for (ChallengeRule& rule : challenges.Challenges) {
    // An end on 10 March 2020, seen on 1 May 2022, gives 3 years: March 2022 has passed too, so it
    // becomes March 2023. All three dates move by the same number, which keeps their order.
    int years = 0;
    while (YearsLater(rule.EndDate, years) <= DateTime::UtcNow()) ++years;
    for (DateTime* date : {&rule.DisplayUpcomingStart, &rule.StartDate, &rule.EndDate})
      *date = YearsLater(*date, years);
  }
  // Hashes the moved dates, while the text keeps the written ones for the next renewal. The hash
  // therefore changes when a challenge moves on.
  challengeText.hash = HashOf(WriteJson(challenges));
}

Account* RealmState::Find(const std::string& publicProfileId) {
  const auto found = accounts.find(publicProfileId);
  return found == accounts.end() ? nullptr : found->second.get();
}

Account* RealmState::InSession(const std::string& sessionToken) {
  // Accounts without a session have an empty token, so an empty one would match the first of them.
  if (sessionToken.empty()) return nullptr;
  for (const auto& [id, account] : accounts)
    if (account->sessionToken == sessionToken) return account.get();
  return nullptr;
}

// The device decides first, then the seat, and only then is a player created. An empty device or
// seat matches nobody.
Account& RealmState::AccountOf(const std::string& deviceID, const std::string& seat) {
  const auto holder = [&](const std::string& device) -> Account* {
    for (const auto& [id, account] : accounts)
      if (!device.empty() && account->devices.contains(device)) return account.get();
    return nullptr;
  };
  Account* account = holder(deviceID);
  if (!account && (account = holder(seat))) account->sessionToken.clear();  // the seat can have only one player
  if (!account) account = &Add(NewPlayer());
  // Taken from its previous holder before it is given out below, so that a seat never leads to two
  // accounts.
  if (Account* before = holder(seat)) before->devices.erase(seat);
  account->devices.insert(deviceID);
  if (!seat.empty()) account->devices.insert(seat);
  return *account;
}

// A short tag, by which people tell players of the same name apart.
static std::string TagOf(std::string_view id) {
  uint32_t sum = 0;
  // Unsigned arithmetic wraps at 32 bits, so long ids are fine. The id "a" gives 0x61 *
  // 0x01000193, shown as #610098B3.
  for (const char letter : id) sum = (sum ^ uint8_t(letter)) * 0x01000193;
  return Format("#{0:X8}", sum);
}

Account& RealmState::Add(std::shared_ptr<Player> player) {
  if (player->PlayerIDHash.empty()) player->PlayerIDHash = TagOf(player->PublicProfileID);
  // An account already stored under this id is destroyed here, and pointers to it become invalid.
  std::unique_ptr<Account>& account = accounts[player->PublicProfileID];
  account = std::make_unique<Account>();
  account->player = std::move(player);
  // Not among the saved fields, so a player gets another key whenever the account is added again.
  account->profileKey = SecretGuid();
  return *account;
}

// The player belongs to no account until the result is passed to Add.
std::shared_ptr<Player> RealmState::NewPlayer() {
  auto made = std::make_shared<Player>(Player::Newcomer(meta));
  Player& player = *made;
  player.id = SecretGuid();
  player.PublicProfileID = random.Guid();
  player.PlayerProgress.AwardedKingdoms = {KingdomId::AncientRuins};
  player.Stats.FirstLogin = DateTime::UtcNow();
  player.Info = Empty;
  player.UpgradeChampionChest(meta);  // the first chest can be filled from the start
  player.Season = Empty;
  player.Season.SeasonId = meta.SeasonRule.SeasonId;
  if (teaches) BeginLessons(player, meta);
  return made;
}

PlayerProfile RealmState::ProfileOf(const Account& account) const {
  PlayerProfile profile = account.player->GetPlayerProfile(meta);
  // Changes only the copy. Townsfolk count as online, so they always appear as just seen.
  if (account.IsOnline()) profile.LastLogin = DateTime::UtcNow();  // shown as when the player was last seen
  if (profile.DisplayName == UnchosenName) profile.DisplayName = "Player " + profile.PlayerProfileID.substr(0, 4);
  if (const auto clan = clans.find(account.player->ClanID); clan != clans.end())
    profile.ClanIcon = clan->second.Icon, profile.ClanBackground = clan->second.Background,
    profile.ClanBorder = clan->second.Border;
  return profile;
}

std::vector<Json> RealmState::Board(bool ofClans) const {
  constexpr size_t MostRows = 200;
  std::vector<std::pair<int, Json>> rows;
  const auto add = [&](int points, std::string_view name, std::string_view key, std::string_view id,
                       std::string_view pointsKey, std::string_view idKey) {
    Json row = Json::Record();
    row.Set(key, name);
    row.Set(pointsKey, points);
    row.Set(idKey, id);
    rows.emplace_back(points, row);
  };
  if (ofClans)
    for (const auto& [id, clan] : clans) add(clan.Score, clan.Name, "Name", id, "Score", "id");
  else
    for (const auto& [id, account] : accounts)
      add(account->player->PlayerProgress.VictoryPoints, account->player->DisplayName, "DisplayName", id,
          "VictoryPoints", "PublicProfileID");
  // Equal points keep the order of the map, by id: 50, 70 and 50 for a, b and c give b, a, c.
  std::stable_sort(rows.begin(), rows.end(), [](const auto& a, const auto& b) { return a.first > b.first; });
  std::vector<Json> board;
  for (size_t i = 0; i < std::min(rows.size(), MostRows); ++i) board.push_back(rows[i].second);
  return board;
}
