// Debug views for any 3D scene: a free camera, and figures without animation, to measure what the animation costs.
#pragma once

#include "engine/draw/camera.h"

struct FreeCameraConfig {
  char moveCameraUpKey = 'I', moveCameraDownKey = 'K', moveCameraLeftKey = 'J', moveCameraRightKey = 'L';
  char raiseCameraKey = 'Y', lowerCameraKey = 'B';
  char rotateCamera1Key = 'U', rotateCamera2Key = 'O';  // to the left and right
  char rotateCamera3Key = 'T', rotateCamera4Key = 'V';  // up and down
};

class DebugView final : public Room {
 public:
  explicit DebugView(Engine& engine) : engine(engine) {}

  FreeCameraConfig freeCameraConfig;
  bool noSkin = false, freeCamera = false;

 private:
  void FrameEnds() override;  // after everything else that moves cameras
  void Fly();

  Engine& engine;
  Ref<Camera> flying;
  Pose before, now;
};
