// Turns layers into a finished sound: mixing, reverb, equalising, limiting.
#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "art/sounds/layers.h"
#include "engine/sound/recording.h"

namespace art::foley {
namespace {

using Channels = std::vector<std::vector<float>>;  // mono or stereo

// Layers that differ only in time, level and side are rendered once. In music, that is most of them.
void Lay(const std::vector<Layer>& layers, bool loops, Channels& mix) {
  std::vector<Layer> kinds = layers;
  for (Layer& l : kinds) l.at = l.level = l.side = 0;
  std::vector<size_t> order(layers.size());
  for (size_t i = 0; i < order.size(); ++i) order[i] = i;
  std::sort(order.begin(), order.end(), [&](size_t a, size_t b) { return kinds[a] < kinds[b]; });
  std::vector<float> one;
  for (size_t i = 0; i < order.size(); ++i) {
    const Layer& l = layers[order[i]];
    if (i == 0 || kinds[order[i]] != kinds[order[i - 1]]) Render(l, one);
    for (size_t c = 0; c < mix.size(); ++c) {
      const float level = mix.size() == 1 ? l.level : l.level * std::sqrt(c == 0 ? 1 - l.side : 1 + l.side);
      std::vector<float>& into = mix[c];
      size_t to = size_t(l.at * Rate);
      if (!loops && into.size() < to + one.size()) into.resize(to + one.size());
      // In a loop, samples past the end wrap around to the beginning.
      for (size_t from = 0; from < one.size(); to = 0) {
        if (to >= into.size()) to %= into.size();
        const size_t count = std::min(one.size() - from, into.size() - to);
        for (size_t s = 0; s < count; ++s) into[to + s] += one[from + s] * level;
        from += count;
      }
    }
  }
  for (std::vector<float>& channel : mix) channel.resize(std::max(mix.front().size(), mix.back().size()));
}

// A delay line with feedback.
struct Comb {
  std::vector<float> samples;
  size_t at = 0;
  explicit Comb(float seconds) : samples(std::max<size_t>(size_t(seconds * Rate), 1)) {}
  float Now() const { return samples[at]; }
  void Put(float s) {
    samples[at] = s;
    if (++at == samples.size()) at = 0;
  }
};

// Reverb: short all-pass delays scatter the sound, then eight delay lines feed each other, softer and duller each time.
struct Walls {
  static constexpr size_t Count = 8;
  std::vector<Comb> corners, ways;
  std::array<float, Count> dull{}, feedback{};
  explicit Walls(float room) {
    const float size = 0.35f + 0.9f * room, lasting = 0.16f + 1.3f * room;
    for (float seconds : {0.0031f, 0.0053f, 0.0083f}) corners.emplace_back(seconds);
    for (float seconds : {0.0233f, 0.0281f, 0.0319f, 0.0367f, 0.0411f, 0.0457f, 0.0523f, 0.0587f}) {
      feedback[ways.size()] = std::pow(0.001f, seconds * size / lasting);
      ways.emplace_back(seconds * size);
    }
  }
  std::array<float, 2> Run(float in) {  // returns left and right
    for (Comb& corner : corners) {
      const float back = corner.Now(), on = in + 0.6f * back;
      corner.Put(on);
      in = back - 0.6f * on;
    }
    float sum = 0;
    std::array<float, 2> out{};
    for (size_t i = 0; i < Count; ++i) {
      dull[i] += 0.62f * (ways[i].Now() * feedback[i] - dull[i]);
      sum += dull[i], out[0] += i % 2 ? -dull[i] : dull[i], out[1] += i / 2 % 2 ? -dull[i] : dull[i];
    }
    for (size_t i = 0; i < Count; ++i) ways[i].Put(in + dull[i] - 0.25f * sum);
    return out;
  }
};

void AddRoom(float room, bool loops, Channels& mix) {
  Walls walls(room);
  if (!loops)
    for (std::vector<float>& channel : mix) channel.resize(channel.size() + size_t((0.18f + 0.8f * room) * Rate));
  const float part = 0.4f * std::sqrt(room);
  const auto run = [&](size_t i) { return walls.Run(0.5f * (mix.front()[i] + mix.back()[i])); };
  if (loops)  // the reverb at the end of a loop continues at its beginning
    for (size_t count = mix[0].size(), i = count - std::min(count, size_t(3 * Rate)); i < count; ++i) run(i);
  for (size_t i = 0; i < mix[0].size(); ++i) {
    const auto echo = run(i);
    for (size_t c = 0; c < mix.size(); ++c) mix[c][i] += echo[c] * part;
  }
}

// Equalises the sound. Wood and tin lack the high frequencies of close sounds, so these are raised. Frequencies too low
// for a phone's speaker are replaced by their overtones, from which the ear reconstructs the missing fundamental.
void Warm(bool loops, std::vector<float>& mix) {
  const auto part = [](float hertz) { return 1 - std::exp(-2 * Pi * hertz / Rate); };
  const float rumble = part(75), deep = part(190), edge = part(11000), calming = part(8), thin = part(300),
              near = part(1900);
  std::array<float, 2> still{}, low{}, base{};
  float height = 1e-4f, soft = 0, body = 0;
  const auto above = [](float s, std::array<float, 2>& low, float edge) {
    low[0] += edge * (s - low[0]), low[1] += edge * (s - low[0] - low[1]);
    return s - low[0] - low[1];
  };
  for (int round = loops ? 0 : 1; round < 2; ++round)
    for (float& s : mix) {
      low[0] += deep * (s - low[0]), low[1] += deep * (low[0] - low[1]);
      height = std::max(std::abs(low[1]), height + calming * (1e-4f - height));
      const float bent = std::clamp(2.5f * low[1] / height, -1.0f, 1.0f) * height;
      body += near * (s - body);
      soft += edge * (above(s, still, rumble) + 0.8f * (s - body) + 1.1f * above(bent, base, thin) - soft);
      if (round == 1) s = soft;
    }
}

// Lowers the level around peaks, slowly enough not to be noticed. Returns false if there were none.
bool Limit(float ceiling, bool loops, Channels& mix) {
  constexpr size_t Block = 32;
  const size_t count = mix[0].size(), blocks = (count + Block - 1) / Block;
  std::vector<float> gain(blocks + 1, 1);
  for (size_t b = 0; b < blocks; ++b) {
    float peak = ceiling;
    for (const std::vector<float>& channel : mix)
      for (size_t i = b * Block; i < std::min((b + 1) * Block, count); ++i) peak = std::max(peak, std::abs(channel[i]));
    gain[b] = std::min(gain[b], ceiling / peak), gain[b + 1] = ceiling / peak;
  }
  if (std::ranges::min(gain) >= 1) return false;
  for (int round = 0; round < (loops ? 2 : 1); ++round) {
    if (loops) gain.front() = gain.back() = std::min(gain.front(), gain.back());
    for (size_t b = 1; b <= blocks; ++b) gain[b] = std::min(gain[b], gain[b - 1] * 1.012f);
    for (size_t b = blocks; b > 0; --b) gain[b - 1] = std::min(gain[b - 1], gain[b] * 1.25f);
  }
  for (std::vector<float>& channel : mix)
    for (size_t i = 0; i < count; ++i) {
      const float part = float(i % Block) / Block;
      channel[i] *= gain[i / Block] * (1 - part) + gain[i / Block + 1] * part;
    }
  return true;
}

// Removes the inaudible end, and fades in within half a millisecond to avoid a click.
void Trim(Channels& mix) {
  float peak = 0;
  for (const std::vector<float>& channel : mix)
    for (float s : channel) peak = std::max(peak, std::abs(s));
  size_t end = mix[0].size();
  const auto soft = [&](size_t i) {
    return std::max(std::abs(mix.front()[i]), std::abs(mix.back()[i])) < peak * 0.010f;
  };
  while (end > 64 && soft(end - 1)) --end;
  const size_t fade = std::min<size_t>(end / 4, size_t(0.08f * Rate)), rise = size_t(0.0005f * Rate);
  for (std::vector<float>& channel : mix) {
    channel.resize(end);
    for (size_t i = 0; i < fade; ++i) channel[end - 1 - i] *= float(i) / float(fade);
    for (size_t i = 0; i < std::min(rise, end); ++i) channel[i] *= float(i) / float(rise);
  }
}

}  // namespace

float LoudnessOf(std::span<const float> samples) {
  constexpr size_t Step = size_t(0.05f * Rate);
  Ear ear(Rate, 140);  // ignores frequencies that a phone does not play
  std::vector<double> steps(samples.size() / Step + 2);
  for (size_t i = 0; i < samples.size(); ++i) {
    const float weighted = ear.Run(samples[i]);
    steps[i / Step] += double(weighted) * double(weighted);
  }
  double loudest = 1e-12;
  for (size_t i = 0; i + 1 < steps.size(); ++i)
    loudest = std::max(loudest, steps[i] = (steps[i] + steps[i + 1]) / double(2 * Step));
  double sum = 0;
  int count = 0;
  for (size_t i = 0; i + 1 < steps.size(); ++i)
    if (steps[i] > loudest * 0.1) sum += steps[i], ++count;
  return float(10 * std::log10(std::max(sum / std::max(count, 1), 1e-12)));
}

SoundRef Finish(std::string name, const Mix& recipe, const Finishing& how) {
  const bool loops = how.loop > 0;
  Channels mix(how.wide ? 2 : 1, std::vector<float>(loops ? size_t(how.loop * Rate) : 0));
  Lay(recipe.layers, loops, mix);
  if (recipe.room > 0) AddRoom(recipe.room, loops, mix);
  for (std::vector<float>& channel : mix) Warm(loops, channel);
  if (!loops) Trim(mix);
  const auto factor = [](float decibels) { return std::pow(10.0f, decibels / 20); };
  const float ceiling = std::min(factor(how.loudness + how.sharpest), 0.55f);
  for (int round = 0; round < 2; ++round) {  // again, to make up for what the limiter has removed
    float power = 0;
    for (const std::vector<float>& channel : mix) power += std::pow(10.0f, LoudnessOf(channel) / 10);
    const float gain = factor(how.loudness) / std::sqrt(power);
    for (std::vector<float>& channel : mix)
      for (float& s : channel) s *= gain;
    if (!Limit(ceiling, loops, mix)) break;
  }
  auto sound = std::make_shared<Sound>();
  sound->name = std::move(name), sound->channels = int(mix.size());
  sound->samples.reserve(mix.size() * mix[0].size());
  for (size_t i = 0; i < mix[0].size(); ++i)
    for (const std::vector<float>& channel : mix)
      sound->samples.push_back(int16_t(std::clamp(channel[i], -1.0f, 1.0f) * 32767));
  return sound;
}

}  // namespace art::foley
