// Trigonometry without floats. Sine and cosine take whole degrees; all other angles are in thousandths of a degree.
#pragma once

#include <cstdint>

namespace lockstep::Trig {

constexpr int64_t Scale = 1000;  // of all fixed-point values

int Sin(int degrees);  // the result is times 1000
int Cos(int degrees);
int64_t Atan2Deg(int64_t y, int64_t x);   // in (-180000, 180000], with an error of up to 0.3 degrees
int64_t GetArcCosScaled(int64_t cosine);  // takes a cosine times 1000

}  // namespace lockstep::Trig
