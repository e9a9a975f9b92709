/*
 * Runs a pool of trails that travel between a random point and the emitter's centre. Play waits
 * for startDelay, then StartEmitter fills the pool if needed and starts a routine that wakes an
 * idle trail at every beat. A trail draws its lifetime and point from the emitter, moves and fades
 * by itself, and becomes idle again. Stopping the emitter therefore lets trails already under way
 * finish.
 */
#include "art/parts/trail_emitter.h"

#include <algorithm>
#include <cmath>

#include "core/log.h"
#include "engine/geometry/chance.h"

namespace art {

// ---- A single trail

void TrailEmitterTrail::Initialize(TrailEmitter& parent) {
  parentEmitter = Ref<TrailEmitter>(parent);
  trailRenderer = object.FindBelow<Trail>();
  // Remembered before any fading, so that later tints start from the original colour. The template
  // has to supply a Trail, as it is used without a check.
  trailBaseColor = trailRenderer->material.tint;
  trailRenderer->emitting = false;
}

void TrailEmitterTrail::Activate() {
  lifeTime = parentEmitter->DrawLifeTime(), lifeProgress = 0;
  emitPos = parentEmitter->GetEmissionPoint();
  place.position = moveOutward ? Vec3{} : emitPos;
  trailRenderer->material.tint = trailBaseColor;
  // Clearing after the jump to the new start, and before emitting, avoids a streak across the gap.
  trailRenderer->Clear();
  trailRenderer->emitting = active = true;
}
void TrailEmitterTrail::Deactivate() { trailRenderer->emitting = active = false; }

void TrailEmitterTrail::EachFrame() {
  if (!active) return;
  if (lifeProgress > lifeTime) return Deactivate();
  lifeProgress += Time().gameStep;
  const float t = Portion(lifeProgress, lifeTime);
  // Positions are relative to the centre. From {0, 0, 2} at t = 0.25, an inward trail is at 1.5;
  // an outward one is at 0.5.
  place.position = emitPos * (moveOutward ? t : 1 - t);
  trailRenderer->material.tint = trailBaseColor.WithAlpha(trailBaseColor.a * Clamp(fadeCurve.At(t), 0, 1));
}

// ---- The emitter

void TrailEmitter::BeforeFirstFrame() {
  Prepare();
  if (playOnStart) Play();
}

void TrailEmitter::Prepare() {
  // Both BeforeFirstFrame and StartEmitter come here, whichever is first; the flag keeps the pool
  // from being filled twice.
  if (std::exchange(prepared, true)) return;
  if (!trailTemplate) return core::LogWarning("TrailEmitter missing reference for trailTemplate");
  for (int i = 0; i < maxTrails; ++i) trails.push_back(object.Make(trailTemplate)), trails.back()->Initialize(*this);
}

void TrailEmitter::Play() {
  After(startDelay, [this] { StartEmitter(); });
}

void TrailEmitter::StartEmitter() {
  Prepare();
  if (trails.empty()) return;
  if (emitterLifeTime > 0) After(emitterLifeTime, [this] { Stop(); });
  // Must be set before the routine starts, since its loop tests it.
  emitterActive = true;
  Start(EmitTrails());
}

Routine TrailEmitter::EmitTrails() {
  while (emitterActive) {
    const auto idle = std::ranges::find_if(trails, [](const auto& trail) { return !trail->Active(); });
    // With no idle trail this beat is skipped. By default, 8 per second living up to 0.7 seconds
    // need about 6 of the 8 trails.
    if (idle != trails.end()) (*idle)->Activate();
    // A rate of 0 emits a single trail and avoids dividing by zero.
    if (trailsPerSecond <= 0) co_return;
    co_await Seconds(1 / trailsPerSecond);
  }
}

Vec3 TrailEmitter::GetEmissionPoint() {
  const float distance = chance.Real(radiusOffset.x, radiusOffset.y);
  if (shape == TrailEmitterShape::Line) return {0, 0, distance};
  Vec3 point = OnSphere(chance) * (distance * radiusScale);
  if (shape == TrailEmitterShape::Hemisphere) point.y = std::abs(point.y);
  // Flattening doesn't restore the distance, so points also fall inside the circle: {1.2, 1.6, 0}
  // at distance 2 becomes {1.2, 0, 0}.
  if (shape == TrailEmitterShape::Circle) point.y = 0;
  return point;
}

Template<TrailEmitterTrail> Streak(Color color, float width) {
  // Captures by value because the template is called after this function has returned.
  return [color, width](Site pool) {
    auto streak = pool.AddPlace<TrailEmitterTrail>("Streak", {});
    const Ref<Trail> trail = streak.AddComponent<Trail>();
    trail->seconds = 0.22f, trail->startWidth = width, trail->endWidth = 0, trail->material.glow = 0.8f;
    trail->colors = Gradient(color, color.WithAlpha(0));
    streak->fadeCurve = Curve::Line(0.3f, 1);
    return Ref<TrailEmitterTrail>(streak);
  };
}

}  // namespace art
