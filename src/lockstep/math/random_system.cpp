/*
 * Seeds and advances a Mersenne Twister and derives integers and floats from its words. Seeding
 * fills mt and marks it as used up, so the next genrand_int32 regenerates the whole state and then
 * hands out one tempered word per call. The derived draws go through genrand_int32 too and advance
 * the same position mti.
 */
#include "lockstep/math/random_system.h"

#include <algorithm>

#include "lockstep/math/arithmetic.h"

namespace lockstep {
namespace {

constexpr uint32_t MATRIX_A = 0x9908b0df, UPPER_MASK = 0x80000000, LOWER_MASK = 0x7fffffff;

// Range 0 also arises when genrand_intOnInterval spans all ints: b - a + 1 wraps to 0, and the raw
// draw covers them.
uint32_t Modulo(uint32_t draw, uint32_t range) { return range == 0 ? draw : draw % range; }

}  // namespace

void RandomSystem::init_genrand(uint32_t seed) {
  mt[0] = seed;
  for (uint32_t i = 1; i < N; ++i) mt[i] = 1812433253u * (mt[i - 1] ^ (mt[i - 1] >> 30)) + i;
  mti = N;
}

void RandomSystem::init_by_array(std::span<const uint32_t> key) {
  init_genrand(19650218);
  if (key.empty()) return;
  uint32_t i = 1, j = 0;
  // When i wraps to 1, mt[0] takes the last word, so mt[i - 1] still reads the word mixed just
  // before.
  const auto advance = [&] {
    if (++i < N) return;
    mt[0] = mt[N - 1];
    i = 1;
  };
  for (size_t k = std::max<size_t>(N, key.size()); k > 0; --k) {
    mt[i] = (mt[i] ^ ((mt[i - 1] ^ (mt[i - 1] >> 30)) * 1664525u)) + key[j] + j;
    advance();
    if (++j >= key.size()) j = 0;
  }
  for (int k = N - 1; k > 0; --k) {
    mt[i] = (mt[i] ^ ((mt[i - 1] ^ (mt[i - 1] >> 30)) * 1566083941u)) - i;
    advance();
  }
  // A fixed nonzero word keeps the state from being all zeros, which would yield only zeros.
  mt[0] = 0x80000000;
}

void RandomSystem::Regenerate() {
  if (mti == NeverSeeded) init_genrand(5489);
  const auto twist = [&](int k, int next, int far) {
    const uint32_t y = (mt[k] & UPPER_MASK) | (mt[next] & LOWER_MASK);
    mt[k] = mt[far] ^ (y >> 1) ^ (y & 1 ? MATRIX_A : 0);
  };
  // Works in place, so the order matters: from k = 227 on, mt[far] is a word already regenerated
  // in this pass.
  for (int k = 0; k < N - M; ++k) twist(k, k + 1, k + M);
  for (int k = N - M; k < N - 1; ++k) twist(k, k + 1, k + M - N);
  twist(N - 1, 0, M - 1);
  mti = 0;
}

uint32_t RandomSystem::genrand_int32() {
  if (mti >= N) Regenerate();
  uint32_t y = mt[mti++];
  y ^= y >> 11;
  y ^= (y << 7) & 0x9d2c5680;
  y ^= (y << 15) & 0xefc60000;
  return y ^ (y >> 18);
}

double RandomSystem::genrand_res53() {
  const uint32_t a = genrand_int32() >> 5, b = genrand_int32() >> 6;
  return (a * 67108864.0 + b) * (1.0 / 9007199254740992.0);
}

int RandomSystem::genrand_intToN(int n) { return static_cast<int>(Modulo(genrand_int32(), n)); }

int RandomSystem::genrand_intOnInterval(int a, int b) {
  return a + static_cast<int>(Modulo(genrand_int32(), b - a + 1));
}

int RandomSystem::RoundToIntRandomly(int value, int divisor) {
  // For 10 / 4, the remainders 0 and 1 give 2, while 2 and 3 give 3.
  return static_cast<int>(Div(value + static_cast<int>(Modulo(genrand_int32(), divisor)), divisor));
}

int RandomSystem::RoundToIntRandomly(float value, int divisor) { return RoundToIntRandomly(value / divisor); }

int RandomSystem::RoundToIntRandomly(float value) {
  return Truncated<int>(value + static_cast<float>(genrand_real2()));
}

float RandomSystem::genrand_floatInRange(float a, float b) {
  return static_cast<float>(a + genrand_real1() * (static_cast<double>(b) - a));
}

int RandomSystem::genrand_TwoDieRandom(int min, int max) {
  const int low = min >> 1, high = max >> 1;
  const uint32_t a = genrand_int32(), b = genrand_int32();
  // The second die absorbs odd bounds. For 3 to 12, the base is 3, a adds 0 to 5 and b adds 0 to
  // 4.
  return low + (min & 1) + low + static_cast<int>(Modulo(a, high - low + 1)) +
         static_cast<int>(Modulo(b, high + (max & 1) - low - (min & 1) + 1));
}

}  // namespace lockstep
