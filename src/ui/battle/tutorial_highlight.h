// A pulsing light over something that the tutorial wants the player to press.
#pragma once

#include "engine/ui/motions.h"

class TutorialHighlight final : public Widget {
 public:
  Ref<Fade> light;  // on the same object

  void Start() {
    Stop();
    pulse = Play(FadeTo(light, 0.5f, 0.5).Eased(Ease::InCubic).Loops(Forever, Loop::BackAndForth).RealTime());
  }
  void Stop() {
    pulse.Kill();
    light->alpha = 0;
  }

 private:
  void WhenCreated() override { light = object.AddComponent<Fade>(0.0f, false); }
  Tween pulse;
};
