// Measures the game balance, and prints the tables of docs/rules.md.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "tournament.h"

struct MetaRuleset;

class Balance {
 public:
  // `battles` is the number of battles per value in a table; all tables together take several hundred times as many.
  Balance(const BattleRuleset& rules, const MetaRuleset& meta, uint32_t seed, int battles, int threads)
      : rules(rules), meta(meta), nextSeed(seed), battles(battles), threads(threads) {}

  bool Print(const std::vector<std::string>& tables);  // all tables if none is named; returns false if one is unknown

 private:
  void Lengths();   // at low and high levels
  void Cards();     // in bots' decks
  void Moments();   // cards from the hand instead of troops, played well and badly
  void Runes();     // played well, at the lowest and the highest level
  void Troops();    // one kind of troop against another
  void Trainers();  // against each strategy

  using Pair = std::array<Fighter, 2>;
  // Percentage of battles won by the first of each pair.
  std::vector<int> Shares(const std::vector<Pair>& pairs, int each);
  std::vector<Battle> BotBattles(int count, int lowest, int highest);  // random decks, with levels in this range
  Fighter Starter(Strategy strategy, int level) const;                 // with a new player's deck

  const BattleRuleset& rules;
  const MetaRuleset& meta;
  uint32_t nextSeed;
  int battles;
  int threads;
};
