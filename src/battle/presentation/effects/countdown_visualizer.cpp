/*
 * Plays a row of effects one by one as the elapsed fraction grows, and jitters a body around the
 * place where it stood at the first effect. Init must come first, since UpdateCountDown does
 * nothing while the countdown is inactive. UpdateCountDown sets the strength of the shake,
 * EachFrame applies it, and End puts the body back.
 */
#include "battle/presentation/effects/countdown_visualizer.h"

#include "engine/geometry/chance.h"

void CountdownVisualizer::Init() { effectsPlayed = 0, countdownActive = true, shakeMagnitude = 0; }

void CountdownVisualizer::UpdateCountDown(float elapsedTime) {
  const size_t count = countdownEffects.size();
  if (!countdownActive || count == 0) return;
  // This stops the effects but not the shake, which lasts until End.
  if (elapsedTime >= stopEffectThreshold) {
    for (const auto& effect : countdownEffects) effect->Stop();
    countdownActive = false;
  } else if (effectsPlayed < count && elapsedTime > float(effectsPlayed + 1) / float(count + 1)) {
    // By the first effect, the unit has finished arriving.
    if (effectsPlayed == 0 && shakeTransform) shakeStartPos = shakeTransform->position;
    // With four effects the thresholds are 0.2, 0.4, 0.6 and 0.8. One call starts at most one
    // effect, so after a long step the rest catch up in later calls.
    countdownEffects[effectsPlayed++]->Play();
    shakeMagnitude = maxShakeMagnitude * shakeCurve.At(elapsedTime);
  }
}

void CountdownVisualizer::EachFrame() {
  if (shakeMagnitude > 0 && shakeTransform)
    shakeTransform->position = shakeStartPos + InSphere(chance) * shakeMagnitude;
}

void CountdownVisualizer::End() {
  for (const auto& effect : countdownEffects) effect->Stop();
  // The position must be restored before the magnitude is cleared, because a magnitude above 0
  // tells that the start position was recorded.
  if (shakeMagnitude > 0 && shakeTransform) shakeTransform->position = shakeStartPos;
  countdownActive = false, shakeMagnitude = 0;
}

Ref<CountdownVisualizer> BuildCountdown(Site unit, Ref<Place> body, float radius, float height, Color light) {
  constexpr int Effects = 4;
  const Ref<CountdownVisualizer> countdown = unit.AddComponent<CountdownVisualizer>();
  countdown->shakeTransform = std::move(body);
  for (int i = 0; i < Effects; ++i) {  // each one higher than the last
    // Dividing by one more than the count keeps the effects off both the ground and the top: at
    // 0.2, 0.4, 0.6 and 0.8 of the height.
    auto at = unit.AddPlace<EffectPlayer>("Countdown", {{0, height * float(i + 1) / (Effects + 1), 0}});
    at->particleSystems = {at.AddComponent<Particles>(Emission{.loops = true,
                                                               .playsWhenActivated = false,
                                                               .rate = 7,
                                                               .from = Emission::From::Ring,
                                                               .radius = radius * 1.2f,
                                                               .life = {0.4f, 0.7f},
                                                               .speed = 0.2f,
                                                               .size = {0.45f, 0.75f},
                                                               .color = light,
                                                               .sizes = Curve::Line(1, 0),
                                                               .pull = {0, 3, 0},
                                                               .look = Emission::Look::Spark,
                                                               .most = 8})};
    const Ref<art::TrailEmitter> streaks = at.AddComponent<art::TrailEmitter>();
    streaks->trailTemplate = art::Streak(light, 0.5f);
    streaks->maxTrails = 3, streaks->trailsPerSecond = 4, streaks->shape = art::TrailEmitterShape::Hemisphere;
    streaks->radiusOffset = {radius * 1.8f, radius * 2.6f};
    at->trailEmitters = {streaks};
    countdown->countdownEffects.push_back(at);
  }
  return countdown;
}
