/*
 * Acts at the end of a frame, on top of what the frame has set up. While the free camera is on,
 * its pose is kept here and written over that of the first camera.
 */
#include "devtools/debug_view.h"

#include <utility>

#include "engine/draw/figure.h"
#include "engine/ui/interface.h"

void DebugView::FrameEnds() {
  if (noSkin)
    for (Figure* figure : engine.Use<World>().figures) figure->pose.clear();
  Fly();
}

void DebugView::Fly() {
  const auto& cameras = engine.Use<World>().cameras;
  const Ref<Camera> wanted = freeCamera && !cameras.empty() ? Ref<Camera>(*cameras.front()) : Ref<Camera>();
  // Covers switching on, switching off and a change of the first camera: the old camera gets its
  // earlier pose back before the new one's is stored.
  if (wanted != flying) {
    if (flying) flying->place.SetWorld(before);
    flying = wanted;
    if (flying) before = now = flying->place.World();
  }
  if (!flying) return;

  constexpr float Speed = 25, Turn = 60;  // per second
  const float step = engine.clock.unscaledStep;
  // Gives one step forward or back, and 0 if both keys or neither are held.
  const auto way = [&](char more, char less) {
    const Keys& keys = engine.interface.keys;
    return float(keys.Held(Key::Letter, more) - keys.Held(Key::Letter, less)) * step;
  };
  const FreeCameraConfig& c = freeCameraConfig;
  // The turn on the left is about the vertical axis of the world, the one on the right about the
  // camera's own side axis, so the horizon does not tilt.
  now.rotation = Rotation::About({0, 1, 0}, way(c.rotateCamera2Key, c.rotateCamera1Key) * Turn) * now.rotation *
                 Rotation::About({1, 0, 0}, way(c.rotateCamera4Key, c.rotateCamera3Key) * Turn);
  // Being at right angles to the vertical, this direction is level, so moving ahead keeps the
  // height even when looking down.
  const Vec3 right = now.rotation * Vec3{1, 0, 0}, ahead = Cross(right, {0, 1, 0});
  now.position +=
      (right * way(c.moveCameraRightKey, c.moveCameraLeftKey) + ahead * way(c.moveCameraUpKey, c.moveCameraDownKey) +
       Vec3{0, 1, 0} * way(c.raiseCameraKey, c.lowerCameraKey)) *
      Speed;
  flying->place.SetWorld(now);
}
