// The shapes of decals, lines and particles, as maps of their intensity.
#pragma once

#include <cstdint>
#include <vector>

namespace engine {

// The shapes of decals come first, then those of particles.
enum FlatShape {
  FirstParticleShape = 6,
  LineShape = 10,
  SolidShape = 11,
  DiscShape = 12,
  DiamondShape = 13,
  FlatShapeCount
};

// All maps in sequence, each `size` pixels wide and high; and half as large, for a smaller scale.
std::vector<uint8_t> PaintFlatShapes(int size);
std::vector<uint8_t> HalveFlatShapes(const std::vector<uint8_t>& maps, int size);

}  // namespace engine
