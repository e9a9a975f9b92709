// Added to the picture of something that falls from the sky: plays the impact sound, and shakes the ground.
#pragma once

#include "engine/object/component.h"
#include "engine/sound/sound.h"

class FireballDescentEffect final : public Component {
 public:
  float fireballFallDuration = 1;  // seconds
  float cameraShakeDuration = 0, cameraShakeSpeed = 0, cameraShakeMagnitude = 0;
  SoundRef hitImpactAudioClip;
  bool ducksOthers = true;

 private:
  void BeforeFirstFrame() override;
  void EachFrame() override;
  double fireballLandTime = 0;
  bool fireballActive = false;
};
