// Renders one layer of a sound to samples.
#pragma once

#include <cstdint>
#include <numbers>
#include <vector>

#include "art/sounds/mix.h"

namespace art::foley {

constexpr float Rate = Sound::Rate, Pi = std::numbers::pi_v<float>;

struct Dice {
  uint32_t state;
  float Next() {  // -1 to 1
    state = state * 1664525u + 1013904223u;
    return float(int32_t(state)) * (1 / 2147483648.0f);
  }
};

void Render(const Layer& layer, std::vector<float>& out);

}  // namespace art::foley
