// Converts real numbers to integers. Values outside the range of int are clamped, so if a price is divided by a zero in
// the rules, it becomes unaffordable.
#pragma once

#include <cmath>
#include <cstdint>

inline int ToWhole(double value) {
  if (std::isnan(value)) return 0;
  if (value >= INT32_MAX) return INT32_MAX;
  if (value <= INT32_MIN) return INT32_MIN;
  return int(value);
}
