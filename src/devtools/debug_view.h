// What developers may change about any picture of the world: an eye that flies where they like, and bodies that stand
// still as they were put together, which tells what their moves cost.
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
  void FrameEnds() override;  // when whoever else moves them has done so
  void Fly();

  Engine& engine;
  Ref<Camera> flying;
  Pose before, now;
};
