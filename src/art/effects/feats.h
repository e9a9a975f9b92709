// Effects of abilities that only one kind of unit has, such as breathing fire.
//
//   breath = StartFeat(dragon.object, Feat::FireBreath, {0, 2, 1}, side);   // follows the dragon and its facing
//   breath->End();
//   StartFeat(lane, Feat::HealWave, where, side, {.radius = 5});            // ends by itself
#pragma once

#include "art/effects/effect.h"

namespace art::effects {

enum class Feat {
  // One-shot effects. `radius` is how far they reach.
  HealWave,
  BlowWave,
  PullWave,
  ManaWave,
  SpiritWave,
  Eruption,
  Explosion,
  Impact,
  Slash,  // runs ahead
  Bell,
  Spears,
  EyePops,
  Rises,  // rises from the dead
  // These last until End(), or for `seconds`.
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

// On the lane, or attached to a body. `at` is relative to `on`.
Ref<Effect> StartFeat(Object& on, Feat feat, Vec3 at, int side, const FeatSettings& settings = {});
const char* NameOf(Feat feat);

}  // namespace art::effects
