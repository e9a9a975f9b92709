// What single units do besides ordinary attacks: breathe fire, whirl about, ring bells, ride on clouds.
//
//   breath = StartFeat(dragon.object, Feat::FireBreath, {0, 2, 1}, side);   // follows the dragon and its gaze
//   breath->End();
//   StartFeat(lane, Feat::HealWave, where, side, {.radius = 5});            // ends by itself
#pragma once

#include "art/effects/effect.h"

namespace art::effects {

enum class Feat {
  // Over at once. `radius` is how far they reach.
  HealWave,
  BlowWave,
  PullWave,
  ManaWave,
  SpiritWave,
  Eruption,
  Explosion,
  Impact,
  Slash,  // ahead
  Bell,
  Spears,
  EyePops,
  Rises,  // from the dead
  // Until End(), or for `seconds`.
  FrostBreath,
  FireBreath,
  Whirl,
  Cloud,
  Fuse,
  Rocket,
  WildRocket,
  Dust,
  HealGlow,
  ManaStorm,
  ManaPatch,
  Shock,  // runs along the ground
  Corruption,
  Count
};

struct FeatSettings {
  float radius = 2;
  float seconds = Always;
};

// On the lane, or on a body that carries it along. `at` is within that.
Ref<Effect> StartFeat(Object& on, Feat feat, Vec3 at, int side, const FeatSettings& settings = {});
const char* NameOf(Feat feat);

}  // namespace art::effects
