#include "lockstep/math/arithmetic.h"

#include <cmath>

namespace lockstep {
namespace {

// The largest root with root * root <= number. The processor's root is only a first guess: whole numbers decide, so the
// result is the same on every device.
int64_t FloorRoot(int64_t number) {
  const auto square = [](int64_t root) { return static_cast<uint64_t>(root) * static_cast<uint64_t>(root); };
  auto root = static_cast<int64_t>(std::sqrt(static_cast<double>(number)));
  while (square(root) > static_cast<uint64_t>(number)) --root;
  while (square(root + 1) <= static_cast<uint64_t>(number)) ++root;
  return root;
}

// Beyond this, the products of the iteration below overflow, and its result is no root any more.
constexpr int64_t LargestRegularFixed = std::numeric_limits<int64_t>::max() / 1000;

}  // namespace

// Both roots are defined by an iteration. Where it ends at the true root, the root is taken at once.
int64_t ISqrt(int64_t number) {
  if (number >= 0) return FloorRoot(number);
  int64_t root = number / 2 + 1;
  for (int64_t next = (root + Div(number, root)) / 2; next < root; next = (root + Div(number, root)) / 2) root = next;
  return root;
}

int64_t ISqrtFixed(int64_t number) {
  if (number >= 0 && number <= LargestRegularFixed) return FloorRoot(number * 1000);
  const auto next = [&](int64_t root) { return (root + Div(number * 1000, root)) * 500 / 1000; };
  int64_t root = number * 500 / 1000 + 1000;
  for (int64_t lower = next(root); lower < root; lower = next(root)) root = lower;
  return root;
}

}  // namespace lockstep
