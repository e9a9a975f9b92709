/*
 * Waits for the fall to end in game time, then shakes the cameras once, if a shake was set, and
 * plays the impact sound.
 */
#include "battle/presentation/spells/fireball_descent_effect.h"

#include "app/sound/audio_manager.h"
#include "battle/presentation/camera/camera_control.h"

void FireballDescentEffect::BeforeFirstFrame() {
  fireballActive = true;
  fireballLandTime = Time().game + fireballFallDuration;
}

void FireballDescentEffect::EachFrame() {
  if (!fireballActive || Time().game <= fireballLandTime) return;
  fireballActive = false;
  if (cameraShakeDuration > 0)
    TolvarkCameraControl::ShakeCameras(cameraShakeDuration, cameraShakeSpeed, cameraShakeMagnitude);
  Tell(&AudioManager::PlayCardAudio, hitImpactAudioClip, ducksOthers);
}
