// Something that is dragged by a finger. It floats a little above the finger, so that it can be seen, reports where it
// is, and disappears when released.
#pragma once

#include <algorithm>

#include "engine/time/clock.h"
#include "engine/ui/pointer.h"
#include "engine/ui/rect.h"

class UIDraggable final : public Widget, public IDraggable {
 public:
  Vec2 dragAnchor{0, 60};      // from the finger, in units of the canvas
  Event<Vec2> moved, dropped;  // its middle, in screen pixels

  void DragBegan(const Touch& touch) override { Dragged(touch); }
  void Dragged(const Touch& touch) override { moved.Raise(Follow(touch)); }
  void DragEnded(const Touch& touch) override {
    dropped.Raise(Follow(touch));
    object.Destroy();
  }

 private:
  Vec2 Follow(const Touch& touch) {
    const float unit = rect.ParentRect()->ToScreen().up.y;
    const Vec2 middle = touch.position + dragAnchor * unit;
    lean = Clamp(lean - (middle.x - rect.ScreenPosition().x) / unit * 0.5f, -MostLean, MostLean);
    rect.SetScreenPosition(middle);
    return middle;
  }
  void EachFrame() override {
    lean -= lean * std::min(1.0f, 9 * Time().unscaledStep);
    rect.angle = lean;
  }
  static constexpr float MostLean = 14;  // degrees
  float lean = 0;                        // as if it were hanging from the finger
};
