// The only random numbers of a battle: the 32-bit Mersenne Twister MT19937. Two devices with the same seed and the same
// order of draws see the same battle, so each operation draws exactly as often as stated: once, if nothing is stated.
#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace lockstep {

class RandomSystem {
 public:
  void init_genrand(uint32_t seed);
  void init_by_array(std::span<const uint32_t> key);

  int genrand_intToN(int n);                       // 0 to n - 1; n = 0: the raw draw
  int genrand_intOnInterval(int a, int b);         // both ends included
  int RoundToIntRandomly(int value, int divisor);  // up with the probability of the part that division cuts off

  uint32_t genrand_int32();
  uint32_t genrand_int31() { return genrand_int32() >> 1; }
  double genrand_real1() { return genrand_int32() * (1.0 / 4294967295.0); }          // [0, 1]
  double genrand_real2() { return genrand_int32() * (1.0 / 4294967296.0); }          // [0, 1)
  double genrand_real3() { return (genrand_int32() + 0.5) * (1.0 / 4294967296.0); }  // (0, 1)
  double genrand_res53();                                                            // draws twice

  // With floats, so not for a battle.
  int RoundToIntRandomly(float value, int divisor);
  int RoundToIntRandomly(float value);
  float genrand_floatInRange(float a, float b);
  int genrand_TwoDieRandom(int min, int max);  // the sum of two dice that spans min to max; draws twice

  // The index of the next word: what the state hash sees of this generator.
  int peek_state() const { return mti; }

 private:
  static constexpr int N = 624, M = 397, NeverSeeded = N + 1;

  void Regenerate();

  std::array<uint32_t, N> mt{};
  int mti = NeverSeeded;
};

}  // namespace lockstep
