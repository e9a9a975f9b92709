/*
 * Draws battles from seeds and plays them on several threads. DrawBattles fills in profiles and
 * levels, callers may then set strategies, and Fight writes the results into the same elements. As
 * a battle's players and random numbers derive from its seed, it does not depend on its place in
 * the list or on the thread.
 */
#include "tournament.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <future>
#include <thread>

#include "battle/session/drawn_players.h"
#include "battle/session/game_replayer.h"
#include "catalogue/catalogue.h"
#include "shared_data/rules/battle_ruleset.h"

namespace {

void Fight(Battle& battle, BattleRuleset& rules) {
  battle::BattleLog log;
  log.gameSeed = battle.seed;
  GameReplayer replayer;
  for (size_t i = 0; i < battle.fighters.size(); ++i) {
    log.header.players[i] = battle.fighters[i].profile;
    // The strategy is captured by value, as each fighter needs its own.
    replayer.makeBots[i] = [strategy = battle.fighters[i].strategy](auto& context, auto& forwarder,
                                                                    core::Random random) {
      return MakeBot(strategy, context, forwarder, random);
    };
  }
  replayer.PlayBotVsBotGame(log, rules, Random(battle.seed).Bits(), [&](std::string_view problem) {
    std::fprintf(stderr, "seed %u: %.*s\n", battle.seed, int(problem.size()), problem.data());
  });
  const battle::CompletionInfo& end = replayer.completionInfo;
  constexpr int Towers = 2;
  battle.winner = end.winner;
  // A castle is taken to have fallen once either side has more points than there are towers: 2 is
  // not enough, 3 is.
  battle.castleFell = std::any_of(end.playerDestructionPoints.begin(), end.playerDestructionPoints.end(),
                                  [](int points) { return points > Towers; });
  battle.frames = replayer.lastSimulationFrame;
  battle.lastHash = replayer.frameHashes.empty() ? 0 : replayer.frameHashes.back();
}

}  // namespace

// WinningPlayer counts from 1, fighters from 0: winner 2 gives Won(1) = 1 and Won(0) = 0.
double Battle::Won(int fighter) const { return winner == WinningPlayer::Draw ? 0.5 : int(winner) == fighter + 1; }

std::vector<Battle> DrawBattles(const BattleRuleset& rules, uint32_t firstSeed, int count, int lowestLevel,
                                int highestLevel) {
  std::vector<Battle> battles(static_cast<size_t>(count));
  for (Battle& battle : battles) {
    battle.seed = firstSeed++;
    // A generator per battle makes seed 7 yield the same players whether the run starts at 1 or at
    // 7.
    core::Random random(battle.seed);
    const int level = random.Whole(lowestLevel, highestLevel + 1);
    for (Fighter& fighter : battle.fighters)
      fighter.profile = DrawPlayer(rules, random, random.Whole(0, int(KingdomId::MAX)), level);
  }
  return battles;
}

void Fight(std::vector<Battle>& battles, const BattleRuleset& rules, int threads) {
  std::atomic<size_t> next = 0;
  std::vector<std::future<void>> workers;
  const int wanted = threads > 0 ? threads : int(std::thread::hardware_concurrency());
  // hardware_concurrency may return 0 if the number is unknown; the clamp still leaves one worker.
  for (int i = 0; i < std::clamp(wanted, 1, 256); ++i)
    workers.push_back(std::async(std::launch::async, [&] {
      // Each worker has its own copy, since a battle takes the rules as modifiable.
      BattleRuleset ownRules = rules;
      // The atomic counter hands out each index once, so workers write to separate battles and
      // need no lock.
      for (size_t index = next++; index < battles.size(); index = next++) Fight(battles[index], ownRules);
    }));
  for (std::future<void>& worker : workers) worker.get();  // raises what has ended it
}
