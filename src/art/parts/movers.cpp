/*
 * Writes positions and rotations straight to the component's own place. Most of the work happens
 * in per-frame updates: some build on the current rotation, others recompute the pose from stored
 * values and so overwrite changes made elsewhere. The random rotation is set once, and the bounce
 * is handed to an endless tween before the first frame.
 */
#include "art/parts/movers.h"

#include <cmath>

#include "engine/geometry/chance.h"
#include "engine/time/clock.h"
#include "engine/time/tween.h"

namespace art {

void RotateObject::EachFrame() {
  if (!useLateUpdate) Turn();
}
void RotateObject::EachFrameLate() {
  if (useLateUpdate) Turn();
}
void RotateObject::Turn() {
  const float step = rotationSpeed * Time().gameStep;
  if (!useRotateFunction)
    place.rotation = place.rotation * Rotation::About({0, 0, 1}, step);
  else if (useLocalSpace)
    place.rotation = place.rotation * Rotation::Angles(rotation * step);
  else {
    Place* const carrier = place.Parent()->AsPlace();
    const Rotation above = carrier ? carrier->World().rotation : Rotation();
    // Turns about the world's axes: the parent's rotation is applied, then the step, then the
    // parent's rotation is undone to get back to a local value. Without a parent place, the
    // identity stands in for it.
    place.rotation = above.Inverse() * Rotation::Angles(rotation * step) * above * place.rotation;
  }
}

void TransformRotator::EachFrame() {
  // Keeps its own running angles, since reading Euler angles back from a rotation can yield a
  // different triple for the same pose.
  angles += rotationSpeed * Time().gameStep;
  place.rotation = Rotation::Angles(angles);
}

void RandomRotationOnStart::BeforeFirstFrame() {
  core::Random chance;
  const auto pick = [&](Vec2 range) { return chance.Real(range.x, range.y); };
  place.rotation = Rotation::Angles({pick(xRange), pick(yRange), pick(zRange)});
}

void BouncingObject::BeforeFirstFrame() {
  // The direction's length counts as well: {0, 2, 0} with a height of 0.5 moves by 1.
  Play(ChangeBy(Ref<Place>(place), &Place::position, bounceDirection * bounceHeight, bounceTime)
           .Eased(Ease::InOutSine)
           .Loops(Forever, Loop::BackAndForth)
           .RealTime());
}

void FloatingObject::WhenCreated() {
  constexpr float QuarterTurn = 1.5707964f;
  startingPosition = place.position, startingRotation = place.rotation.Angles();
  // Shifts the phase by up to a quarter cycle so that neighbours don't swing in step.
  if (useRandomTimeOffset) timeOffset = chance.Real(0, QuarterTurn);
}
void FloatingObject::EachFrame() {
  const float swing = std::sin(float(Time().game) + timeOffset);
  // Height wins if both flags are set, so jitter needs useHeight switched off.
  if (useHeight)
    place.position = startingPosition + Vec3{0, heightMagnitude * swing * heightFrequency, 0};
  else if (useJitter)
    place.position = startingPosition + InSphere(chance) * jitterMagnitude;
  if (useRotate)
    place.rotation = Rotation::Angles(startingRotation + Vec3{0, rotationAngle * swing * rotationFrequency, 0});
}

void LookAtTransform::EachFrame() {
  if (targetTransform) place.LookAt(targetTransform->WorldPosition());
}

}  // namespace art
