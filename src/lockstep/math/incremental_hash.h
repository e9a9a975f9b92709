// The running state hash: 64-bit FNV-1a over the bytes of each value, lowest byte first. The caller stores the hash.
#pragma once

#include <array>
#include <cstdint>

#include "lockstep/math/vectors.h"

namespace lockstep::FNVIncrementalHash {

constexpr uint64_t OffsetBasis = 0xcbf29ce484222325, Prime = 0x100000001b3;

constexpr uint64_t CalculateIncrementalHash(uint8_t value, uint64_t hash) { return (hash ^ value) * Prime; }
constexpr uint64_t CalculateIncrementalHash(bool value, uint64_t hash) { return (hash ^ (value ? 1 : 0)) * Prime; }

template <int Bytes>
constexpr uint64_t FoldBytes(uint64_t value, uint64_t hash) {
  for (int i = 0; i < Bytes; ++i) hash = (hash ^ (value >> 8 * i & 0xff)) * Prime;
  return hash;
}

// FNV-1a handles one byte after the other, which is slow for the thousands of values hashed in a frame. But most values
// are small, so their high bytes are all 0 or, for negative values, all 0xff. Such a run is folded in one step: a run
// of zeros only multiplies the hash, and what a run of 0xff adds depends only on the lowest byte of the hash.
template <int Run>
struct RunOfBytes {
  static constexpr uint64_t Factor = [] {
    uint64_t factor = 1;
    for (int i = 0; i < Run; ++i) factor *= Prime;
    return factor;
  }();
  static constexpr std::array<uint64_t, 256> AddedByOnes = [] {
    std::array<uint64_t, 256> added{};
    for (uint64_t low = 0; low < added.size(); ++low) added[low] = FoldBytes<Run>(~uint64_t{0}, low) - low * Factor;
    return added;
  }();

  static constexpr uint64_t Fold(bool ones, uint64_t hash) {
    return hash * Factor + (ones ? AddedByOnes[hash & 0xff] : 0);
  }
};

template <int Bytes>
constexpr bool FitsInto(int64_t value) {
  constexpr int64_t limit = int64_t{1} << (8 * Bytes - 1);
  return -limit <= value && value < limit;
}

constexpr uint64_t CalculateIncrementalHash(int32_t value, uint64_t hash) {
  const auto bits = static_cast<uint32_t>(value);
  if (bits < 0x100) return RunOfBytes<3>::Fold(false, FoldBytes<1>(bits, hash));
  if (bits < 0x10000) return RunOfBytes<2>::Fold(false, FoldBytes<2>(bits, hash));
  return FoldBytes<4>(bits, hash);
}
constexpr uint64_t CalculateIncrementalHash(int64_t value, uint64_t hash) {
  const auto bits = static_cast<uint64_t>(value);
  if (FitsInto<2>(value)) return RunOfBytes<6>::Fold(value < 0, FoldBytes<2>(bits, hash));
  if (FitsInto<3>(value)) return RunOfBytes<5>::Fold(value < 0, FoldBytes<3>(bits, hash));
  return FoldBytes<8>(bits, hash);
}
constexpr uint64_t CalculateIncrementalHash(const Vector2Fixed& value, uint64_t hash) {
  constexpr uint64_t factorOfZeros = RunOfBytes<8>::Factor * RunOfBytes<8>::Factor;
  if (value == Vector2Fixed::Zero) return hash * factorOfZeros;  // common: velocities and seek points are often zero
  return CalculateIncrementalHash(value.Y, CalculateIncrementalHash(value.X, hash));
}

}  // namespace lockstep::FNVIncrementalHash
