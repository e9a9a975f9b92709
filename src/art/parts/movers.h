// Small components that move their own place each frame.
#pragma once

#include "core/random.h"
#include "engine/object/place.h"

namespace art {

// Turns about its own z axis, or about `rotation`.
class RotateObject final : public Prop {
 public:
  Vec3 rotation;            // degrees per second
  float rotationSpeed = 1;  // a factor of `rotation`; without it, degrees per second
  bool useRotateFunction = false, useLocalSpace = false;
  bool useLateUpdate = false;  // after other components have moved it

 private:
  void EachFrame() override;
  void EachFrameLate() override;
  void Turn();
};

// Adds to each Euler angle, in degrees per second.
class TransformRotator final : public Prop {
 public:
  explicit TransformRotator(Vec3 rotationSpeed) : rotationSpeed(rotationSpeed), angles(place.rotation.Angles()) {}
  Vec3 rotationSpeed;

 private:
  void EachFrame() override;
  Vec3 angles;
};

// Starts with a random rotation.
class RandomRotationOnStart final : public Prop {
 public:
  explicit RandomRotationOnStart(Vec2 xRange, Vec2 yRange, Vec2 zRange)
      : xRange(xRange), yRange(yRange), zRange(zRange) {}
  Vec2 xRange, yRange, zRange;  // degrees, from and to

 private:
  void BeforeFirstFrame() override;
};

// Bobs or jitters, and rocks, around its initial position. One cycle takes 2 pi seconds.
class FloatingObject final : public Prop {
 public:
  bool useHeight = true;
  // The amplitude is their product; the frequency does not change the speed.
  float heightMagnitude = 1, heightFrequency = 1;
  bool useJitter = false;  // instead of the height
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

// Moves back and forth between its initial position and a point at a given distance, forever.
class BouncingObject final : public Prop {
 public:
  BouncingObject(Vec3 bounceDirection, float bounceHeight, double bounceTime)
      : bounceDirection(bounceDirection), bounceHeight(bounceHeight), bounceTime(bounceTime) {}
  Vec3 bounceDirection;
  float bounceHeight;
  double bounceTime;  // seconds for one way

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
