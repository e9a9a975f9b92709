// The resolution of a window's picture, as a fraction of its pixels in each direction. It can be changed at any time.
#pragma once

#include "engine/object/engine.h"

namespace engine {

struct Resolution final : Room {
  explicit Resolution(Engine&) {}
  float part = 1;
};

}  // namespace engine
