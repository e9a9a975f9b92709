// The whole lane from above, in a narrow strip of the screen. Used when two players share a screen and there is no room
// for the map (kingdoms/lane_map.h).
#pragma once

#include "engine/draw/camera.h"

// Keeps the strip of the camera on its object so many times as high as it is wide.
class MinimapCameraAspectControl final : public Component {
 public:
  float invertedAspectRatio = 7;

 private:
  void BeforeFirstFrame() override { EachFrame(); }
  void EachFrame() override;
};

// Turned the way this player looks, showing only what this player may see. Its lower left corner and height are
// fractions of the screen.
Ref<Camera> BuildMinimapCamera(Site scene, int playerIndex, Vec2 corner, float height);
