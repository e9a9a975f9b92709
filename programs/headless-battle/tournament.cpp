#include "tournament.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <map>
#include <thread>

#include "battle/session/game_replayer.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/constants.h"
#include "shared_data/rules/names.h"

namespace {

std::vector<PublicCard> DrawCards(const BattleRuleset& rules, CardType type, int count, int level, Random& random) {
  std::vector<int> cards;
  for (const CardRule& card : rules.Cards)
    if (card.CardType == type) cards.push_back(card.CardId);
  std::vector<PublicCard> drawn;
  while (int(drawn.size()) < count && !cards.empty()) {
    const auto next = cards.begin() + random.Whole(0, int(cards.size()));
    drawn.push_back({*next, level});
    cards.erase(next);
  }
  return drawn;
}

PlayerProfile DrawPlayer(const BattleRuleset& rules, int level, Random& random) {
  PlayerProfile player;
  player.DisplayName = "Bot";
  player.Level = level;
  player.Tier = SharedConstants::MaxGameTier - 1;  // so that it aims well
  player.Wins = 1000;                              // so that the other one takes it seriously
  player.CurrentKingdom = random.Whole(0, int(KingdomId::MAX));
  PublicDeck deck;
  deck.TroopCards = DrawCards(rules, CardType::Troop, SharedConstants::TroopHandSize, level, random);
  deck.SpellCards = DrawCards(rules, CardType::Spell, SharedConstants::SpellDeckSize, level, random);
  player.ActiveDeck = deck;
  return player;
}

}  // namespace

void Tournament::Run(const BattleRuleset& rules) {
  outcomes.resize(size_t(std::max(0, battles)));
  const auto fight = [&](size_t index, BattleRuleset& ownRules) {
    Outcome& outcome = outcomes[index];
    outcome.log.gameSeed = firstSeed + uint32_t(index);
    Random random(outcome.log.gameSeed);
    const int level = random.Whole(0, SharedConstants::MaxCardLevel);
    for (PlayerProfile& player : outcome.log.header.players) player = DrawPlayer(rules, level, random);
    GameReplayer replayer;
    replayer.PlayBotVsBotGame(outcome.log, ownRules, random.Bits(), [&](std::string_view problem) {
      std::fprintf(stderr, "seed %u: %.*s\n", outcome.log.gameSeed, int(problem.size()), problem.data());
    });
    outcome.log.Complete(replayer.lastSimulationFrame, replayer.completionInfo);
    outcome.lastHash = replayer.frameHashes.empty() ? 0 : replayer.frameHashes.back();
  };

  const auto start = std::chrono::steady_clock::now();
  std::atomic<size_t> next = 0;
  std::vector<std::jthread> workers;
  const int wanted = threads > 0 ? threads : int(std::thread::hardware_concurrency());
  for (int i = 0; i < std::clamp(wanted, 1, 256); ++i)
    workers.emplace_back([&] {
      BattleRuleset ownRules = rules;
      for (size_t index = next++; index < outcomes.size(); index = next++) fight(index, ownRules);
    });
  workers.clear();  // waits for them
  const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();

  for (const Outcome& outcome : outcomes)
    std::printf("seed %u winner %d frames %lld hash %llu\n", outcome.log.gameSeed,
                int(outcome.log.header.winningPlayer), static_cast<long long>(outcome.log.lastSimulationFrame),
                static_cast<unsigned long long>(outcome.lastHash));
  std::printf("%.1f battles a second\n", double(outcomes.size()) / seconds);
}

void Tournament::PrintBalance(const BattleRuleset& rules) const {
  static constexpr const char* Kingdoms[] = {"Ancient Ruins", "Desert", "Necropolis", "Woodlands", "Volcano"};
  struct Tally {
    double won = 0;  // a draw is half
    int fought = 0;
  };
  std::map<std::string, Tally> tallies;
  std::vector<int64_t> lengths;
  int sides[3] = {};
  for (const Outcome& outcome : outcomes) {
    const BattleHeader& header = outcome.log.header;
    ++sides[int(header.winningPlayer)];
    lengths.push_back(outcome.log.lastSimulationFrame);
    for (int player = 0; player < 2; ++player) {
      const double won = header.winningPlayer == WinningPlayer::Draw ? 0.5 : int(header.winningPlayer) == player + 1;
      const auto count = [&](std::string name) {
        Tally& tally = tallies[std::move(name)];
        tally.won += won;
        ++tally.fought;
      };
      const PlayerProfile& profile = header.players[size_t(player)];
      for (const PublicCard& card : profile.ActiveDeck.TroopCards) count(std::string(Names::CardNames[card.CardId]));
      for (const PublicCard& card : profile.ActiveDeck.SpellCards) count(std::string(Names::CardNames[card.CardId]));
      count(std::string("kingdom ") + Kingdoms[profile.CurrentKingdom]);
    }
  }
  if (lengths.empty()) return;
  std::sort(lengths.begin(), lengths.end());
  std::vector<std::pair<double, std::string>> rows;
  for (const auto& [name, tally] : tallies) rows.push_back({100 * tally.won / tally.fought, name});
  std::sort(rows.rbegin(), rows.rend());
  for (const auto& [percent, name] : rows) std::printf("%5.1f%%  %s\n", percent, name.c_str());
  const auto seconds = [&](size_t part) {
    return int(lengths[lengths.size() * part / 4] / GameConstants::GameFramesPerSecond);
  };
  const int64_t limit = rules.MatchRuleset.TimeLimit / GameConstants::GameFrameTurnLength;
  const auto early = std::lower_bound(lengths.begin(), lengths.end(), limit) - lengths.begin();
  std::printf(
      "red %d, blue %d, draws %d; %.0f%% end before the time limit; quarters last up to %d, %d and %d seconds\n",
      sides[1], sides[2], sides[0], 100 * double(early) / double(lengths.size()), seconds(1), seconds(2), seconds(3));
}
