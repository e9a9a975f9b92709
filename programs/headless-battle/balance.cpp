/*
 * Lets computer players fight many battles and prints Markdown tables of how often each side wins.
 * A table either lists pairs of chosen fighters for Shares, or has BotBattles draw random decks.
 * Results come back in the order in which the fights were listed, and the tables rely on that to
 * match numbers with cards, runes or trainers. Both helpers take their seeds from nextSeed and
 * move it on, so the numbers in a table can depend on which tables were printed before it.
 */
#include "balance.h"

#include <algorithm>
#include <cstdio>
#include <map>
#include <numeric>
#include <utility>

#include "battle/session/drawn_players.h"
#include "battle/simulation/context/game_constants.h"
#include "catalogue/catalogue.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/constants.h"
#include "shared_data/rules/meta_ruleset.h"

namespace {

// Number of battles, as a multiple of the requested one.
constexpr int BattlesForLength = 5;  // per row
// For the whole table, since its rows share one pool of battles.
constexpr int BattlesForCards = 100;
// A divisor, unlike its neighbours: with 50 battles requested, each pair fights 10. The 325 pairs
// come from 26 troops, as 26 * 25 / 2.
constexpr int TroopsPerBattle = 5;   // for each of 325 pairs
constexpr int BattlesForRunes = 10;  // per value

// Levels count from 0 here and from 1 in the printed tables, so the middle level 8 is shown to
// players as 9.
constexpr int TopLevel = SharedConstants::MaxCardLevel - 1, MiddleLevel = 8;

std::string NameOf(int cardId) { return std::string(CardId::NameOf(cardId)); }

}  // namespace

bool Balance::Print(const std::vector<std::string>& tables) {
  static const std::vector<std::pair<std::string, void (Balance::*)()>> all = {
      {"lengths", &Balance::Lengths}, {"cards", &Balance::Cards},   {"trainers", &Balance::Trainers},
      {"moments", &Balance::Moments}, {"troops", &Balance::Troops}, {"runes", &Balance::Runes}};
  // Checks all names before the first table is printed, so one unknown name means no output at
  // all. The loop below follows the order of the list above, not of the request, and prints a
  // table named twice only once.
  for (const std::string& table : tables)
    if (std::none_of(all.begin(), all.end(), [&](const auto& known) { return known.first == table; })) return false;
  for (const auto& [name, print] : all)
    if (tables.empty() || std::find(tables.begin(), tables.end(), name) != tables.end()) {
      (this->*print)();
      std::fflush(stdout);
    }
  return true;
}

Fighter Balance::Starter(Strategy strategy, int level) const {
  Fighter fighter{MakeProfile(level), strategy};
  for (const int card : meta.StartingHand.TroopCards) fighter.profile.ActiveDeck.TroopCards.push_back({card, level});
  for (const int card : meta.StartingHand.SpellCards) fighter.profile.ActiveDeck.SpellCards.push_back({card, level});
  return fighter;
}

std::vector<int> Balance::Shares(const std::vector<Pair>& pairs, int each) {
  std::vector<Battle> fights;
  // Battles of one pair lie next to each other: with 4 each, row 2 has fights 8 to 11. The first
  // fighter of the pair has side 0 in even battles and side 1 in odd ones, which is why the sum
  // below asks for Won(i % 2). An even number of battles gives both sides equally often.
  for (const Pair& pair : pairs)
    for (int i = 0; i < each; ++i)  // the players swap sides after each battle
      fights.push_back({.seed = nextSeed++, .fighters = {pair[size_t(i % 2)], pair[size_t(1 - i % 2)]}});
  Fight(fights, rules, threads);
  std::vector<int> shares;
  for (size_t row = 0; row < pairs.size(); ++row) {
    double won = 0;
    for (int i = 0; i < each; ++i) won += fights[row * size_t(each) + size_t(i)].Won(i % 2);
    // Rounds to the nearest percent: 5 wins of 8 give 62.5, and so 63.
    shares.push_back(int(100 * won / each + 0.5));
  }
  return shares;
}

std::vector<Battle> Balance::BotBattles(int count, int lowest, int highest) {
  std::vector<Battle> fights = DrawBattles(rules, nextSeed, count, lowest, highest);
  // Moves past the seeds of this draw, so that the next one starts with a different seed.
  nextSeed += uint32_t(count);
  Fight(fights, rules, threads);
  return fights;
}

void Balance::Lengths() {
  std::printf(
      "\n| levels | castle falls | draws | a quarter ends by | half | three quarters |\n|---|---|---|---|---|---|\n");
  constexpr int Step = 5;
  for (int level = 0; level <= TopLevel; level += Step) {
    const int last = std::min(level + Step - 1, TopLevel);
    std::vector<Battle> fights = BotBattles(BattlesForLength * battles, level, last);
    const auto share = [&](const auto& is) {
      // Rounds down, unlike Shares: 2 of 3 give 66.
      return int(100 * std::count_if(fights.begin(), fights.end(), is) / int64_t(fights.size()));
    };
    const auto fallen = share([](const Battle& fight) { return fight.castleFell; });
    const auto draws = share([](const Battle& fight) { return fight.winner == WinningPlayer::Draw; });
    std::sort(fights.begin(), fights.end(), [](const Battle& a, const Battle& b) { return a.frames < b.frames; });
    std::printf("| %d to %d | %d%% | %d%% |", level + 1, last + 1, fallen, draws);
    for (const size_t quarter : {1, 2, 3}) {
      // With the fights sorted by length, 100 of them are read at places 25, 50 and 75. A length
      // of 125 seconds is printed as 2:05.
      const int64_t seconds = fights[fights.size() * quarter / 4].frames / GameConstants::GameFramesPerSecond;
      std::printf(" %d:%02d |", int(seconds / 60), int(seconds % 60));
    }
    std::printf("\n");
  }
}

void Balance::Cards() {
  // The order matters, as CurrentKingdom is the index into this list.
  static constexpr const char* Kingdoms[] = {"Ancient Ruins", "Desert", "Necropolis", "Woodlands", "Volcano"};
  struct Tally {
    double won = 0;
    int fought = 0;
    int Percent() const { return int(100 * won / std::max(fought, 1) + 0.5); }
  };
  std::map<std::string, Tally> cards, kingdoms;
  Tally red;
  for (const Battle& fight : BotBattles(BattlesForCards * battles, 0, TopLevel)) {
    red.won += fight.Won(0), ++red.fought;
    // Each battle counts once for either player with that player's own result, so a card in both
    // decks is counted twice.
    for (int player = 0; player < 2; ++player) {
      const auto count = [&](Tally& tally) { tally.won += fight.Won(player), ++tally.fought; };
      const PlayerProfile& profile = fight.fighters[size_t(player)].profile;
      for (const auto* side : {&profile.ActiveDeck.TroopCards, &profile.ActiveDeck.SpellCards})
        for (const PublicCard& card : *side) count(cards[NameOf(card.CardId)]);
      count(kingdoms[Kingdoms[profile.CurrentKingdom]]);
    }
  }
  // Highest percentage first. Cards with the same percentage share a row, in alphabetical order
  // because the tallies are sorted by name.
  std::map<int, std::string, std::greater<>> rows;
  for (const auto& [name, tally] : cards) {
    std::string& row = rows[tally.Percent()];
    row += (row.empty() ? "" : ", ") + name;
  }
  std::printf("\n| wins | cards |\n|---|---|\n");
  for (const auto& [percent, names] : rows) std::printf("| %d | %s |\n", percent, names.c_str());
  const char* before = "\nKingdoms: ";
  for (const auto& [name, tally] : kingdoms)
    std::printf("%s%s %d", std::exchange(before, ", "), name.c_str(), tally.Percent());
  std::printf(". Red wins %.1f%%.\n", 100 * red.won / red.fought);
}

void Balance::Moments() {
  std::vector<Pair> pairs;
  std::vector<int> cards;
  for (const CardRule& card : rules.Cards) {
    if (card.CardType != CardType::Spell) continue;
    cards.push_back(card.CardId);
    for (const Strategy strategy : {Strategy::Aims, Strategy::Wastes}) {
      Fighter player = Starter(strategy, MiddleLevel), tapper = Starter(Strategy::Taps, MiddleLevel);
      // Fills all spell places with the one card, so that its effect is not mixed with that of
      // others.
      for (PublicCard& held : player.profile.ActiveDeck.SpellCards) held.CardId = card.CardId;
      pairs.push_back({player, tapper});
    }
  }
  const std::vector<int> shares = Shares(pairs, battles);
  constexpr int Step = 10;
  std::map<int, std::array<std::string, 2>, std::greater<>> rows;  // names of cards played well, and played badly
  for (size_t i = 0; i < shares.size(); ++i) {
    // Each card has two shares in a row, first for Aims and then for Wastes: share 5 belongs to
    // card 2, thrown away. Shares are grouped in tens, so 57 goes to the row from 50. The limit of
    // 90 puts 100 into the last row instead of one of its own.
    std::string& names = rows[std::min(shares[i], 100 - Step) / Step * Step][i % 2];
    names += (names.empty() ? "" : ", ") + NameOf(cards[i / 2]);
  }
  std::printf("\n| wins | well played | thrown away |\n|---|---|---|\n");
  for (const auto& [least, names] : rows)
    std::printf("| from %d | %s | %s |\n", least, names[0].c_str(), names[1].c_str());
}

// Both players have the same random deck, and fight twice, from either side. As in real decks, the cards are some levels
// below the player, at whose level runes summon.
void Balance::Runes() {
  constexpr int Levels[] = {0, 4}, CardsBelow = 3;
  // Half as many decks as battles, since each deck is fought with twice.
  const int decks = BattlesForRunes * battles / 2;
  const uint32_t firstDeck = nextSeed;
  std::vector<Pair> pairs;
  for (const SeasonRuneInfo& rune : meta.SeasonRule.RuneInfo)
    for (const int level : Levels)
      for (int i = 0; i < decks; ++i) {
        // The seed depends only on i, so each rune and level is tried with the same series of
        // decks and kingdoms, and the rows can be compared.
        core::Random random(firstDeck + uint32_t(i));
        const int kingdom = random.Whole(0, int(KingdomId::MAX));
        Fighter other{DrawPlayer(rules, random, kingdom, MiddleLevel), Strategy::Aims};
        other.profile.Level += CardsBelow;
        // Copied after the level is raised, so the two players differ only in the rune set below.
        Fighter player = other;
        player.profile.ActiveDeck.RuneId = rune.RuneId, player.profile.ActiveDeck.RuneLevel = level;
        pairs.push_back({player, other});
      }
  const std::vector<int> shares = Shares(pairs, 2);
  auto next = shares.begin();
  std::printf("\n| rune | level 1 | level 5 |\n|---|---|---|\n");
  for (const SeasonRuneInfo& rune : meta.SeasonRule.RuneInfo) {
    std::printf("| %s |", std::string(RuneId::NameOf(rune.RuneId)).c_str());
    // Takes the shares in the order in which the pairs were listed, one block of decks for each
    // level. The average is printed as a distance from 50: 54 becomes +4.
    for (size_t i = 0; i < std::size(Levels); ++i, next += decks)
      std::printf(" %+.0f |", std::accumulate(next, next + decks, 0.0) / decks - 50);
    std::printf("\n");
  }
}

void Balance::Troops() {
  std::vector<int> cards;
  for (const CardRule& card : rules.Cards)
    if (card.CardType == CardType::Troop) cards.push_back(card.CardId);
  const auto only = [&](int card) {
    Fighter player = Starter(Strategy::Single, MiddleLevel);
    // Changes the first troop only; the other cards remain those of the starting deck.
    player.profile.ActiveDeck.TroopCards[0].CardId = card;
    return player;
  };
  std::vector<Pair> pairs;
  for (const int card : cards)
    for (const int other : cards)
      if (card < other) pairs.push_back({only(card), only(other)});
  // At least two battles, so that each troop fights from either side.
  const std::vector<int> shares = Shares(pairs, std::max(2, battles / TroopsPerBattle));
  std::map<int, std::map<int, int>> won;
  size_t next = 0;
  // Has to repeat the loops that listed the pairs, as next only counts along. Each pair fought
  // once as a pair, and the other direction is its complement: 70 for one troop is 30 for the
  // other.
  for (const int card : cards)
    for (const int other : cards)
      if (card < other) won[card][other] = shares[next++], won[other][card] = 100 - won[card][other];
  constexpr size_t MostNames = 7;
  const auto names = [&](int card, const auto& counts) {
    std::vector<std::pair<int, int>> found;
    for (const auto& [other, share] : won[card])
      if (counts(share)) found.push_back({share, other});
    // The furthest from an even 50 come first, so 95 is listed before 80; equal ones stay in order
    // of their card ids.
    std::stable_sort(found.begin(), found.end(),
                     [](auto& a, auto& b) { return std::abs(a.first - 50) > std::abs(b.first - 50); });
    if (found.size() > MostNames) found.resize(MostNames);  // keeps the clearest ones
    std::string text;
    for (const auto& [share, other] : found) text += (text.empty() ? "" : ", ") + NameOf(other);
    return text;
  };
  std::printf("\n| troops | beat | fall to |\n|---|---|---|\n");
  // A troop beats another from 75 percent on and falls to it up to 25. Pairs in between are in
  // neither column.
  constexpr int Clear = 25;
  for (const int card : cards)
    std::printf("| %s | %s | %s |\n", NameOf(card).c_str(),
                names(card, [](int share) { return share >= 50 + Clear; }).c_str(),
                names(card, [](int share) { return share <= 50 - Clear; }).c_str());
}

// Players meet each trainer as soon as they have enough points.
void Balance::Trainers() {
  constexpr Strategy Strategies[] = {Strategy::Single, Strategy::Taps,    Strategy::Wastes,
                                     Strategy::Aims,   Strategy::Answers, Strategy::Bot};
  constexpr int PointsForVictory = 30;
  std::vector<Pair> pairs;
  for (const PlayerProfile& trainer : meta.TrainerProfiles)
    for (const Strategy strategy : Strategies) {
      Fighter player = Starter(strategy, trainer.Level);
      player.profile.Tier = trainer.Tier;
      // Estimates the wins behind the trainer's points: 100 points make 3 wins.
      player.profile.Wins = trainer.VictoryPoints / PointsForVictory;
      Fighter other{trainer, Strategy::Bot};
      other.profile.Wins = MakeProfile(0).Wins;  // a bot in the player's place plays at full strength from the start
      pairs.push_back({player, other});
    }
  const std::vector<int> shares = Shares(pairs, battles);
  std::printf("\n| trainer |");
  for (const Strategy strategy : Strategies) std::printf(" %s |", ::NameOf(strategy));
  std::printf("\n|---|---|---|---|---|---|---|\n");
  size_t next = 0;
  for (const PlayerProfile& trainer : meta.TrainerProfiles) {
    std::printf("| %s |", trainer.DisplayName.c_str());
    // The pairs were listed trainer by trainer, with the strategies in the order of the columns.
    for (size_t i = 0; i < std::size(Strategies); ++i) std::printf(" %d |", shares[next++]);
    std::printf("\n");
  }
}
