// Measures the game balance: prints the tables of docs/rules.md.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "tournament.h"

struct MetaRuleset;

class Balance {
 public:
  // `battles` is how many are fought for each number of a table, or some hundred times as many for all together.
  Balance(const BattleRuleset& rules, const MetaRuleset& meta, uint32_t seed, int battles, int threads)
      : rules(rules), meta(meta), nextSeed(seed), battles(battles), threads(threads) {}

  bool Print(const std::vector<std::string>& tables);  // all, if none is named; false if one is unknown

 private:
  void Lengths();   // at low and high levels
  void Cards();     // in the decks of bots
  void Moments();   // cards of the hand, well and badly played, instead of troops
  void Troops();    // one kind against another
  void Trainers();  // against each way to play

  using Pair = std::array<Fighter, 2>;
  std::vector<int> Shares(const std::vector<Pair>& pairs, int each);   // won by the first of a pair, in a hundred
  std::vector<Battle> BotBattles(int count, int lowest, int highest);  // decks by chance, levels between these
  Fighter Starter(Way way, int level) const;                           // with the deck that everybody begins with

  const BattleRuleset& rules;
  const MetaRuleset& meta;
  uint32_t nextSeed;
  int battles;
  int threads;
};
