// Runs many battles at once between automatic players: who fights, with which deck, and in which way.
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
  Way way = Way::Bot;
};

struct Battle {
  uint32_t seed = 0;
  std::array<Fighter, 2> fighters;

  // How it ended.
  WinningPlayer winner = {};
  bool castleFell = false;
  int64_t frames = 0;
  uint64_t lastHash = 0;

  double Won(int fighter) const;  // a draw is half
};

// Between bots of equal levels, with any decks and kingdoms.
std::vector<Battle> DrawBattles(const BattleRuleset& rules, uint32_t firstSeed, int count, int lowestLevel,
                                int highestLevel);

void Fight(std::vector<Battle>& battles, const BattleRuleset& rules, int threads);  // 0: one for each core
