// Runs many battles in parallel between automatic players with given decks and strategies.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "players.h"
#include "shared_data/player/profile.h"
#include "shared_data/rules/enums.h"

struct BattleRuleset;

struct Fighter {
  PlayerProfile profile;
  Strategy strategy = Strategy::Bot;
};

struct Battle {
  uint32_t seed = 0;
  std::array<Fighter, 2> fighters;

  // The result.
  WinningPlayer winner = {};
  bool castleFell = false;
  int64_t frames = 0;
  uint64_t lastHash = 0;

  double Won(int fighter) const;  // a draw counts as half
};

// Battles between bots of equal level, with random decks and kingdoms.
std::vector<Battle> DrawBattles(const BattleRuleset& rules, uint32_t firstSeed, int count, int lowestLevel,
                                int highestLevel);

void Fight(std::vector<Battle>& battles, const BattleRuleset& rules, int threads);  // threads: 0 uses all cores
