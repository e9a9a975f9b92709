// The running state hash: 64-bit FNV-1a over the bytes of each value, the lowest first. The caller keeps the hash.
#pragma once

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

constexpr uint64_t CalculateIncrementalHash(int32_t value, uint64_t hash) { return FoldBytes<4>(value, hash); }
constexpr uint64_t CalculateIncrementalHash(int64_t value, uint64_t hash) { return FoldBytes<8>(value, hash); }
constexpr uint64_t CalculateIncrementalHash(const Vector2Fixed& value, uint64_t hash) {
  return CalculateIncrementalHash(value.Y, CalculateIncrementalHash(value.X, hash));
}

}  // namespace lockstep::FNVIncrementalHash
