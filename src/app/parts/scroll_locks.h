// Reasons why the menu's pages cannot be swiped just now, as a set of numbers. While it is empty, they can.
#pragma once

#include <set>

#include "engine/object/engine.h"

// Popups and celebrations get the next number from 0 on. Other reasons have a number here.
enum class ScrollLock : int {
  NetworkIssue = -20,
  NetworkWaiting = -30,
  VictoryReward = -40,
  FriendlyBattle = -50,
  ChestReveal = -70,
  BattleTransition = -80,
  RewardOnItsWay = -100,  // the replay browser uses it, too
  OneTimeReward = -110,
  ChallengeProgress = -130
};

// engine.Use<ScrollLocks>()
class ScrollLocks final : public Room {
 public:
  explicit ScrollLocks(Engine&) {}
  static int NewHolder() { return count++; }
  void Set(bool locked, int holder) { locked ? void(holders.insert(holder)) : void(holders.erase(holder)); }
  void Set(bool locked, ScrollLock holder) { Set(locked, int(holder)); }
  bool Any() const { return !holders.empty(); }
  bool Has(ScrollLock holder) const { return holders.contains(int(holder)); }
  void Clear() { holders.clear(); }

 private:
  std::set<int> holders;
  static inline int count = 0;
};
