/*
 * Builds a camera that looks straight down on the lane from high above, and refits the width of
 * its picture to the screen in each frame.
 */
#include "battle/presentation/camera/minimap_camera.h"

#include "battle/presentation/camera/camera_control.h"
#include "engine/ui/interface.h"

void MinimapCameraAspectControl::EachFrame() {
  const Ref<Camera> camera = object.Find<Camera>();
  const Vec2 screen = engine.interface.screen.size;
  Box& part = camera->part;
  // On a 1920 by 1080 screen, a strip 0.7 high has 756 pixels; a seventh is 108, or 0.056 of the
  // width.
  part.max.x = part.min.x + part.Size().y * screen.y / invertedAspectRatio / screen.x;
}

Ref<Camera> BuildMinimapCamera(Site scene, int playerIndex, Vec2 corner, float height) {
  constexpr float Above = 130, FromEndToEnd = 64;  // degrees
  const Vec3 ahead{0, 0, playerIndex == 0 ? 1.0f : -1.0f};
  auto camera = scene.AddPlace<Camera>("Minimap", {{0, Above, 0}, Rotation::Looking({0, -1, 0}, ahead)});
  camera->fieldOfView = FromEndToEnd;
  camera->part = {corner, corner + Vec2{0, height}};
  camera->See(TolvarkCameraControl::OwnLayer(playerIndex));
  camera.AddComponent<MinimapCameraAspectControl>();
  return camera;
}
