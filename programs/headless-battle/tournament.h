// Many battles between two bots with random decks, at equal levels.
#pragma once

#include <cstdint>
#include <vector>

#include "battle/session/battle_log.h"

struct BattleRuleset;

class Tournament {
 public:
  uint32_t firstSeed = 1;
  int battles = 1;
  int threads = 0;  // 0: as many as the machine has cores

  void Run(const BattleRuleset& rules);  // prints a line for each battle, in the order of their seeds
  void PrintBalance(
      const BattleRuleset& rules) const;  // how often each card, kingdom and side won, and how long it took

 private:
  struct Outcome {
    battle::BattleLog log;
    uint64_t lastHash = 0;
  };
  std::vector<Outcome> outcomes;
};
