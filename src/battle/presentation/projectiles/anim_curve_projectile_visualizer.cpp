/*
 * Moves an effect in circles around the projectile it belongs to, at a radius read from a curve
 * over the remaining distance. BeginFlight must run at launch, since it measures the whole
 * distance that EachFrame divides by.
 */
#include "battle/presentation/projectiles/anim_curve_projectile_visualizer.h"

#include <algorithm>
#include <cmath>

#include "app/battle_positions.h"
#include "battle/presentation/projectiles/projectile_visualizers.h"
#include "battle/simulation/units/unit.h"

void AnimCurveProjectileVisualizer::BeginFlight() {
  initialRotation = chance.Real(0, 360);
  isCounterClockwise = chance.Chance(0.5f);
  startingDistance = DistanceFromTarget();
  previousPosition = place.WorldPosition();
}

float AnimCurveProjectileVisualizer::DistanceFromTarget() const {
  const battle::Projectile* shot = projectileVisualizer ? projectileVisualizer->projectile : nullptr;
  return shot ? (ToVector3(shot->targetUnit->Position) - projectileVisualizer->place.position).Length() : 0;
}

void AnimCurveProjectileVisualizer::EachFrame() {
  if (!projectileVisualizer || !projectileVisualizer->projectile) return;
  timePassed += Time().gameStep;
  // Runs from 1 at launch to 0 at the target: 5 left of 20 gives 0.25. The clamp matters when the
  // target moves away.
  const float left = startingDistance > 0 ? std::clamp(DistanceFromTarget() / startingDistance, 0.0f, 1.0f) : 0;
  const float away = maxDistanceFromCenter * centerDisplacementCurve.At(left);
  const float angle = initialRotation + timePassed * spinRate * (isCounterClockwise ? 1.0f : -1.0f);
  place.position = {away * std::cos(angle), away * std::sin(angle), 0};
  constexpr float LeastWay = 0.05f;
  const Vec3 now = place.WorldPosition(), way = now - previousPosition;
  if (!facesItsWay || way.Length() <= LeastWay) return;
  place.LookAt(now + way);
  // Renewed only after a turn, so that small steps add up until they exceed LeastWay.
  previousPosition = now;
}
