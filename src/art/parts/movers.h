// Small components that move their own place in every frame.
#pragma once

#include "core/random.h"
#include "engine/object/place.h"

namespace art {

// Turns about its own z, or as `rotation` says.
class RotateObject final : public Prop {
 public:
  Vec3 rotation;            // degrees a second
  float rotationSpeed = 1;  // times the rotation; without it, degrees a second
  bool useRotateFunction = false, useLocalSpace = false;
  bool useLateUpdate = false;  // after others have placed it

 private:
  void EachFrame() override;
  void EachFrameLate() override;
  void Turn();
};

// Adds to each of its angles, degrees a second.
class TransformRotator final : public Prop {
 public:
  explicit TransformRotator(Vec3 rotationSpeed) : rotationSpeed(rotationSpeed), angles(place.rotation.Angles()) {}
  Vec3 rotationSpeed;

 private:
  void EachFrame() override;
  Vec3 angles;
};

// No two lie alike.
class RandomRotationOnStart final : public Prop {
 public:
  explicit RandomRotationOnStart(Vec2 xRange, Vec2 yRange, Vec2 zRange)
      : xRange(xRange), yRange(yRange), zRange(zRange) {}
  Vec2 xRange, yRange, zRange;  // degrees, from and to

 private:
  void BeforeFirstFrame() override;
};

// Rises and falls, or trembles, and rocks, about where it was built. One swing takes as long as a full turn of a sine.
class FloatingObject final : public Prop {
 public:
  bool useHeight = true;
  float heightMagnitude = 1, heightFrequency = 1;  // their product is how high; it is no faster for it
  bool useJitter = false;                          // in place of the height
  float jitterMagnitude = 0.1f;
  bool useRotate = true;
  float rotationAngle = 0, rotationFrequency = 0;
  bool useRandomTimeOffset = true;

 private:
  void WhenCreated() override;
  void EachFrame() override;
  Vec3 startingPosition, startingRotation;
  float timeOffset = 0;
  core::Random chance;
};

// To and fro between where it was built and so far from there, for ever.
class BouncingObject final : public Prop {
 public:
  BouncingObject(Vec3 bounceDirection, float bounceHeight, double bounceTime)
      : bounceDirection(bounceDirection), bounceHeight(bounceHeight), bounceTime(bounceTime) {}
  Vec3 bounceDirection;
  float bounceHeight;
  double bounceTime;  // one way of it, in seconds

 private:
  void BeforeFirstFrame() override;
};

class LookAtTransform final : public Prop {
 public:
  explicit LookAtTransform(Ref<Place> targetTransform = {}) : targetTransform(std::move(targetTransform)) {}
  Ref<Place> targetTransform;

 private:
  void EachFrame() override;
};

}  // namespace art
