// An arrow that flies along an arc and sticks in the ground. The path's points are relative to its own place.
#pragma once

#include "core/random.h"
#include "engine/object/place.h"

namespace art {

class ArrowStormArrow final : public Prop {
 public:
  float takeoffDelay = 0, flightDuration = 1;    // seconds
  Vec3 startPosition, arcPosition, endPosition;  // the arc bends toward arcPosition without reaching it
  float halfLength = 0.8f;
  float landingDuration = 0.25f, landedRotationOffset = 0.3f;

  void Initialize();  // call after setting the fields above; call again for another flight

 private:
  void EachFrame() override;
  void Fly();
  void Land();
  void Face(Vec3 point);
  Vec3 OnArc(float t) const;

  enum class State { Waiting, InFlight, Landing, Resting } state = State::Resting;
  float progress = 0;  // seconds since takeoff, then since landing
  Vec3 landedTarget, landedPosition;
  core::Random chance;
};

}  // namespace art
