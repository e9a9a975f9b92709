/*
 * Converts between angles and coordinates with lookup tables and an integer quotient. Sin and Cos
 * fold a whole degree into a quarter-wave table, Atan2Deg approximates the arctangent by a
 * rational function, and GetArcCosScaled reads a table that is computed on its first call.
 */
#include "lockstep/math/trig.h"

#include <array>
#include <cmath>
#include <numbers>

#include "lockstep/math/arithmetic.h"

namespace lockstep::Trig {
namespace {

// Truncated, not rounded: sin(30 degrees) is 499.
constexpr std::array<int16_t, 91> sinLUT = {
    0,   17,  34,  52,  69,  87,  104, 121, 139, 156, 173, 190, 207, 224, 241, 258, 275, 292, 309, 325, 342, 358, 374,
    390, 406, 422, 438, 453, 469, 484, 499, 515, 529, 544, 559, 573, 587, 601, 615, 629, 642, 656, 669, 681, 694, 707,
    719, 731, 743, 754, 766, 777, 788, 798, 809, 819, 829, 838, 848, 857, 866, 874, 882, 891, 898, 906, 913, 920, 927,
    933, 939, 945, 951, 956, 961, 965, 970, 974, 978, 981, 984, 987, 990, 992, 994, 996, 997, 998, 999, 999, 1000};

constexpr int64_t arcCosMin = -1000;

// Battles never use arccosines, so this table may be computed with floats.
std::array<int, 2002> ArcCosines() {
  // The entry after cosine 1000 stays 0, so 1001 also reads as an angle of 0.
  std::array<int, 2002> angles{};
  for (int i = 0; i <= 2000; ++i)
    angles[i] = static_cast<int>(std::lround(std::acos((i + arcCosMin) / 1000.0) * 180000 / std::numbers::pi));
  return angles;
}

}  // namespace

int Sin(int degrees) {
  // The remainder keeps the sign, so -30 becomes 330 and gives -sinLUT[30] = -499.
  int turn = degrees % 360;
  if (turn < 0) turn += 360;
  if (turn < 90) return sinLUT[turn];
  if (turn < 180) return sinLUT[180 - turn];
  if (turn < 270) return -sinLUT[turn - 180];
  return -sinLUT[360 - turn];
}

int Cos(int degrees) {
  int turn = degrees % 360;
  if (turn < 0) turn += 360;
  if (turn < 90) return sinLUT[90 - turn];
  if (turn < 180) return -sinLUT[turn - 90];
  if (turn < 270) return -sinLUT[270 - turn];
  return sinLUT[turn - 270];
}

int64_t Atan2Deg(int64_t y, int64_t x) {
  if (y == 0) return x < 0 ? 180000 : 0;
  if (x == 0) return y < 0 ? -90000 : 90000;
  const int64_t product = y * x * 3667000;
  // The square of the larger coordinate has the weight 64, so the quotient covers 0 to 45 degrees,
  // and steeper angles are subtracted from 90000. For y = x it gives 3667000 / 81 = 45271.
  const int64_t base = Abs(y) <= Abs(x) ? Abs(Div(product, 64 * x * x + 17 * y * y))
                                        : 90000 - Abs(Div(product, 17 * x * x + 64 * y * y));
  if (x > 0) return y > 0 ? base : -base;
  return y > 0 ? 180000 - base : base - 180000;
}

int64_t GetArcCosScaled(int64_t cosine) {
  static const std::array<int, 2002> acosLUT = ArcCosines();
  // Below -1000 the cast yields a huge index. For that, and for cosines above 1001, at() throws
  // std::out_of_range.
  return acosLUT.at(static_cast<size_t>(cosine - arcCosMin));
}

}  // namespace lockstep::Trig
