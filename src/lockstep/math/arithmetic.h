// The arithmetic of a battle: 64-bit integers that wrap on overflow (this room and all that use it are compiled that
// way), division toward zero, and no value for which an operation is undefined.
//
// Fixed-point values are real values times 1000. A product is formed first and divided by 1000 afterwards.
#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>

namespace lockstep {

constexpr int64_t Negate(int64_t value) { return static_cast<int64_t>(0 - static_cast<uint64_t>(value)); }

// Division as a battle defines it: toward zero, and a zero divisor yields 0.
constexpr int64_t Div(int64_t dividend, int64_t divisor) {
  if (divisor == 0) return 0;
  if (divisor == -1) return Negate(dividend);  // the lowest value has no positive twin
  return dividend / divisor;
}

constexpr int64_t Remainder(int64_t dividend, int64_t divisor) {
  if (divisor == 0) return dividend;
  if (divisor == -1) return 0;
  return dividend % divisor;
}

constexpr int64_t Abs(int64_t value) { return value < 0 ? Negate(value) : value; }
constexpr int64_t Min(int64_t a, int64_t b) { return a < b ? a : b; }
constexpr int64_t Max(int64_t a, int64_t b) { return a > b ? a : b; }
constexpr int64_t Clamp(int64_t value, int64_t min, int64_t max) {
  if (value < min) return min;
  return value > max ? max : value;
}

constexpr int64_t MoveTowardsZero(int64_t value, int64_t magnitude) {
  const int64_t step = Abs(magnitude);
  if (value < 0) return Min(value + step, 0);
  return value > 0 ? Max(value - step, 0) : 0;
}

constexpr int64_t DivRoundUp(int64_t value, int64_t divisor) {
  return Div(value, divisor) + (Remainder(value, divisor) != 0 ? 1 : 0);
}

// The largest root with root * root <= number, for numbers from 0 on. The processor's root is only a first guess: whole
// numbers decide, so the result is the same on every device.
inline int64_t FloorRoot(int64_t number) {
  const auto square = [](int64_t root) { return static_cast<uint64_t>(root) * static_cast<uint64_t>(root); };
  auto root = static_cast<int64_t>(std::sqrt(static_cast<double>(number)));
  while (square(root) > static_cast<uint64_t>(number)) --root;
  while (square(root + 1) <= static_cast<uint64_t>(number)) ++root;
  return root;
}

// Both roots are defined by an iteration. Where it ends at the true root, the root is taken at once.
int64_t IterateRoot(int64_t number);
int64_t IterateFixedRoot(int64_t number);

// Of a plain number.
inline int64_t ISqrt(int64_t number) { return number >= 0 ? FloorRoot(number) : IterateRoot(number); }
// Of a fixed-point number, in fixed-point: 4000 -> 2000.
inline int64_t ISqrtFixed(int64_t number) {
  // Beyond this, the products of the iteration overflow, and its result is no root any more.
  constexpr int64_t largestRegular = std::numeric_limits<int64_t>::max() / 1000;
  return 0 <= number && number <= largestRegular ? FloorRoot(number * 1000) : IterateFixedRoot(number);
}

// A float from outside a battle (a touch, a price) as a whole number: toward zero, kept within the type, 0 for no
// number.
template <std::signed_integral Whole>
constexpr Whole Truncated(double value) {
  constexpr double below = static_cast<double>(std::numeric_limits<Whole>::min());
  constexpr double above = -2.0 * static_cast<double>(std::numeric_limits<Whole>::min() / 2);
  if (value != value) return 0;
  if (value <= below) return std::numeric_limits<Whole>::min();
  if (value >= above) return std::numeric_limits<Whole>::max();
  return static_cast<Whole>(value);
}

}  // namespace lockstep
