// The arithmetic of a battle: 64-bit integers that wrap on overflow (this room and all its users are compiled that
// way), division toward zero, and no operation with undefined results.
//
// Fixed-point values are real values times 1000. Multiply first, then divide the product by 1000.
#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>

namespace lockstep {

constexpr int64_t Negate(int64_t value) { return static_cast<int64_t>(0 - static_cast<uint64_t>(value)); }

// Division as a battle defines it: toward zero, and 0 if the divisor is 0.
constexpr int64_t Div(int64_t dividend, int64_t divisor) {
  if (divisor == 0) return 0;
  if (divisor == -1) return Negate(dividend);  // the lowest value has no positive counterpart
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

// The largest root with root * root <= number, for number >= 0. The floating-point root is only a first guess, which is
// corrected with integers, so the result is the same on every device.
inline int64_t FloorRoot(int64_t number) {
  const auto square = [](int64_t root) { return static_cast<uint64_t>(root) * static_cast<uint64_t>(root); };
  auto root = static_cast<int64_t>(std::sqrt(static_cast<double>(number)));
  while (square(root) > static_cast<uint64_t>(number)) --root;
  while (square(root + 1) <= static_cast<uint64_t>(number)) ++root;
  return root;
}

// The iterations that define both roots. ISqrt and ISqrtFixed skip them wherever they would end at the true root.
int64_t IterateRoot(int64_t number);
int64_t IterateFixedRoot(int64_t number);

// The square root of a plain integer.
inline int64_t ISqrt(int64_t number) { return number >= 0 ? FloorRoot(number) : IterateRoot(number); }
// The square root of a fixed-point number, in fixed-point: 4000 -> 2000.
inline int64_t ISqrtFixed(int64_t number) {
  // Beyond this, the products within the iteration overflow, and its result is no longer the root.
  constexpr int64_t largestRegular = std::numeric_limits<int64_t>::max() / 1000;
  return 0 <= number && number <= largestRegular ? FloorRoot(number * 1000) : IterateFixedRoot(number);
}

// Converts a float from outside a battle (a touch position, a price) to an integer: rounded toward zero and clamped to
// the range of the type. NaN becomes 0.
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
