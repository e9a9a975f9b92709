// Converts real numbers to integers. Values outside the range of an int become the nearest int, so a price divided by a
// zero in the rules becomes one that nobody can pay.
#pragma once

#include <cmath>
#include <cstdint>

inline int ToWhole(double value) {
  if (std::isnan(value)) return 0;
  if (value >= INT32_MAX) return INT32_MAX;
  if (value <= INT32_MIN) return INT32_MIN;
  return int(value);
}
