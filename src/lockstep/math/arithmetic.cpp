/*
 * Finds integer square roots by Newton's method, from a guess of about half the number downward,
 * and stops once the next value is not smaller than the last.
 */
#include "lockstep/math/arithmetic.h"

namespace lockstep {

int64_t IterateRoot(int64_t number) {
  int64_t root = number / 2 + 1;
  for (int64_t next = (root + Div(number, root)) / 2; next < root; next = (root + Div(number, root)) / 2) root = next;
  return root;
}

int64_t IterateFixedRoot(int64_t number) {
  const auto next = [&](int64_t root) { return (root + Div(number * 1000, root)) * 500 / 1000; };
  int64_t root = number * 500 / 1000 + 1000;
  for (int64_t lower = next(root); lower < root; lower = next(root)) root = lower;
  return root;
}

}  // namespace lockstep
