// Lets a projectile spiral around its path.
#pragma once

#include "core/random.h"
#include "engine/object/place.h"
#include "engine/time/easing.h"

class ProjectileVisualizer;

class AnimCurveProjectileVisualizer final : public Prop {
 public:
  Ref<ProjectileVisualizer> projectileVisualizer;
  Curve centerDisplacementCurve;  // over the remaining fraction of the path
  float spinRate = 9;             // radians per second
  float maxDistanceFromCenter = 1;
  bool facesItsWay = true;

  void BeginFlight();

 private:
  void EachFrame() override;
  float DistanceFromTarget() const;

  Vec3 previousPosition;
  float startingDistance = 0, initialRotation = 0, timePassed = 0;
  bool isCounterClockwise = false;
  core::Random chance;
};
