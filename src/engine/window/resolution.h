// The resolution at which a window's picture is rendered, as a fraction of its size. It can be changed at any time.
#pragma once

#include "engine/object/engine.h"

namespace engine {

struct Resolution final : Room {
  explicit Resolution(Engine&) {}
  float part = 1;
};

}  // namespace engine
