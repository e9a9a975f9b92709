// The only random numbers of a battle: the 32-bit Mersenne Twister MT19937. Devices stay in step only if they draw
// equally often, so every operation draws a fixed number of times: once, unless stated otherwise.
#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace lockstep {

class RandomSystem {
 public:
  void init_genrand(uint32_t seed);
  void init_by_array(std::span<const uint32_t> key);

  int genrand_intToN(int n);                       // 0 to n - 1; for n = 0 the raw 32 bits
  int genrand_intOnInterval(int a, int b);         // including both ends
  int RoundToIntRandomly(int value, int divisor);  // rounds up with a probability equal to the fraction

  uint32_t genrand_int32();
  uint32_t genrand_int31() { return genrand_int32() >> 1; }
  double genrand_real1() { return genrand_int32() * (1.0 / 4294967295.0); }          // [0, 1]
  double genrand_real2() { return genrand_int32() * (1.0 / 4294967296.0); }          // [0, 1)
  double genrand_real3() { return (genrand_int32() + 0.5) * (1.0 / 4294967296.0); }  // (0, 1)
  double genrand_res53();                                                            // draws twice

  // These use floats, so a battle must not call them.
  int RoundToIntRandomly(float value, int divisor);
  int RoundToIntRandomly(float value);
  float genrand_floatInRange(float a, float b);
  int genrand_TwoDieRandom(int min, int max);  // the sum of two dice, from min to max; draws twice

  // The position in the generator's state array, which is the part that the state hash includes.
  int peek_state() const { return mti; }

 private:
  static constexpr int N = 624, M = 397, NeverSeeded = N + 1;

  void Regenerate();

  std::array<uint32_t, N> mt{};
  int mti = NeverSeeded;
};

}  // namespace lockstep
