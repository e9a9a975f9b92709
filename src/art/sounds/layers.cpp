/*
 * Computes the samples of a single layer of a sound: struck objects, plucked strings, steady
 * tones, filtered noise and voices. Render sizes and clears the buffer, passes it to the generator
 * for the layer's kind, and finally to Shade, which applies fades, tremolo and darkening. The
 * generators share a fast sine, a filter that can be retuned while it runs, and a common pitch
 * curve. Randomness comes from dice seeded by the layer. Time, level and side are not read here,
 * which is what allows Lay to render layers that differ only in these once.
 */
#include "art/sounds/layers.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

namespace art::foley {
namespace {

// Pitch curves and filter settings need powers, tangents and roots, which would be costly for each
// sample. The phase still advances with every sample, so the waveform has no gaps between updates.
constexpr size_t Stride = 16;  // samples between updates of slowly changing values
// Must be a multiple of Hands::Count, as RenderStrike divides the partials into 12 / 4 = 3 groups.
// Materials with fewer partials leave the rest at 0.
constexpr size_t Modes = 12;

// How a material rings: its partials, as multiples of the lowest one, and the short noise of the impact. Without that
// noise, every material sounds like felt.
struct Nature {
  std::array<float, Modes> ratios, levels;
  struct {
    float ring;          // seconds until the lowest partial is 60 dB softer, at 440 Hz
    float dull;          // how much faster the high partials decay
    float touch, crisp;  // Hz and level of the impact noise
  } manner;
};
const Nature& NatureOf(Stuff stuff) {
  // Indexed by the value of Stuff, so the rows must keep the order of that enumeration.
  static const Nature all[] = {
      // Wood
      {{1, 2.76f, 5.40f, 8.93f, 13.3f, 1.02f}, {1, 0.50f, 0.30f, 0.18f, 0.1f, 0.3f}, {0.17f, 0.6f, 3100, 1.0f}},
      // Box
      {{1, 1.47f, 2.09f, 2.56f, 3.39f, 4.4f, 5.9f, 7.7f},
       {1, 0.7f, 0.5f, 0.4f, 0.3f, 0.22f, 0.15f, 0.1f},
       {0.12f, 0.45f, 1700, 0.6f}},
      // Clay
      {{1, 1.52f, 2.41f, 3.02f, 4.5f, 6.1f, 7.9f},
       {1, 0.5f, 0.45f, 0.3f, 0.22f, 0.15f, 0.1f},
       {0.24f, 0.5f, 3000, 1.0f}},
      // Stone
      {{1, 1.83f, 2.62f, 3.77f, 5.1f, 6.7f, 8.4f, 10.6f},
       {1, 0.8f, 0.7f, 0.6f, 0.45f, 0.35f, 0.25f, 0.18f},
       {0.09f, 0.25f, 2700, 1.5f}},
      // Bone
      {{1, 2.31f, 3.9f, 6.1f, 8.8f}, {1, 0.6f, 0.4f, 0.28f, 0.16f}, {0.10f, 0.45f, 3600, 1.0f}},
      // Skin
      {{1, 1.59f, 2.14f, 2.30f, 2.65f, 2.92f, 3.50f, 4.06f},
       {1, 0.6f, 0.4f, 0.3f, 0.25f, 0.2f, 0.15f, 0.1f},
       {0.34f, 0.7f, 2100, 0.8f}},
      // Tin
      {{1, 1.41f, 2.13f, 2.74f, 3.62f, 4.31f, 5.9f, 7.2f, 8.9f, 10.7f},
       {1, 0.8f, 0.7f, 0.6f, 0.5f, 0.42f, 0.35f, 0.28f, 0.2f, 0.14f},
       {0.40f, 0.25f, 5200, 0.9f}},
      // Brass
      {{1, 2.0f, 2.92f, 4.16f, 5.43f, 1.006f, 6.8f, 8.2f},
       {1, 0.5f, 0.4f, 0.3f, 0.2f, 0.4f, 0.14f, 0.1f},
       {1.1f, 0.35f, 5600, 0.6f}},
      // Bell
      {{0.5f, 1, 1.19f, 1.5f, 2, 2.67f, 3.0f, 1.003f, 4.1f, 5.4f, 6.8f, 8.3f},
       {0.4f, 1, 0.5f, 0.3f, 0.75f, 0.35f, 0.4f, 0.45f, 0.45f, 0.35f, 0.28f, 0.2f},
       {2.2f, 0.45f, 4800, 0.5f}},
      // Glass
      {{1, 2.32f, 4.25f, 6.63f, 1.004f, 9.4f}, {1, 0.32f, 0.18f, 0.1f, 0.4f, 0.06f}, {0.9f, 0.5f, 6800, 0.6f}},
  };
  return all[size_t(stuff)];
}

// The phase is a 32-bit integer, so that it wraps around by itself.
uint32_t StepOf(float hertz) { return uint32_t(int64_t(double(hertz) / Rate * 4294967296.0)); }
// The signed phase becomes x from -1 to 1; a parabola approximates the sine and the second line
// corrects its shape. A quarter turn gives x = 0.5 and exactly 1, an eighth gives 0.708 instead of
// 0.707.
inline float SineOf(uint32_t turn) {
  const float x = float(int32_t(turn)) * (1 / 2147483648.0f), y = 4 * x * (1 - std::abs(x));
  return y * (0.775f + 0.225f * std::abs(y));
}

// A low-pass and band-pass filter that stays stable while its frequency changes.
struct Filter {
  // The members one and two are the filter's memory; low and band hold the outputs of the latest
  // Run.
  float a1 = 0, a2 = 0, a3 = 0, damp = 1, one = 0, two = 0, low = 0, band = 0;
  // Leaves the memory alone, so it can be called in the middle of a sound. The clamp keeps the
  // tangent finite near half the sample rate, and turns a frequency of 0 into 20 Hz. A smaller
  // width gives a sharper resonance.
  void Set(float hertz, float width) {
    const float g = std::tan(Pi * std::clamp(hertz, 20.0f, Rate * 0.45f) / Rate);
    damp = width;
    a1 = 1 / (1 + g * (g + damp)), a2 = g * a1, a3 = g * a2;
  }
  void Run(float in) {
    const float rest = in - two;
    const float mid = a1 * one + a2 * rest, sum = two + a2 * one + a3 * rest;
    // Both results must be known before the memory changes, since each depends on the old values.
    // Multiplying by damp gives the band output a peak gain of 1 at any width.
    one = 2 * mid - one, two = 2 * sum - two;
    low = sum, band = mid * damp;
  }
};

// The factor per sample that reaches 0.001, or -60 dB, after the given time: 6.9078 is the natural
// logarithm of 1000.
float FadeFactor(float seconds) { return std::exp(-6.9078f / (seconds * Rate)); }

// An explicit fade takes precedence. Otherwise higher objects ring for less time: at 880 Hz, wood
// gets 0.17 * 0.5^0.6, about 0.11 seconds.
float RingOf(const Layer& l) {
  return l.fade > 0 ? l.fade : NatureOf(l.stuff).manner.ring * std::pow(440 / l.pitch, 0.6f);
}

// A strike ignores the layer's length and lasts as long as it rings, but at least 0.03 seconds, to
// leave room for the impact noise.
float LengthOf(const Layer& l) {
  if (l.kind == Layer::Kind::Strike) return std::max(RingOf(l), 0.03f);
  return l.length;
}

// Four decaying sine waves at a time, computed as rotating vectors.
struct Hands {
  static constexpr size_t Count = 4;
  // The vector (x, y) is the state of each wave; along and across are its rotation per sample,
  // with the decay already included. Decay therefore has to be set before Turn is called.
  alignas(16) std::array<float, Count> hertz{}, decay{}, along{}, across{}, x{}, y{};
  // Changes only the rotation and not the vector, so the pitch can slide without a jump in the
  // wave.
  void Turn(float factor) {
    for (size_t i = 0; i < Count; ++i) {
      const float angle = 2 * Pi * hertz[i] * factor / Rate;
      along[i] = decay[i] * std::cos(angle), across[i] = decay[i] * std::sin(angle);
    }
  }
  void AddTo(std::span<float> out) {
    alignas(16) std::array<float, Count> a = along, b = across, u = x, v = y;
    for (float& sample : out) {
      alignas(16) std::array<float, Count> next;
      // The new x goes into a separate array because the new y still needs the old one. The output
      // is y, which starts at 0, so a strike begins without a click.
      for (size_t i = 0; i < Count; ++i) next[i] = a[i] * u[i] - b[i] * v[i], v[i] = b[i] * u[i] + a[i] * v[i];
      u = next;
      sample += (v[0] + v[1]) + (v[2] + v[3]);
    }
    x = u, y = v;
  }
};

void RenderStrike(const Layer& l, std::span<float> out) {
  const Nature& nature = NatureOf(l.stuff);
  const float ring = RingOf(l), soft = (1 - l.bright) * 0.5f;
  std::array<Hands, Modes / Hands::Count> hands;
  size_t tones = 0;
  Dice dice{l.seed};
  for (size_t m = 0; m < Modes; ++m) {
    // Small random detuning, as no two objects are identical.
    const float uneven = m > 0 && l.seed != 1 ? 1 + 0.03f * dice.Next() : 1;
    const float ratio = nature.ratios[m] * uneven, hertz = l.pitch * ratio;
    // Skips unused entries, and partials close to half the sample rate, which would soon alias.
    if (ratio == 0 || hertz > Rate * 0.42f) continue;
    Hands& four = hands[tones / Hands::Count];
    // Counts only the partials that are kept, so the groups fill without gaps. The sixth one, for
    // example, goes to slot 1 of the second group.
    const size_t i = tones++ % Hands::Count;
    four.hertz[i] = hertz;
    // A dull strike weakens the high partials: at brightness 0, a ratio of 3 is multiplied by
    // exp(-1) = 0.37. At brightness 1, the material's levels remain as they are.
    four.x[i] = nature.levels[m] * std::exp(-(ratio - 1) * soft) * 0.6f;
    // High partials die away sooner. The lower limit of 0 matters for the bell, whose first ratio
    // is 0.5 and would otherwise ring longer than the strike.
    four.decay[i] = FadeFactor(ring / (1 + nature.manner.dull * std::max(ratio - 1, 0.0f)));
  }
  constexpr size_t Block = 64;
  for (size_t from = 0; from < out.size(); from += Block) {
    // The pitch moves quickly at first and then settles. With a slide of 0.5, the factor is
    // already about 0.52 halfway through.
    const float slid = l.slide == 1 ? 1 : 1 + (l.slide - 1) * (1 - std::exp(-6 * float(from) / float(out.size())));
    for (size_t h = 0; h * Hands::Count < tones; ++h) {
      // Needed once even without a slide, because the rotation is zero until then and the strike
      // would be silent.
      if (from == 0 || l.slide != 1) hands[h].Turn(slid);
      hands[h].AddTo(out.subspan(from, std::min(Block, out.size() - from)));
    }
  }
  // Small objects have a higher impact noise; soft materials a longer and less abrupt one.
  const float click = nature.manner.touch * std::pow(std::clamp(l.pitch / 600, 0.2f, 4.0f), 0.25f),
              over = FadeFactor(30 / click);
  float touch = 4.5f * l.bright * nature.manner.crisp, sudden = 0;
  Filter noise;
  noise.Set(click, 1.1f);
  for (size_t i = 0; i < out.size() && touch > 0.002f; ++i, touch *= over) {
    // Lets the noise set in over a few samples; the lower its frequency, the slower.
    sudden += (1 - sudden) * click / Rate;
    noise.Run(dice.Next() * touch * sudden);
    out[i] += noise.band;
  }
}

// Plucked string: a delay line that is low-pass filtered in each period.
void RenderPluck(const Layer& l, std::span<float> out) {
  const float period = Rate / l.pitch, damping = 0.5f - 0.35f * l.bright;
  // One trip round the loop must last a period, including the delays of the damping and the
  // all-pass filter. The whole samples go into the delay line and the all-pass supplies the rest.
  // For a period of 100.2 at full brightness, count is 99 and rest 1.05; without it, high notes
  // would be out of tune.
  const size_t count = size_t(std::max(period - damping - 0.3f, 4.0f));
  const float rest = period - damping - float(count), pass = (1 - rest) / (1 + rest);
  std::vector<float> string(count);
  // Limits the overtones to those that have at least 2.5 samples per cycle, which keeps them below
  // half the sample rate.
  const int overtones = std::clamp(int(period / 2.5f), 1, 6 + int(36 * l.bright));
  for (int h = 1; h <= overtones; ++h) {
    const float strength = std::sin(Pi * float(h) * 0.23f) / std::pow(float(h), 1.9f - l.bright) * 0.8f;
    // Each overtone completes a whole number of cycles in the line, so its end joins its
    // beginning. The product may overflow, which merely drops whole turns.
    for (size_t i = 0; i < count; ++i)
      string[i] += strength * SineOf(uint32_t(uint64_t(4294967296.0 * double(i) / double(count))) * uint32_t(h));
  }
  // The loss per trip round the loop, chosen so that the string is 60 dB softer after the fade
  // time, or after 2.5 seconds if none is given.
  const float feedback = std::pow(0.001f, period / (Rate * (l.fade > 0 ? l.fade : 2.5f)));
  float before = 0, in = 0, passed = 0;
  for (size_t i = 0, at = 0; i < out.size(); ++i, at = at + 1 == count ? 0 : at + 1) {
    // Averages neighbouring samples, which takes more from the high frequencies on each trip.
    // Bright strings have less damping and keep them longer.
    const float now = string[at], soft = feedback * ((1 - damping) * now + damping * before);
    before = now;
    passed = pass * soft + in - pass * passed;
    in = soft;
    string[at] = passed;
    out[i] = now;
  }
}

// Rounds the jumps of a waveform, which would otherwise cause aliasing.
float Rounded(float turn, float step) {
  if (turn < step) return -(1 - turn / step) * (1 - turn / step);
  if (turn > 1 - step) return (1 + (turn - 1) / step) * (1 + (turn - 1) / step);
  return 0;
}
float Wave(Shape shape, float turn, float step) {
  switch (shape) {
    case Shape::Sine:
      // The factor is the largest float below 2^32, so a turn just under 1 does not round up to a
      // full turn.
      return SineOf(uint32_t(int64_t(turn * 4294967040.0f)));
    case Shape::Triangle:
      return 1 - 4 * std::abs(turn - 0.5f);
    case Shape::Saw:
      // Right at the jump, the correction brings both sides to 0, so the wave passes through the
      // middle instead of leaping from 1 to -1.
      return 2 * turn - 1 - Rounded(turn, step);
    case Shape::Pulse: {
      // The phase counted from the falling edge at 0.7. The jumps measure 1.5 rather than the
      // saw's 2, hence the factor 0.75 on their rounding.
      const float later = turn < 0.7f ? turn + 0.3f : turn - 0.7f;
      return (turn < 0.7f ? 0.55f : -0.95f) + 0.75f * (Rounded(turn, step) - Rounded(later, step));
    }
  }
  return 0;
}

float PitchAt(const Layer& l, float part, float seconds) {
  // Slides by equal intervals in equal times: a slide of 2 has reached 1.41 times the pitch
  // halfway through.
  const float slid = l.slide == 1 ? l.pitch : l.pitch * std::pow(l.slide, part);
  if (l.wobble == 0) return slid;
  // Weak vibrato sets in gradually, as if played by hand.
  const float depth = l.wobble < 0.02f ? std::min(l.wobble, l.wobble * 3 * seconds) : l.wobble;
  return slid * (1 + depth * SineOf(StepOf(l.speed * seconds * Rate)));
}

void RenderTone(const Layer& l, std::span<float> out) {
  float turn = 0, twin = 0.37f, step = 0;
  for (size_t i = 0; i < out.size(); ++i) {
    if (i % Stride == 0)  // the average with its detuned copy is in tune
      step = PitchAt(l, float(i) / float(out.size()), float(i) / Rate) * (1 - 0.005f * l.rough) / Rate;
    out[i] = Wave(l.shape, turn, step) * 0.6f;
    turn += step, turn -= turn >= 1;
    if (l.rough == 0) continue;
    const float beside = step * (1 + 0.012f * l.rough);
    // 0.7 * 0.6 is also 0.42, so both copies are equally loud and beat against each other fully.
    out[i] = 0.7f * out[i] + 0.42f * Wave(l.shape, twin, beside);
    twin += beside, twin -= twin >= 1;
  }
}

void RenderAir(const Layer& l, std::span<float> out) {
  Dice dice{l.seed * 2654435761u + 7};
  Filter filter;
  float even = 0, grain = l.grains > 0 ? 0.0f : 1.0f;
  // Takes the dice to be spread evenly from -1 to 1, so that a burst starts with probability
  // grains / Rate per sample. Bursts are shorter the denser they are: 200 per second fade within
  // 0.02 seconds.
  const float chance = l.grains / Rate * 2 - 1,
              dying = FadeFactor(std::clamp(4 / std::max(l.grains, 1.0f), 0.004f, 0.05f));
  for (size_t i = 0; i < out.size(); ++i) {
    if (i % Stride == 0) {
      const float hertz = PitchAt(l, float(i) / float(out.size()), float(i) / Rate), width = 0.1f + 1.6f * l.bright;
      filter.Set(hertz, width);
      // Keeps the loudness independent of the bandwidth.
      even = std::min(0.32f / std::sqrt(1.57f * hertz * width / (Rate / 2)), 7.0f);
    }
    if (l.grains > 0) {
      // The maximum keeps a new, weaker burst from cutting off a stronger one that is still
      // fading.
      if (dice.Next() < chance) grain = std::max(grain, 1.1f + dice.Next());
      grain *= dying;
    }
    filter.Run(dice.Next() * grain);
    out[i] = filter.band * even;
  }
}

struct Vowel {
  std::array<float, 5> hertz, level;
};
Vowel VowelOf(char sound) {
  switch (sound) {
    case 'e':
      return {{530, 1840, 2480, 3450, 4300}, {1, 0.90f, 0.70f, 0.50f, 0.30f}};
    case 'i':
      return {{290, 2250, 2950, 3600, 4500}, {1, 1.10f, 1.00f, 0.70f, 0.35f}};
    case 'o':
      return {{500, 860, 2400, 3300, 4200}, {1, 0.70f, 0.30f, 0.26f, 0.15f}};
    case 'u':
      return {{310, 800, 2200, 3250, 4200}, {1, 0.50f, 0.20f, 0.18f, 0.10f}};
    case 'm':
      return {{260, 1050, 2100, 3100, 4100}, {1, 0.20f, 0.12f, 0.08f, 0.05f}};
    default:
      return {{740, 1150, 2500, 3400, 4300}, {1, 0.80f, 0.50f, 0.45f, 0.30f}};
  }
}

// A voice: pulses of air, filtered by formants that move from one vowel to another.
void RenderThroat(const Layer& l, std::span<float> out) {
  const Vowel first = VowelOf(l.vowel), last = VowelOf(l.lastVowel);
  std::array<Filter, 5> mouth;
  std::array<float, 5> level{};
  Dice dice{l.seed * 40503u + 11};
  const float effort = 1 + 0.7f * l.rough;  // a rough voice is also sharper
  float turn = 0, step = 0, uneven = 0, pulse = 1, soft = 0, breath = 3;
  for (size_t i = 0; i < out.size(); ++i) {
    if (i % Stride == 0) {
      const float part = float(i) / float(out.size());
      const float raised = 1 + 0.12f * SineOf(StepOf(part * Rate * 0.5f));  // the pitch rises before it falls
      step = PitchAt(l, part, float(i) / Rate) * (1 + uneven) * raised / Rate;
      for (size_t f = 0; f < mouth.size(); ++f) {
        // A larger size lowers the resonances without changing the pitch, as in a bigger body.
        const float hertz = (first.hertz[f] + (last.hertz[f] - first.hertz[f]) * part) / l.size;
        // The lowest resonance follows high voices upwards. Left below their pitch, it would have
        // little to amplify.
        mouth[f].Set(std::max(hertz, f == 0 ? l.pitch * l.slide * 0.9f : 0), f == 0 ? 0.16f : 0.11f);
        level[f] = (first.level[f] + (last.level[f] - first.level[f]) * part) * (f == 0 ? 1 : effort);
      }
      breath *= 0.96f;  // starts with an h
    }
    turn += step;
    if (turn >= 1) {
      turn -= 1;
      // Pitch and strength vary once per pulse rather than per sample, which makes the voice rough
      // instead of noisy.
      uneven = dice.Next() * (0.012f + 0.10f * l.rough);
      pulse = 1 - l.rough * (0.35f + 0.35f * dice.Next());
    }
    const float air = dice.Next() * (0.06f + 0.30f * l.rough) * (1 - turn + breath);
    soft += 0.75f * (Wave(Shape::Saw, turn, step) * pulse + air - soft);
    float sum = 0;
    for (size_t f = 0; f < mouth.size(); ++f) mouth[f].Run(soft), sum += mouth[f].band * level[f];
    out[i] = sum * 1.7f;
  }
}

// Common to all layers: fade in and out, decay, tremolo, and a low-pass filter.
void Shade(const Layer& l, std::span<float> out) {
  // These two already decay in their generators, so the fade must not be applied a second time.
  const bool natural = l.kind == Layer::Kind::Strike || l.kind == Layer::Kind::Pluck;
  const size_t attack = size_t(l.attack * Rate), count = out.size();
  const size_t release = std::min(count / 3 + 1, std::max<size_t>(size_t(0.012f * Rate), l.fade > 0 ? 0 : attack));
  // For noise, the power of the layers adds up, not their amplitude.
  const bool airy = l.kind == Layer::Kind::Air || l.kind == Layer::Kind::Grains;
  const float dying = l.fade > 0 && !natural ? FadeFactor(l.fade) : 1;
  const uint32_t step = StepOf(l.speed);
  uint32_t turn = 0;
  float strength = 1;
  Filter filter;
  filter.Set(l.dark, 1.3f);
  // Without these effects the samples before the release would be multiplied by 1, so the loop can
  // skip them. The release is at most count / 3 + 1, which fits because Render provides at least
  // 32 samples.
  const bool plain = attack == 0 && dying == 1 && l.dark == 0 && l.tremble == 0;  // most layers only need a soft end
  for (size_t i = plain ? count - release : 0; i < count; ++i) {
    if (l.bloom > 0 && i % Stride == 0) {
      // The filter opens and closes with the loudness: with a bloom of 0.5 and a loudness of 0.2,
      // the cutoff is 0.6 of its full value.
      const float loud = i < attack ? float(i) / float(attack) : strength;
      filter.Set(l.dark * (1 - l.bloom * (1 - loud)), 1.3f);
    }
    float s = out[i];
    if (l.dark > 0) filter.Run(s), s = filter.low;
    if (i < attack) {
      const float up = float(i) / float(attack);
      s *= airy ? std::sqrt(up) : up;
    } else {
      // The decay begins only after the attack, so a slow attack still reaches full strength.
      strength *= dying;
    }
    if (l.tremble > 0) s *= 1 - l.tremble * (0.5f + 0.5f * SineOf(turn)), turn += step;
    if (count - i < release) {
      const float down = float(count - i) / float(release);
      s *= airy ? std::sqrt(down) : down;
    }
    out[i] = s * strength;
  }
}

}  // namespace

void Render(const Layer& l, std::vector<float>& out) {
  // Clearing is necessary even for a reused buffer, as RenderStrike adds to what is there.
  out.assign(std::max<size_t>(size_t(LengthOf(l) * Rate), 32), 0);
  switch (l.kind) {
    case Layer::Kind::Strike:
      RenderStrike(l, out);
      break;
    case Layer::Kind::Pluck:
      RenderPluck(l, out);
      break;
    case Layer::Kind::Tone:
      RenderTone(l, out);
      break;
    case Layer::Kind::Air:
    // Both kinds share a generator, which decides by the number of grains and not by the kind.
    case Layer::Kind::Grains:
      RenderAir(l, out);
      break;
    case Layer::Kind::Throat:
      RenderThroat(l, out);
      break;
  }
  Shade(l, out);
}

}  // namespace art::foley
