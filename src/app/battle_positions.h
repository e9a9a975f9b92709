// Converts positions of a battle to points in the scene, and back. The battlefield lies flat, so its y is the scene's
// z. Only pictures and touches use this; a battle itself never sees a float.
#pragma once

#include "engine/geometry/geometry.h"
#include "lockstep/math/vectors.h"

inline engine::Vec3 ToVector3(lockstep::Vector2Fixed v) {
  return {static_cast<float>(v.X) / 1000, 0, static_cast<float>(v.Y) / 1000};
}

inline lockstep::Vector2Fixed ToVector2Fixed(engine::Vec3 v) { return {v.x, v.z}; }
