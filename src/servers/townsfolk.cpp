#include "servers/townsfolk.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "core/format.h"
#include "servers/clans.h"
#include "servers/matches.h"
#include "shared_data/rules/find.h"

namespace {

struct House {
  const char *name, *motto, *mottoInGerman;
  int icon, background, border, minimumTier;
};
constexpr House Houses[] = {
    {"Hearth and Hammer", "Newcomers welcome. We share what we have.",
     "Neue sind willkommen. Wir teilen, was wir haben.", 6, 1, 3, 0},
    {"The Quiet Owls", "We play at night and talk little.", "Wir spielen nachts und reden wenig.", 1, 2, 1, 0},
    {"Saltwind Company", "From the coast, for the gold.", "Das Meer im Rücken, das Gold vor Augen.", 2, 3, 2, 1},
    {"Iron Orchard", "Strong roots, sharp fruit.", "Starke Wurzeln, scharfe Früchte.", 3, 4, 3, 3},
    {"Lanterns of Vell", "Somebody always keeps a light burning.", "Bei uns brennt immer ein Licht.", 4, 5, 1, 5},
    {"The Last Gate", "Whoever gets past us may call himself king.", "Wer an uns vorbeikommt, darf sich König nennen.",
     5, 6, 2, 8},
};

// From the weakest to the strongest.
constexpr const char* Names[] = {
    "Tam Hollis",    "Bree",          "Old Wenna",      "Jory Pike",    "Lina Marsh",     "Odo",
    "Perrin Ash",    "Mabel Thorne",  "Finn the Small", "Greta",        "Hob Tanner",     "Isolde",
    "Wick",          "Sable Moor",    "Corin Vale",     "Dessa",        "Ansel Rook",     "Mother Gale",
    "Rufus Kell",    "Ivy Stonehand", "Piet",           "Nadja",        "Bertram Oak",    "Kestrel",
    "Yorick Dunn",   "Amber Lynd",    "Tobias Crane",   "Runa",         "Silas Wren",     "Hedda Frost",
    "Marten Fell",   "Zora",          "Emmerich",       "Lark Hadley",  "Brina Swift",    "Otto Grimm",
    "Sunniva",       "Dorian Slate",  "Maren Voss",     "Kaspar",       "Elske",          "Roderick Thane",
    "Vesper",        "Ulla Ravn",     "Hagen Stark",    "Mirabel Dusk", "Torvin",         "Ysolt Grey",
    "Leander Foss",  "Brannoch",      "Saskia Holm",    "Alaric Wolde", "Nerys",          "Gideon Black",
    "Freya Nordahl", "Cassian Roe",   "Sigrun",         "Lord Ambrose", "The Grey Widow", "Isengrim",
};
// Likewise. They are in no clan, and enough to fill one that a player founds.
constexpr const char* NamesWithoutClan[] = {
    "Nell Burdock", "Jem Latch",    "Widow Tansy",  "Arlo Fenn",   "Dilly",        "Gus Barrow",    "Hanna Reed",
    "Little Osk",   "Minna",        "Barnaby Clay", "Tilda Rush",  "Wat Cooper",   "Elin",          "Old Marrow",
    "Roswitha",     "Jasper Quill", "Ketta",        "Milo Harrow", "Gerda Loom",   "Fenno",         "Anneke Salt",
    "Corbin Hale",  "Svea",         "Tam Ferrier",  "Linnet Shaw", "Oskar Reef",   "Petra Holt",    "Hollis Vane",
    "Birgit",       "Ewan Thistle", "Magda Stroud", "Ruan Tarn",   "Elspet Crowe", "Joss Wether",   "Thora",
    "Anselm Kray",  "Ragna Steele", "Edric",        "Isaura Pell", "Halvard",      "Cyra Holloway", "The Silent Smith",
};
constexpr int Settled = int(std::size(Names)), PeopleCount = Settled + int(std::size(NamesWithoutClan));
constexpr int MostPoints = 4600, PointsPerCardLevel = 260;

constexpr std::string_view ClanIds = "c1a00000-0000-4000-8000-";
std::string IdOf(int number) { return Format("f01c0000-0000-4000-8000-{0:D12}", number); }

// Half of them are beginners. The weakest are all settled: with more opponents near their points, new players would
// lose more of their first battles.
int PointsByNature(int number) {
  constexpr int Weaker = 11;  // places left empty below the others
  const double strength = number < Settled ? double(number) / (Settled - 1)
                                           : double(number - Settled + Weaker) / (PeopleCount - Settled + Weaker);
  return int(std::pow(strength, 2.2) * MostPoints);
}

template <class List>
bool Contains(const List& list, const typename List::value_type& one) {
  return std::ranges::find(list, one) != list.end();
}

// The deck of a trainer of the same strength, with some cards and all titans exchanged. One of the new cards is the
// player's favourite, which stays the same at any strength.
void TakeCards(Player& player, const PublicDeck& like, const MetaRuleset& rules, Random random) {
  Deck deck{Empty, Empty};
  for (const PublicCard& card : like.SpellCards) deck.SpellCards.push_back(card.CardId);
  for (const PublicCard& card : like.TroopCards) deck.TroopCards.push_back(card.CardId);
  const auto mayGo = [&](int id) {
    const MetaCardRule* rule = rules.GetCardRule(id);
    return rule && rule->Rarity != Rarity::Titan;
  };
  const auto exchange = [&](std::vector<int>& cards, CardType type, int ownCards) {
    std::vector<int> loved, others, places;
    for (const MetaCardRule& rule : rules.Cards) {
      if (rule.CardType != type || !mayGo(rule.CardId) || !rules.IsCardPlayable(rule.CardId)) continue;
      if (rule.AvailableTier == 0) loved.push_back(rule.CardId);
      if (rule.AvailableTier <= player.PlayerProgress.Tier && !Contains(cards, rule.CardId))
        others.push_back(rule.CardId);
    }
    if (loved.empty()) return;
    const int favourite = random.TakeFrom(loved);
    std::erase(others, favourite);
    for (size_t place = 0; place < cards.size(); ++place)
      if (mayGo(cards[place]) && cards[place] != favourite) places.push_back(int(place));
    if (!Contains(cards, favourite)) others.push_back(favourite);
    for (int i = 0; i < ownCards && !places.empty() && !others.empty(); ++i) {
      int& place = cards[size_t(random.TakeFrom(places))];
      if (i == 0 && others.back() == favourite)
        place = favourite, others.pop_back();
      else
        place = random.TakeFrom(others);
    }
  };
  exchange(deck.SpellCards, CardType::Spell, 3);
  // The weakest townsfolk keep the first trainer's troops, which are the easiest to defend against.
  if (player.PlayerProgress.Tier > 0) exchange(deck.TroopCards, CardType::Troop, 2);
  player.PlayerProgress.Cards = Empty;
  std::vector<int> titans;
  for (const MetaCardRule& rule : rules.Cards) {
    if (rule.AvailableTier > player.PlayerProgress.Tier || !rules.IsCardPlayable(rule.CardId)) continue;
    player.PlayerProgress.AddCard(rule.CardId);
    if (rule.Rarity == Rarity::Titan) titans.push_back(rule.CardId);
  }
  for (int& card : deck.SpellCards)
    if (!mayGo(card) && !titans.empty()) card = random.TakeFrom(titans);
  for (const auto* cards : {&deck.SpellCards, &deck.TroopCards})
    for (const int id : *cards) player.PlayerProgress.AddCard(id);
  player.Decks = {deck, deck, deck};
}

// Gives the player the level and the cards of their natural strength. They keep these when a season takes their points.
void Equip(RealmState& realm, Player& player, int number) {
  PlayerProgress& progress = player.PlayerProgress;
  progress.VictoryPoints = PointsByNature(number);
  progress.Tier = PlayerProgress::CalculateTier(realm.meta, progress.VictoryPoints, 0);
  progress.Level = std::clamp(progress.VictoryPoints / PointsPerCardLevel, 0, SharedConstants::MaxPlayerLevel - 1);
  const auto& trainers = realm.meta.TrainerProfiles;
  std::vector<const PlayerProfile*> peers;
  for (const PlayerProfile& trainer : trainers)
    if (trainer.Tier <= progress.Tier) peers.push_back(&trainer);
  if (peers.empty()) return;
  const PlayerProfile& model = *peers[peers.size() - 1 - size_t(number % std::min(2, int(peers.size())))];
  TakeCards(player, model.ActiveDeck, realm.meta, Random(uint64_t(number)));
  player.CurrentKingdom = KingdomId(model.CurrentKingdom);
  for (Card& card : progress.Cards) card.Level = progress.Level;
}

constexpr TimeSpan AgeAtStart = TimeSpan::Days(100);  // of their clans, when the realm begins

Clan& ClanOf(RealmState& realm, size_t number) {
  const House& house = Houses[number];
  const std::string id = Format("{0}{1:D12}", ClanIds, number);
  Clan& clan = realm.clans[id];
  if (!clan.id.empty()) return clan;
  clan.id = id;
  clan.Version = SharedConstants::CurrentClanVersion;
  clan.ClanTag = Format("{0:X5}", 0x7E110 + 0x3A7 * number);
  clan.Name = house.name, clan.Description = house.motto;
  clan.Icon = house.icon, clan.Background = house.background, clan.Border = house.border;
  clan.MinimumTier = house.minimumTier;
  clan.CreationDate = DateTime::UtcNow() - AgeAtStart;
  clan.Season.SeasonId = realm.meta.SeasonRule.SeasonId;
  StartClanWeek(realm, clan);
  return clan;
}

int ShieldsADay(int number) { return 1 + number * 5 % 7; }

// Sets the player's contributions to the clan's chest so far this week. Some bring more than others.
void BringShields(RealmState& realm, const Player& player, int number) {
  const auto clan = realm.clans.find(player.ClanID);
  if (clan == realm.clans.end()) return;
  const DateTime since = std::max(clan->second.CurrentChestPeriodStartTime(), player.ClanJoinDate);
  const DateTime until = std::min(DateTime::UtcNow(), clan->second.ChestEndTime);
  const int days = until < since ? 0 : (until - since).DayPart() + 1;
  clan->second.ClanChestProgress[player.PublicProfileID] = days * ShieldsADay(number);
}

// How often something has happened from one day to another, both included, if it happens `aWeek` times a week.
int Times(int aWeek, DateTime since, DateTime until) {
  const auto before = [&](DateTime day) { return (day.Ticks() / TimeSpan::Day * aWeek + 6) / 7; };
  return int(std::max<int64_t>(0, before(until + TimeSpan::Days(1)) - before(since)));
}

// Sets how many battles the player has won and lost and how many cards given away, this week and in all.
void CountDeeds(RealmState& realm, Player& player, int number) {
  constexpr TimeSpan Week = TimeSpan::Days(7);
  const int strength = PointsByNature(number), before = strength / 12;
  const int victories = 1 + ShieldsADay(number) * (1 + strength / 1000), cards = 3 + strength / 300 + number * 3 % 11;
  const DateTime now = DateTime::UtcNow(), weekEnd = NextMonday(now), monday = weekEnd - Week;
  const DateTime firstMonday = NextMonday(ClanOf(realm, 0).CreationDate + AgeAtStart) - Week;
  const auto known = realm.gifts.find(player.PublicProfileID);
  const RealmState::Gifts gifts = known == realm.gifts.end() ? RealmState::Gifts() : known->second;
  PlayerStats& stats = player.Stats;
  stats.NextWeeklyStatReset = weekEnd;
  stats.WeeklyWins = Times(victories, monday, now);
  stats.Wins = 3 + before + Times(victories, firstMonday, now);
  stats.Losses = stats.Wins * 4 / 5;
  stats.WeeklyDonated = player.ClanID.empty() ? 0 : Times(cards, std::max(monday, player.ClanJoinDate), now);
  if (gifts.weekEnd == weekEnd) stats.WeeklyDonated += gifts.thisWeek;
  stats.TotalDonated = before + Times(cards, firstMonday, now) + gifts.all;
}

// Every seventh of the others is in no clan either. The weaker ones are spread over the first clans, so that newcomers
// find several that suit them; the stronger ones are among themselves.
Clan* HomeOf(RealmState& realm, int number) {
  constexpr int Loners = 7, Open = 3, Stronger = 42;
  if (number >= Settled || number % Loners == Loners - 1) return nullptr;
  const int closed = int(std::size(Houses)) - Open;
  return &ClanOf(
      realm, size_t(number < Stronger ? number % Open : Open + (number - Stronger) * closed / (Settled - Stronger)));
}

// Those who have joined a player's clan stay there.
void Enter(RealmState& realm, Player& player, int number) {
  const std::string& id = player.PublicProfileID;
  Clan* home = HomeOf(realm, number);
  for (auto& [clanId, clan] : realm.clans)
    if (clan.Members.contains(id) && !IsTownsfolks(clan)) home = &clan;
  for (auto& [clanId, clan] : realm.clans)
    if (&clan != home) clan.Members.erase(id);
  if (!home) return;
  home->Members.try_emplace(id, ClanRank::Member);
  player.ClanID = home->id, player.ClanName = home->Name;
}

// The strongest of the townsfolk leads, who has the last id.
void ChooseLeader(RealmState& realm, Clan& clan) {
  ClanRank* strongest = nullptr;
  for (auto& [id, rank] : clan.Members) {
    if (rank == ClanRank::Leader) rank = ClanRank::Member;
    if (const Account* member = realm.Find(id); member && member->bot) strongest = &rank;
  }
  if (strongest) *strongest = ClanRank::Leader;
}

template <class Action>
void ForEachBot(RealmState& realm, Action action) {
  for (int number = 0; number < PeopleCount; ++number)
    if (Account* account = realm.Find(IdOf(number)); account && account->bot) action(*account, number);
}

// The points at which to look for an opponent. Whoever plays seldom has stronger cards than others with as many points,
// since chests and gifts come without battles. So with each further victory in a row the search moves up, as far as the
// townsfolk of the player's level. In challenges the rating says how far (matches.cpp).
int PointsToMeet(const Player& player, bool ranked) {
  constexpr int UsualStreak = 2, PointsPerVictory = 150;
  const int own = player.PlayerProgress.VictoryPoints;
  const int most = std::max(own, player.PlayerProgress.Level * PointsPerCardLevel);
  const int ahead =
      ranked ? (player.Stats.CurrentWinStreak - UsualStreak) * PointsPerVictory : player.PlayerProgress.ELO;
  return std::clamp(own + ahead, own, most);
}

}  // namespace

bool IsTownsfolks(const Clan& clan) { return clan.id.starts_with(ClanIds); }

std::string MottoOf(const Clan& clan, std::string_view language) {
  for (const House& house : Houses)
    if (IsTownsfolks(clan) && language == "de" && clan.Description == house.motto) return house.mottoInGerman;
  return clan.Description;
}

void Populate(RealmState& realm, const std::map<std::string, DateTime>& joinDates) {
  for (int number = 0; number < PeopleCount; ++number) {
    auto player = std::make_shared<Player>();
    player->PublicProfileID = IdOf(number);
    player->DisplayName = number < Settled ? Names[number] : NamesWithoutClan[number - Settled];
    player->PlayerProgress = Empty, player->Stats = Empty, player->Info = Empty, player->Season = Empty;
    Equip(realm, *player, number);
    player->Stats.HighestVictoryPoints = player->PlayerProgress.VictoryPoints;
    player->Stats.LastLogin = DateTime::UtcNow();
    if (const auto joined = joinDates.find(player->PublicProfileID); joined != joinDates.end())
      player->ClanJoinDate = joined->second;
    realm.Add(player).bot = true;
    Enter(realm, *player, number);
    BringShields(realm, *player, number), CountDeeds(realm, *player, number);
  }
  for (auto& [id, clan] : realm.clans) {
    if (IsTownsfolks(clan)) ChooseLeader(realm, clan);
    KeepLed(clan), CountScore(realm, clan);
  }
}

void SetPoints(const RealmState& realm, Player& player, int points) {
  player.PlayerProgress.VictoryPoints = points;
  player.PlayerProgress.Tier = PlayerProgress::CalculateTier(realm.meta, points, 0);
  player.Stats.HighestVictoryPoints = std::max(player.Stats.HighestVictoryPoints, points);
}

void RestorePoints(RealmState& realm) {
  constexpr int Days = 8;  // to get most of the way back to their natural points
  ForEachBot(realm, [&](Account& account, int number) {
    const int points = account.player->PlayerProgress.VictoryPoints;
    const int today = points + (PointsByNature(number) - points) / Days + realm.random.Whole(-12, 13);
    SetPoints(realm, *account.player, std::max(0, today));
    account.player->Stats.LastLogin = DateTime::UtcNow();
    BringShields(realm, *account.player, number), CountDeeds(realm, *account.player, number);
  });
  for (auto& [id, clan] : realm.clans) CountScore(realm, clan);
}

void GiveRunePoints(RealmState& realm, const std::function<void(Account&, const ClanMessage&)>& act) {
  ForEachBot(realm, [&](Account& giver, int number) {
    Player& player = *giver.player;
    const auto clan = realm.clans.find(player.ClanID);
    if (clan == realm.clans.end()) return;
    const DateTime since = std::max({realm.calendar.seasonBegan, clan->second.CreationDate, player.ClanJoinDate});
    const int pointsADay = 1 + number / 3 % 3;
    int due = pointsADay * ((DateTime::UtcNow() - since).DayPart() + 1), wanted = 0, least = 0;
    for (const SeasonRuneInfo& rule : realm.meta.SeasonRule.RuneInfo) {
      if (rule.Rank != RuneRank::Clan) continue;
      const ClanRuneStat* rune = FindBy(clan->second.Season.Runes, &ClanRuneStat::RuneId, rule.RuneId);
      const int spent = rune ? rune->RunePointsSpent : 0;
      if (rune && rune->RuneContributions.contains(player.PublicProfileID))
        due -= rune->RuneContributions.at(player.PublicProfileID);
      if (spent < std::accumulate(rule.Cost.begin(), rule.Cost.end(), 0) && (!wanted || spent < least))
        wanted = rule.RuneId, least = spent;
    }
    if (due < 1 || !wanted) return;
    player.Season.RunePoints = due;  // townsfolk always have enough
    act(giver, clan->second.GenerateSpendRunePointsMessage(wanted, due));
  });
}

// An opponent of similar strength whom the player has not met recently: with about as many points or, where the end of
// a season has left many equal, with a similar best result. To start gently, the first opponents are no stronger than
// the player, and after two defeats in a row the next one is weaker.
Account* FindOpponent(RealmState& realm, const Account& player, bool ranked) {
  constexpr size_t Peers = 5, MetJustNow = 3;
  constexpr int FirstBattles = 5, Discouraged = 2;
  struct Free {
    int distance, bestDistance;
    Account* bot;
  };
  const PlayerStats& stats = player.player->Stats;
  const PlayerProgress& own = player.player->PlayerProgress;
  const bool gently = stats.TotalGames < FirstBattles || stats.CurrentLossStreak >= Discouraged;
  const int sought = gently && ranked ? own.VictoryPoints : PointsToMeet(*player.player, ranked);

  std::vector<std::string> met;
  for (auto log = realm.battleLogs.rbegin(); log != realm.battleLogs.rend() && met.size() < MetJustNow; ++log)
    for (int seat = 0; seat < 2; ++seat)
      if (log->header.players[size_t(seat)].PlayerProfileID == player.player->PublicProfileID)
        met.push_back(log->header.players[size_t(1 - seat)].PlayerProfileID);

  std::vector<Free> free;
  ForEachBot(realm, [&](Account& bot, int) {
    if (FightOf(realm, bot) || Contains(met, bot.player->PublicProfileID)) return;
    const PlayerProgress& other = bot.player->PlayerProgress;
    if (sought > own.VictoryPoints && other.Level > own.Level) return;  // a season's end has taken their points
    const int ahead = other.VictoryPoints - sought;
    free.push_back({gently && ahead > 0 ? ahead + PointsPerCardLevel : std::abs(ahead),
                    std::abs(bot.player->Stats.HighestVictoryPoints - stats.HighestVictoryPoints), &bot});
  });
  if (free.empty()) return nullptr;
  std::ranges::stable_sort(free, {}, [](const Free& one) { return std::pair(one.distance, one.bestDistance); });
  return free[size_t(realm.random.Whole(0, int(std::min(Peers, free.size()))))].bot;
}
