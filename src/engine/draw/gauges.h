// Bars in the world that face the camera and show how much of something is left. They are drawn over all bodies.
#pragma once

#include <vector>

#include "engine/draw/world.h"

namespace engine {

class Gauges final : public Drawn {
 public:
  struct Bar {
    Vec3 at;  // the centre
    Vec2 size;
    float part;  // the filled fraction, from the left
    Color fill, plate;
    float border;
    bool pointed;  // whether the right end is pointed; other ends are round
  };
  std::vector<Bar> bars;  // later ones are drawn over earlier ones

 private:
  void WhenActivated() override { Enter(world.gauges, *this); }
  void WhenDeactivated() override { Leave(world.gauges, *this); }
};

}  // namespace engine
