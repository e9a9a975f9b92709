/*
 * Keeps the active multipliers and divisors in lists and recomputes the result from the neutral
 * 1000 after each change, so a removed value leaves no rounding error behind. Stacked flags only
 * count how many effects invert them.
 */
#include "battle/simulation/stats/stat_modifiers.h"

#include <algorithm>
#include <stdexcept>

namespace battle {
namespace {

// Removes one entry, so two effects with equal values each take back their own; a value not in the
// list is ignored.
void RemoveFirst(std::vector<int64_t>& values, int64_t value) {
  const auto found = std::ranges::find(values, value);
  if (found != values.end()) values.erase(found);
}

}  // namespace

void LongMultiplicativeModifier::AddMultiplier(int64_t multiplier) {
  if (multiplier < 0)
    throw std::out_of_range("A multiplier must not be negative, but is " + std::to_string(multiplier));
  multipliers.push_back(multiplier);
  CalculateCurrentMultiplier();
}

void LongMultiplicativeModifier::SubtractMultiplier(int64_t multiplier) {
  RemoveFirst(multipliers, multiplier);
  CalculateCurrentMultiplier();
}

void LongMultiplicativeModifier::AddDivisor(int64_t divisor) {
  // Above 1000 the factor 1000 - divisor would turn negative.
  if (divisor < 0 || divisor > 1000)
    throw std::out_of_range("A divisor must be between 0 and 1000, but is " + std::to_string(divisor));
  divisors.push_back(divisor);
  CalculateCurrentMultiplier();
}

void LongMultiplicativeModifier::SubtractDivisor(int64_t divisor) {
  RemoveFirst(divisors, divisor);
  CalculateCurrentMultiplier();
}

void LongMultiplicativeModifier::CalculateCurrentMultiplier() {
  currentMultiplier = 1000;
  // Each step truncates. A multiplier of 500 and a divisor of 500 give 1000, 1500, then 750.
  for (const int64_t multiplier : multipliers) currentMultiplier = currentMultiplier * (multiplier + 1000) / 1000;
  for (const int64_t divisor : divisors) currentMultiplier = (1000 - divisor) * currentMultiplier / 1000;
  currentStat = Max(0, baseStat * currentMultiplier / 1000);
}

void StackableBoolModifier::SetValue(bool value) {
  if (value == boolStat) throw std::logic_error("A stacked flag was set to its original value");
  ++stackCount;
}

void StackableBoolModifier::UnsetValue() {
  if (--stackCount < 0) throw std::logic_error("A stacked flag was unset more often than set");
}

}  // namespace battle
