// A number, flag or vector of a unit that effects may change for a while: what the rules say, beside what holds now.
// An effect undoes exactly what it did. Multipliers are in thousandths, 1000 being neutral.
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
  void AddMutiplier(int64_t multiplier) { SetMultiplier(currentMultiplier + multiplier); }
  void SubtractMultiplier(int64_t multiplier) { SetMultiplier(currentMultiplier - multiplier); }
  void SetNewBaseStat(int stat) {
    baseStat = stat;
    SetMultiplier(currentMultiplier);
  }
  void ResetToBaseStat() { SetMultiplier(1000); }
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
  void AddMutiplier(int64_t multiplier) { currentMultiplier += multiplier; }
  void SubtractMultiplier(int64_t multiplier) { currentMultiplier -= multiplier; }
  void ResetToBaseStat() { currentMultiplier = 1000; }
  int64_t BaseStat() const { return baseStat; }

 private:
  int64_t baseStat;
  int64_t currentMultiplier = 1000;
};

// Multipliers and divisors that compound, in the order in which they came. Never below 0.
class LongMultiplicativeModifier {
 public:
  explicit LongMultiplicativeModifier(int64_t baseStat) : baseStat(baseStat) { CalculateCurrentMultiplier(); }
  operator int64_t() const { return currentStat; }
  void AddMultiplier(int64_t multiplier);  // 0 or more: 500 is half as much again
  void SubtractMultiplier(int64_t multiplier);
  void AddDivisor(int64_t divisor);  // 0 to 1000: 500 is half as much
  void SubtractDivisor(int64_t divisor);
  void CalculateCurrentMultiplier();
  void ResetToBaseStat();
  int64_t BaseStat() const { return baseStat; }

 private:
  int64_t baseStat;
  int64_t currentMultiplier = 1000;
  int64_t currentStat = 0;
  std::vector<int64_t> multipliers;
  std::vector<int64_t> divisors;
};

// A time that shrinks with speed: 500 faster turns 1000 ms into 666, 500 slower into 1500.
class DurationModifier {
 public:
  explicit DurationModifier(int baseStat) : baseStat(baseStat), currentStat(baseStat) {}
  operator int() const { return currentStat; }
  void IncreaseDurationWithMutiplier(int64_t multiplier) { SetMultiplier(currentMultiplier - multiplier); }
  void DecreaseDurationWithMultiplier(int64_t multiplier) { SetMultiplier(currentMultiplier + multiplier); }
  int CalculateCurrentStat() const {
    if (currentMultiplier < 0) return static_cast<int>((1000 - currentMultiplier) * baseStat / 1000);
    return static_cast<int>(Div(int64_t{baseStat} * 1000, 1000 + currentMultiplier));
  }
  void SetNewBaseStat(int stat) {
    baseStat = stat;
    SetMultiplier(currentMultiplier);
  }
  void ResetToBaseStat() { SetMultiplier(0); }
  int GetBaseStat() const { return baseStat; }

 private:
  void SetMultiplier(int64_t multiplier) {
    currentMultiplier = multiplier;
    currentStat = CalculateCurrentStat();
  }

  int baseStat;
  int currentStat;
  int64_t currentMultiplier = 0;
};

class BoolModifier {
 public:
  explicit BoolModifier(bool boolStat) : boolStat(boolStat), currentValue(boolStat) {}
  operator bool() const { return currentValue; }
  void SetValue(bool value) { currentValue = value; }
  void ResetToBaseStat() { currentValue = boolStat; }

 protected:
  bool boolStat;
  bool currentValue;
};

// Several effects may hold the flag away from its base; each of them unsets it once.
class StackableBoolModifier : private BoolModifier {
 public:
  using BoolModifier::BoolModifier;
  using BoolModifier::operator bool;
  void SetValue(bool value);
  void UnsetValue();

 private:
  int stackCount = 0;
};

class ObjectFlagModifier {
 public:
  explicit ObjectFlagModifier(int flagStat) : flagStat(flagStat), currentFlags(flagStat) {}
  operator int() const { return currentFlags; }
  void SetFlags(int flags) { currentFlags |= flags; }
  void ClearFlags(int flags) { currentFlags &= ~flags; }
  void ResetFlagsToBase(int mask) { currentFlags = (currentFlags & ~mask) | (flagStat & mask); }
  void ResetToBaseStat() { currentFlags = flagStat; }

 private:
  int flagStat;
  int currentFlags;
};

class Vector2FixedModifier {
 public:
  explicit Vector2FixedModifier(Vector2Fixed stat) : vector2FixedStat(stat), currentValue(stat) {}
  operator Vector2Fixed() const { return currentValue; }
  void SetValue(Vector2Fixed value) { currentValue = value; }
  void ResetToBaseStat() { currentValue = vector2FixedStat; }

 private:
  Vector2Fixed vector2FixedStat;
  Vector2Fixed currentValue;
};

}  // namespace battle
