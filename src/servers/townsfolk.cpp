#include "servers/townsfolk.h"

#include <algorithm>
#include <cmath>

#include "core/format.h"

namespace {

struct House {
  const char *name, *motto;
  int icon, background, border, minimumTier;
};
constexpr House Clans[] = {
    {"Hearth and Hammer", "Newcomers welcome. We share what we have.", 0, 1, 0, 0},
    {"The Quiet Owls", "We play at night and talk little.", 1, 2, 1, 0},
    {"Saltwind Company", "From the coast, for the gold.", 2, 3, 2, 1},
    {"Iron Orchard", "Strong roots, sharp fruit.", 3, 4, 0, 3},
    {"Lanterns of Vell", "Somebody always keeps a light burning.", 4, 5, 1, 5},
    {"The Last Gate", "Whoever gets past us may call himself king.", 5, 0, 2, 8},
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
constexpr int Count = int(std::size(Names)), MostPoints = 4600, PointsPerCardLevel = 260;

std::string IdOf(int number) { return Format("f01c0000-0000-4000-8000-{0:D12}", number); }

// Half of them are beginners, as everywhere.
int PointsByNature(int number) { return int(std::pow(double(number) / (Count - 1), 2.2) * MostPoints); }

// What a trainer of his strength plays, with a card or two of his own.
void TakeCards(Player& player, const PublicDeck& like, const MetaRuleset& rules, Random random) {
  Deck deck{Empty, Empty};
  for (const PublicCard& card : like.SpellCards) deck.SpellCards.push_back(card.CardId);
  for (const PublicCard& card : like.TroopCards) deck.TroopCards.push_back(card.CardId);
  for (auto* cards : {&deck.SpellCards, &deck.TroopCards}) {
    std::vector<int> others;
    const CardType type = cards == &deck.SpellCards ? CardType::Spell : CardType::Troop;
    for (const MetaCardRule& rule : rules.Cards)
      if (rule.CardType == type && rule.AvailableTier <= player.PlayerProgress.Tier && rule.Rarity != Rarity::Titan &&
          rules.IsCardPlayable(rule.CardId) && std::find(cards->begin(), cards->end(), rule.CardId) == cards->end())
        others.push_back(rule.CardId);
    int& replaced = (*cards)[size_t(random.Whole(0, int(cards->size())))];
    const MetaCardRule* rule = rules.GetCardRule(replaced);
    if (!others.empty() && rule && rule->Rarity != Rarity::Titan)
      replaced = others[size_t(random.Whole(0, int(others.size())))];
  }
  player.Decks = {deck, deck, deck};
  player.PlayerProgress.Cards = Empty;
  for (const auto* cards : {&deck.SpellCards, &deck.TroopCards})
    for (const int id : *cards) player.PlayerProgress.AddCard(id);
}

void Dress(WebServer& web, WebServer::Account& account, int number) {
  Player& player = *account.player;
  PlayerProgress& progress = player.PlayerProgress;
  progress.Tier = PlayerProgress::CalculateTier(web.meta, progress.VictoryPoints, 0);
  progress.Level = std::clamp(progress.VictoryPoints / PointsPerCardLevel, 0, SharedConstants::MaxPlayerLevel - 1);
  const auto& trainers = web.meta.TrainerProfiles;
  std::vector<const PlayerProfile*> peers;
  for (const PlayerProfile& trainer : trainers)
    if (trainer.Tier <= progress.Tier) peers.push_back(&trainer);
  if (peers.empty()) return;
  const PlayerProfile& model = *peers[peers.size() - 1 - size_t(number % std::min(2, int(peers.size())))];
  TakeCards(player, model.ActiveDeck, web.meta, Random(uint64_t(number)));
  player.CurrentKingdom = KingdomId(model.CurrentKingdom);
  for (Card& card : progress.Cards) card.Level = progress.Level;
}

Clan& ClanOf(WebServer& web, size_t number) {
  const House& house = Clans[number];
  const std::string id = Format("c1a00000-0000-4000-8000-{0:D12}", number);
  Clan& clan = web.clans[id];
  if (!clan.id.empty()) return clan;
  clan.id = id;
  clan.Version = SharedConstants::CurrentClanVersion;
  clan.Name = house.name, clan.Description = house.motto;
  clan.Icon = house.icon, clan.Background = house.background, clan.Border = house.border;
  clan.MinimumTier = house.minimumTier;
  clan.CreationDate = DateTime::UtcNow();
  clan.Season.SeasonId = web.meta.SeasonRule.SeasonId;
  web.StartClanWeek(clan);
  return clan;
}

// Neighbours in strength share a clan; some have none.
void Enter(WebServer& web, Player& player, int number) {
  constexpr int Loners = 7;  // every seventh
  if (number % Loners == Loners - 1) return;
  Clan& clan = ClanOf(web, size_t(number) * std::size(Clans) / Count);
  const auto& members = clan.Members;
  const bool led =
      std::any_of(members.begin(), members.end(), [](const auto& m) { return m.second == ClanRank::Leader; });
  if (!members.contains(player.PublicProfileID))
    clan.Members[player.PublicProfileID] = led ? ClanRank::Member : ClanRank::Leader;
  player.ClanID = clan.id, player.ClanName = clan.Name;
}

void CountClans(WebServer& web) {
  for (auto& [id, clan] : web.clans) {
    clan.Score = 0;
    for (const auto& [member, rank] : clan.Members)
      if (const WebServer::Account* account = web.Find(member))
        clan.Score += account->player->PlayerProgress.VictoryPoints;
  }
}

template <class Action>
void ForEachBot(WebServer& web, Action action) {
  for (int number = 0; number < Count; ++number)
    if (WebServer::Account* account = web.Find(IdOf(number)); account && account->bot) action(*account, number);
}

}  // namespace

void Populate(WebServer& web) {
  for (int number = 0; number < Count; ++number) {
    auto player = std::make_shared<Player>();
    player->PublicProfileID = IdOf(number);
    player->DisplayName = Names[number];
    player->PlayerProgress = Empty, player->Stats = Empty, player->Info = Empty, player->Season = Empty;
    player->PlayerProgress.VictoryPoints = PointsByNature(number);
    player->Stats.Wins = player->PlayerProgress.VictoryPoints / 12 + 3;
    player->Stats.Losses = player->Stats.Wins * 4 / 5;
    player->Stats.LastLogin = DateTime::UtcNow();
    WebServer::Account& account = web.Add(player);
    account.bot = true;
    Enter(web, *player, number);
    Dress(web, account, number);
  }
  CountClans(web);
}

void LiveADay(WebServer& web) {
  constexpr int Days = 8;  // until most of the way is gone
  ForEachBot(web, [&](WebServer::Account& account, int number) {
    int& points = account.player->PlayerProgress.VictoryPoints;
    points = std::max(0, points + (PointsByNature(number) - points) / Days + web.random.Whole(-12, 13));
    account.player->Stats.LastLogin = DateTime::UtcNow();
    Dress(web, account, number);
  });
  CountClans(web);
}

WebServer::Account* FindOpponent(WebServer& web, const WebServer::Account& player) {
  constexpr size_t Peers = 5;
  struct Free {
    int distance, number;
    WebServer::Account* bot;
  };
  std::vector<Free> free;
  const int own = player.player->PlayerProgress.VictoryPoints;
  ForEachBot(web, [&](WebServer::Account& bot, int number) {
    if (!web.FightOf(bot)) free.push_back({std::abs(bot.player->PlayerProgress.VictoryPoints - own), number, &bot});
  });
  if (free.empty()) return nullptr;
  std::stable_sort(free.begin(), free.end(), [](const Free& a, const Free& b) { return a.distance < b.distance; });
  const Free& chosen = free[size_t(web.random.Whole(0, int(std::min(Peers, free.size()))))];
  Dress(web, *chosen.bot, chosen.number);  // his points may be others than this morning
  return chosen.bot;
}
