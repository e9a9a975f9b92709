/*
 * Writes single emission settings of the particles on the same object and starts them on request.
 * The base class finds the particles and turns off their automatic start, so that values can be
 * set before Play. The relative setters turn a factor into a value within a range and pass it to
 * the absolute ones. ParticleStopAfterDelay stands apart and merely schedules a stop.
 */
#include "art/parts/particle_modifiers.h"

#include <algorithm>

namespace art {
namespace {

// Factors outside 0 to 1 are clamped: in a range from 10 to 50, 0.25 gives 20 and 1.5 gives 50.
float Blend(Range range, float factor) { return Mix(range.least, range.most, Clamp(factor, 0, 1)); }

}  // namespace

ParticleModifier::ParticleModifier() : ps(object.Find<Particles>()) {
  if (ps) ps->emission.playsWhenActivated = false;
}
// When several modifiers adapt the same particles, pass playNow with the last change so that the
// others are already in place.
void ParticleModifier::Changed(bool playNow) const {
  if (ps && playNow) ps->Play();
}

void ParticleDelayModifier::SetParticleStartDelay(float delay, bool playNow) {
  if (ps) ps->emission.delay = delay;
  Changed(playNow);
}

void ParticleDurationModifier::SetParticleDuration(float duration, bool playNow) {
  // Uses the lifetime as it is now, so set that first. A duration of 2 with a longest life of 0.5
  // emits for 1.5 seconds; a negative result becomes 0.
  if (ps) ps->emission.duration = std::max(duration - (subtractLifetime ? ps->emission.life.most : 0), 0.0f);
  Changed(playNow);
}

void ParticleLifetimeModifier::SetParticleLifetime(float lifeTime, bool playNow) {
  if (ps) ps->emission.life = lifeTime;
  Changed(playNow);
}

void ParticleEmissionModifier::SetParticleEmissionRate(float emissionRate, bool playNow) {
  if (ps) ps->emission.rate = emissionRate;
  Changed(playNow);
}
void ParticleEmissionModifier::SetParticleEmissionRateRelative(float rateFactor, bool playNow) {
  SetParticleEmissionRate(Blend(emissionRateRange, rateFactor), playNow);
}

void ParticleStartSizeModifier::SetParticleStartSize(float startSize, bool playNow) {
  if (ps) ps->emission.size = startSize;
  Changed(playNow);
}
void ParticleStartSizeModifier::SetParticleStartSizeRelative(float sizeFactor, bool playNow) {
  SetParticleStartSize(Blend(startSizeRange, sizeFactor), playNow);
}

void ParticleStopAfterDelay::BeforeFirstFrame() {
  if (beginAutomatically) SetStopDelay(stopDelay);
}
void ParticleStopAfterDelay::SetStopDelay(float delay) {
  After(delay, [this] {
    // Looks the particles up when the delay ends, so they may be added or removed until then.
    if (const Ref<Particles> ps = object.Find<Particles>()) ps->Stop();
  });
}

}  // namespace art
