/*
 * Play waits for startDelay and then starts all parts in the same call, so that they stay in step;
 * Stop ends them at once.
 */
#include "battle/presentation/lines/effect_player.h"

void EffectPlayer::BeforeFirstFrame() {
  if (playOnStart) Play();
}

void EffectPlayer::Play() {
  After(startDelay, [this] { StartAll(); });
}

void EffectPlayer::StartAll() {
  for (const auto& particles : particleSystems) particles->Play();
  for (const auto& scroller : textureScrollers) scroller->Play();
  for (const auto& emitter : trailEmitters) emitter->Play();
  for (const auto& line : targetedLineRenderers) {
    // The shared target and radius replace the beam's own. A beam with neither this target nor a
    // fixed end point is not started.
    if (targetTransform) line->target = targetTransform, line->endPointOffset = targetRadius;
    if (targetTransform || line->useFixedEndPoint) line->Play();
  }
}

void EffectPlayer::Stop() {
  for (const auto& particles : particleSystems) particles->Stop();
  for (const auto& scroller : textureScrollers) scroller->Stop();
  for (const auto& emitter : trailEmitters) emitter->Stop();
  if (!targetTransform) return;
  for (const auto& line : targetedLineRenderers) line->Stop();
}
