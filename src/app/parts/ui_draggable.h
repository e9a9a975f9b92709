// What is carried under the finger. It floats a little above it, where it can be seen, tells where it is, and is gone
// once it is let go.
#pragma once

#include "engine/ui/pointer.h"
#include "engine/ui/rect.h"

class UIDraggable final : public Widget, public IDraggable {
 public:
  Vec2 dragAnchor{0, 60};      // from the finger, in units of the canvas
  Event<Vec2> moved, dropped;  // screen pixels: its middle

  void DragBegan(const Touch& touch) override { Dragged(touch); }
  void Dragged(const Touch& touch) override { moved.Raise(Follow(touch)); }
  void DragEnded(const Touch& touch) override {
    dropped.Raise(Follow(touch));
    object.Destroy();
  }

 private:
  Vec2 Follow(const Touch& touch) {
    const Vec2 middle = touch.position + dragAnchor * rect.ParentRect()->ToScreen().up.y;
    rect.SetScreenPosition(middle);
    return middle;
  }
};
