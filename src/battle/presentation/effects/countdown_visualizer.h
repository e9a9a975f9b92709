// For a unit that is about to turn into others: effects start one after the other, evenly spread until that moment, and
// the body shakes more with each.
#pragma once

#include <vector>

#include "battle/presentation/lines/effect_player.h"
#include "core/random.h"

class CountdownVisualizer final : public Component {
 public:
  float stopEffectThreshold = 0.9f;  // fraction of the total time
  std::vector<Ref<EffectPlayer>> countdownEffects;
  Ref<Place> shakeTransform;
  float maxShakeMagnitude = 0.12f;
  Curve shakeCurve = Curve::Line(0, 1);

  void Init();
  void UpdateCountDown(float elapsedTime);  // 0..1
  void End();                               // stops the shaking

 private:
  void EachFrame() override;
  size_t effectsPlayed = 0;
  bool countdownActive = false;
  float shakeMagnitude = 0;
  Vec3 shakeStartPos;
  core::Random chance;
};

// Streaks and sparks that gather around a body of this size, in the team's light.
Ref<CountdownVisualizer> BuildCountdown(Site unit, Ref<Place> body, float radius, float height, Color light);
