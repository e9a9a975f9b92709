// Placed next to particles, these let a battle adapt an effect to its numbers - how long, how many, how large - without
// knowing how the effect is built. Without particles they accept every call and do nothing.
//
//   for (const auto& part : storm->object.FindAllBelow<art::ParticleDurationModifier>())
//     part->SetParticleDuration(seconds, true);
#pragma once

#include "engine/draw/particles.h"

namespace art {

class ParticleModifier : public Component {
 protected:
  ParticleModifier();  // stops its particles from starting by themselves
  void Changed(bool playNow) const;
  Ref<Particles> ps;
};

class ParticleDelayModifier final : public ParticleModifier {
 public:
  void SetParticleStartDelay(float delay, bool playNow);
};

class ParticleDurationModifier final : public ParticleModifier {
 public:
  explicit ParticleDurationModifier(bool subtractLifetime = false) : subtractLifetime(subtractLifetime) {}
  bool subtractLifetime;  // makes the last particles disappear when the duration ends
  void SetParticleDuration(float duration, bool playNow);
};

class ParticleLifetimeModifier final : public ParticleModifier {
 public:
  void SetParticleLifetime(float lifeTime, bool playNow);
};

// These two modifiers take factors from 0 to 1.
class ParticleEmissionModifier final : public ParticleModifier {
 public:
  explicit ParticleEmissionModifier(Range emissionRateRange = {}) : emissionRateRange(emissionRateRange) {}
  Range emissionRateRange;
  void SetParticleEmissionRate(float emissionRate, bool playNow);  // particles per second
  void SetParticleEmissionRateRelative(float rateFactor, bool playNow);
};

class ParticleStartSizeModifier final : public ParticleModifier {
 public:
  explicit ParticleStartSizeModifier(Range startSizeRange = {}) : startSizeRange(startSizeRange) {}
  Range startSizeRange;
  void SetParticleStartSize(float startSize, bool playNow);
  void SetParticleStartSizeRelative(float sizeFactor, bool playNow);
};

// Stops the emission; existing particles live on.
class ParticleStopAfterDelay final : public Component {
 public:
  bool beginAutomatically = false;
  float stopDelay = 0;
  void SetStopDelay(float delay);

 private:
  void BeforeFirstFrame() override;
};

}  // namespace art
