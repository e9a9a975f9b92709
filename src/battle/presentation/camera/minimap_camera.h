// The whole lane from above, in a narrow strip of the screen. Used when two players share a screen and there is no room
// for the map (kingdoms/lane_map.h).
#pragma once

#include "engine/draw/camera.h"

// Keeps the height of the camera's viewport at a fixed multiple of its width.
class MinimapCameraAspectControl final : public Component {
 public:
  float invertedAspectRatio = 7;

 private:
  void BeforeFirstFrame() override { EachFrame(); }
  void EachFrame() override;
};

// Oriented for this player, and showing only what this player may see. The lower left corner and the height are
// fractions of the screen.
Ref<Camera> BuildMinimapCamera(Site scene, int playerIndex, Vec2 corner, float height);
