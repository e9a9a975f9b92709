/*
 * Computes the intensity maps from formulas, without any image files. PaintFlatShapes evaluates
 * Strength at each pixel's centre, shape after shape, and HalveFlatShapes averages such a stack
 * down to half the size. The order of the maps is the numbering of the shapes, so the cases of
 * Strength must agree with FlatShape.
 */
#include "engine/draw/flat_shapes.h"

#include <algorithm>
#include <cmath>

#include "engine/geometry/geometry.h"

namespace engine {
namespace {

float Part(float x) { return x - std::floor(x); }
// Full within 0.6 of the width on either side of `at`, and zero from the whole width on. Band(r,
// 0.84, 0.10) is full from 0.78 to 0.90.
float Band(float distance, float at, float width) { return 1 - Smooth(width * 0.6f, width, std::abs(distance - at)); }

float PointedRing(float x, float y) {
  // The sum alone would give a diamond; the larger coordinate cuts off its tips.
  const float q = std::max((x + y) * 0.80f, std::max(x, y) * 0.98f);
  return Band(q, 0.78f, 0.13f) + 0.30f * (1 - Smooth(0.66f, 0.76f, q));
}
float SpellArea(float r, float angle) {
  // The factor is 16 / (2 * pi), which makes 16 dashes. A whole number of them leaves no seam
  // where the angle jumps from pi to -pi.
  const float dash = Smooth(0.1f, 0.2f, std::abs(Part(angle * 2.5464790f + 0.5f) - 0.5f) * 2 - 0.1f);
  return Band(r, 0.94f, 0.05f) + Band(r, 0.80f, 0.035f) * dash +
         0.24f * (1 - Smooth(0.9f, 0.97f, r)) * (0.35f + 0.65f * r) +
         Band(std::abs(Part(angle * 1.2732395f) - 0.5f), 0, 0.10f) * Band(r, 0.66f, 0.07f);
}
float Scorch(float r, float angle) {
  const float end = 0.62f + 0.2f * std::sin(angle * 5) + 0.12f * std::sin(angle * 11 + 1);
  return 1 - Smooth(end * 0.5f, end, r);
}

// Intensity at a point; x and y are from -1 to 1.
float Strength(int shape, float x, float y) {
  // In the corners of the map r exceeds 1, and std::pow of a negative base with a fractional
  // exponent would not be a number.
  const float r = std::sqrt(x * x + y * y), ax = std::abs(x), ay = std::abs(y), inward = std::max(1 - r, 0.0f);
  switch (shape) {
    case 0:  // contact shadow
      return std::pow(inward, 1.3f);
    case 1:  // round ring
      return Band(r, 0.84f, 0.10f) + 0.22f * (1 - Smooth(0.7f, 0.8f, r));
    case 2:
      return PointedRing(ax, ay);
    case 3:
      return SpellArea(r, std::atan2(y, x));
    case 4:  // glow
      return inward * inward;
    case 5:
      return Scorch(r, std::atan2(y, x));
    case 6:  // soft disc
      return std::pow(std::max(1 - r * r, 0.0f), 2.0f);
    case 7:  // spark
      return std::max(1 - ax - ay, 0.0f) * 3;
    case 8:  // star
      return std::clamp((0.02f - ax * ay * 3 - 0.14f * r) * 12, 0.0f, 1.0f) * (1 - Smooth(0.9f, 1, r));
    case 9:  // ring
      return Band(r, 0.86f, 0.13f);
    case LineShape:
      return 1 - Smooth(0.55f, 1, ay);
    case SolidShape:
      return 1;
    case DiscShape:
      return 1 - Smooth(0.9f, 1, r);
    default:  // diamond
      return 1 - Smooth(0.9f, 1, ax + ay);
  }
}

}  // namespace

std::vector<uint8_t> PaintFlatShapes(int size) {
  std::vector<uint8_t> pixels;
  pixels.reserve(size_t(FlatShapeCount) * size_t(size) * size_t(size));
  const auto place = [&](int i) { return (float(i) + 0.5f) / float(size) * 2 - 1; };
  for (int shape = 0; shape < FlatShapeCount; ++shape)
    for (int y = 0; y < size; ++y)
      for (int x = 0; x < size; ++x)
        pixels.push_back(uint8_t(std::clamp(Strength(shape, place(x), place(y)), 0.0f, 1.0f) * 255 + 0.5f));
  return pixels;
}

// `size` is that of the given maps and must be even, so that no block of 2 x 2 pixels spans two
// rows of blocks or two maps. Adding 2 rounds to the nearest value.
std::vector<uint8_t> HalveFlatShapes(const std::vector<uint8_t>& maps, int size) {
  std::vector<uint8_t> halves;
  halves.reserve(maps.size() / 4);
  const size_t row = size_t(size);
  for (size_t line = 0; line < maps.size(); line += 2 * row)
    for (size_t at = line; at < line + row; at += 2)
      halves.push_back(uint8_t((maps[at] + maps[at + 1] + maps[at + row] + maps[at + row + 1] + 2) / 4));
  return halves;
}

}  // namespace engine
