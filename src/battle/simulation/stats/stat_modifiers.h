// Numbers and flags of a unit that effects can change temporarily. Each modifier keeps the original value as well as
// the current one, and each effect reverts exactly its own change. Multipliers are in thousandths, so 1000 is neutral.
#pragma once

#include <cstdint>
#include <vector>

#include "lockstep/math/vectors.h"

namespace battle {

using namespace lockstep;

class IntModifier {
 public:
  explicit IntModifier(int baseStat) : baseStat(baseStat), currentStat(baseStat) {}
  operator int() const { return currentStat; }
  void AddMultiplier(int64_t multiplier) { SetMultiplier(currentMultiplier + multiplier); }
  void SubtractMultiplier(int64_t multiplier) { SetMultiplier(currentMultiplier - multiplier); }
  void SetNewBaseStat(int stat) {
    baseStat = stat;
    SetMultiplier(currentMultiplier);
  }
  int GetBaseStat() const { return baseStat; }
  int64_t GetCurrentMultiplier() const { return currentMultiplier; }

 private:
  void SetMultiplier(int64_t multiplier) {
    currentMultiplier = multiplier;
    currentStat = static_cast<int>(baseStat * currentMultiplier / 1000);
  }

  int baseStat;
  int currentStat;
  int64_t currentMultiplier = 1000;
};

// Never below 0.
class LongModifier {
 public:
  explicit LongModifier(int64_t baseStat) : baseStat(baseStat) {}
  operator int64_t() const { return Max(0, baseStat * currentMultiplier / 1000); }
  void AddMultiplier(int64_t multiplier) { currentMultiplier += multiplier; }
  void SubtractMultiplier(int64_t multiplier) { currentMultiplier -= multiplier; }
  int64_t BaseStat() const { return baseStat; }

 private:
  int64_t baseStat;
  int64_t currentMultiplier = 1000;
};

// Multipliers and divisors that compound in the order in which they were added. Never below 0.
class LongMultiplicativeModifier {
 public:
  explicit LongMultiplicativeModifier(int64_t baseStat) : baseStat(baseStat) { CalculateCurrentMultiplier(); }
  operator int64_t() const { return currentStat; }
  void AddMultiplier(int64_t multiplier);  // 0 or more: 500 adds half
  void SubtractMultiplier(int64_t multiplier);
  void AddDivisor(int64_t divisor);  // 0 to 1000: 500 halves
  void SubtractDivisor(int64_t divisor);

 private:
  void CalculateCurrentMultiplier();

  int64_t baseStat;
  int64_t currentMultiplier = 1000;
  int64_t currentStat = 0;
  std::vector<int64_t> multipliers;
  std::vector<int64_t> divisors;
};

// A duration that shrinks as speed grows: a speed change of +500 turns 1000 ms into 666, one of -500 into 1500.
class DurationModifier {
 public:
  explicit DurationModifier(int baseStat) : baseStat(baseStat), currentStat(baseStat) {}
  operator int() const { return currentStat; }
  void DecreaseDurationWithMultiplier(int64_t multiplier) {
    currentMultiplier += multiplier;
    currentStat = currentMultiplier < 0 ? static_cast<int>((1000 - currentMultiplier) * baseStat / 1000)
                                        : static_cast<int>(Div(int64_t{baseStat} * 1000, 1000 + currentMultiplier));
  }

 private:
  int baseStat;
  int currentStat;
  int64_t currentMultiplier = 0;
};

// A flag that several effects can invert at once. Each SetValue needs one UnsetValue.
class StackableBoolModifier {
 public:
  explicit StackableBoolModifier(bool boolStat) : boolStat(boolStat) {}
  operator bool() const { return stackCount > 0 ? !boolStat : boolStat; }
  void SetValue(bool value);
  void UnsetValue();

 private:
  bool boolStat;
  int stackCount = 0;
};

}  // namespace battle
