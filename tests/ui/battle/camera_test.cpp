/*
 * Drives the battle camera with a simulated finger and wheel and checks where it comes to rest.
 * Frames advance only when a test asks for them, so positions can be compared between exact
 * moments.
 */
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/kingdoms/lane_map.h"
#include "tests/ui/battle/duel.h"

namespace {

struct Lane : Duel {
  // The base class has built the battle by the time these members are set, so the camera already
  // exists.
  TolvarkCameraControl& eye = *TolvarkCameraControl::Seeing();
  Pointer& finger = engine.interface.pointer;
  float Z() const { return eye.place.position.z; }
  float GroundUnderFinger() const { return eye.theCamera->Through(finger.position).AtHeight(0)->z; }
};

TEST(BattleCamera, KeepsTheGroundUnderTheFingerAndGlidesOn) {
  Lane lane;
  lane.finger.Move({360, 900}), lane.Frame();
  const float grabbed = lane.GroundUnderFinger();
  lane.finger.Press({360, 900});  // and already moves on in the same frame
  // Nine steps, down to 540. The release at 500 is then one more movement, and the camera glides
  // on from there.
  for (float y = 860; y > 500; y -= 40) lane.finger.Move({360, y}), lane.Frame();
  EXPECT_NEAR(lane.GroundUnderFinger(), grabbed, 0.3f);
  const LaneMap& map = *KingdomMinimapVisualizer::Of(0)->map;
  const float released = lane.Z();
  lane.finger.Release({360, 500}), lane.Run(0.3);
  EXPECT_GT(lane.Z(), released + 2);
  EXPECT_TRUE(lane.Sees(map)) << "it appears while the camera moves";
  lane.finger.Press({360, 700}), lane.Frame();
  const float stopped = lane.Z();
  lane.Run(0.3);
  EXPECT_NEAR(lane.Z(), stopped, 0.01f) << "a touch ends it";
  lane.finger.Release({360, 700}), lane.Frame();
  for (int i = 0; i < 60; ++i) lane.finger.Wheel(1), lane.Run(0.1);
  lane.Run(3);
  EXPECT_FALSE(lane.Sees(map));
  // The y of the bounds limits the z of the camera, and sixty turns of the wheel are meant to
  // reach that limit.
  EXPECT_NEAR(lane.Z(), lane.eye.bounds.max.y, 0.1f);
}

TEST(BattleCamera, ShakesAndComesToRest) {
  Lane lane;
  TolvarkCameraControl::ShakeCameras(0.5f, 10, 1);
  lane.Run(0.2);
  EXPECT_GT(lane.eye.theCamera->jolt.Length(), 0);
  // At 0.7 seconds the shake of half a second is over, and the jolt has to be exactly zero, not
  // merely small.
  lane.Run(0.5);
  EXPECT_EQ(lane.eye.theCamera->jolt.Length(), 0);
}

}  // namespace
