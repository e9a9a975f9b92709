/*
 * Measures loudness by filtering each channel through an Ear, collecting its power per tenth of a
 * second, and averaging these tenths over longer overlapping blocks. WriteWav is independent of
 * that and builds a complete file in memory.
 */
#include "engine/sound/recording.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace engine {

// Computes the coefficients for the given sample rate. In each filter the first three apply to
// inputs and the last two to earlier outputs. `head` leaves the lowest frequencies unchanged and
// raises the highest by 4 dB, a factor of about 1.58.
Ear::Ear(double rate, double deepest) {
  const auto bend = [&](double hertz) { return std::tan(std::numbers::pi * hertz / rate); };
  double k = bend(1681.974450955533), q = 0.7071752369554196, a = 1 + k / q + k * k;
  const double high = std::pow(10, 3.999843853973347 / 20), middle = std::pow(high, 0.4996667741545416);
  head.c = {(high + middle * k / q + k * k) / a, 2 * (k * k - high) / a, (high - middle * k / q + k * k) / a,
            2 * (k * k - 1) / a, (1 - k / q + k * k) / a};
  k = bend(deepest), q = 0.5003270373238773, a = 1 + k / q + k * k;
  // 1, -2, 1 add up to 0, so a constant offset is removed.
  deep.c = {1, -2, 1, 2 * (k * k - 1) / a, (1 - k / q + k * k) / a};
}

Loudness LoudnessOf(std::span<const float> samples, int channels, int rate) {
  Loudness loudness;
  const size_t count = samples.size() / size_t(channels), step = size_t(rate / 10);
  // Power of each tenth of a second, summed over all channels.
  std::vector<double> tenths(count / std::max<size_t>(step, 1));
  for (int channel = 0; channel < channels; ++channel) {
    // The filters remember earlier samples, so each channel needs its own.
    Ear ear(rate);
    for (size_t i = 0; i < count; ++i) {
      const float sample = samples[i * size_t(channels) + size_t(channel)], weighted = ear.Run(sample);
      loudness.peak = std::max(loudness.peak, std::abs(sample));
      // An incomplete last tenth counts for the peak only.
      if (i / step < tenths.size()) tenths[i / step] += double(weighted) * double(weighted) / double(step);
    }
  }
  loudness.peak = 20 * std::log10(std::max(loudness.peak, 1e-5f));
  // The lower limit avoids the logarithm of 0 and gives -70.691, so silence stays below the first
  // gate.
  const auto decibels = [](double power) { return float(-0.691 + 10 * std::log10(std::max(power, 1e-7))); };
  // Blocks start a tenth apart: 10 seconds give 71 blocks of 30 tenths. A recording shorter than a
  // block gives none, and the result stays at -70.
  const auto overlapping = [&](size_t length) {
    std::vector<double> blocks;
    for (size_t i = 0; i + length <= tenths.size(); ++i) {
      double sum = 0;
      for (size_t k = i; k < i + length; ++k) sum += tenths[k];
      blocks.push_back(sum / double(length));
    }
    return blocks;
  };
  for (double block : overlapping(30)) loudness.loudest = std::max(loudness.loudest, decibels(block));
  const std::vector<double> blocks = overlapping(4);
  float gate = -70;  // absolute threshold; after the first round, 10 dB below the average
  // The first round leaves out silence, the second also quiet passages: an average of -20 moves
  // the gate to -30. Powers are averaged, not decibels.
  for (int round = 0; round < 2; ++round) {
    double sum = 0;
    int loud = 0;
    for (double block : blocks)
      if (decibels(block) > gate) sum += block, ++loud;
    if (loud == 0) break;
    loudness.whole = decibels(sum / loud), gate = loudness.whole - 10;
  }
  return loudness;
}

std::string WriteWav(std::span<const int16_t> samples, int channels, int rate) {
  const auto number = [](size_t n, int bytes) {
    std::string s;
    for (int i = 0; i < bytes; ++i) s += char(n >> (8 * i));
    return s;
  };
  // The 36 below is the header of 44 bytes without its first 8. Samples are copied as they lie in
  // memory, so this needs a little-endian machine.
  const size_t size = samples.size() * 2, frame = size_t(channels) * 2;
  std::string file = "RIFF" + number(36 + size, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) +
                     number(size_t(channels), 2) + number(size_t(rate), 4) + number(size_t(rate) * frame, 4) +
                     number(frame, 2) + number(16, 2) + "data" + number(size, 4);
  return file.append(reinterpret_cast<const char*>(samples.data()), size);
}

}  // namespace engine
