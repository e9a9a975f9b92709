// For measuring sound: its perceived loudness, and files that other programs can play.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>

namespace engine {

// Weights frequencies as human hearing does (ITU-R BS.1770): high ones more, those far below `deepest` not at all.
class Ear {
 public:
  explicit Ear(double rate, double deepest = 38.13547);
  float Run(float sample) { return float(deep.Run(head.Run(sample))); }

 private:
  struct Second {  // a filter of the second order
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

// Of samples in which the channels take turns.
struct Loudness {
  float whole = -70;    // LUFS, pauses left out
  float loudest = -70;  // LUFS, of the loudest three seconds
  float peak = -99;     // dB below full scale
};
Loudness LoudnessOf(std::span<const float> samples, int channels, int rate);

std::string WriteWav(std::span<const int16_t> samples, int channels, int rate);

}  // namespace engine
