// Measures the perceived loudness of recordings, and saves them as files.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>

namespace engine {

// Weights frequencies like human hearing (ITU-R BS.1770): it boosts high ones, and filters out those below `deepest`.
class Ear {
 public:
  explicit Ear(double rate, double deepest = 38.13547);
  float Run(float sample) { return float(deep.Run(head.Run(sample))); }

 private:
  struct Second {  // a second-order filter
    std::array<double, 5> c;
    double x1 = 0, x2 = 0, y1 = 0, y2 = 0;
    double Run(double x) {
      const double y = c[0] * x + c[1] * x1 + c[2] * x2 - c[3] * y1 - c[4] * y2;
      x2 = x1, x1 = x, y2 = y1, y1 = y;
      return y;
    }
  };
  Second head, deep;
};

// For interleaved samples.
struct Loudness {
  float whole = -70;    // LUFS, without pauses
  float loudest = -70;  // LUFS, of the loudest three seconds
  float peak = -99;     // dB below full scale
};
Loudness LoudnessOf(std::span<const float> samples, int channels, int rate);

std::string WriteWav(std::span<const int16_t> samples, int channels, int rate);

}  // namespace engine
