// How sharp a window's picture is: the part of its pixels that are drawn, across and up. Changed at any time.
#pragma once

#include "engine/object/engine.h"

namespace engine {

struct Resolution final : Room {
  explicit Resolution(Engine&) {}
  float part = 1;
};

}  // namespace engine
