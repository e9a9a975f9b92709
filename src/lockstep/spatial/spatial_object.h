// An object of the spatial grid: a circle with flags, and the agent that lets others avoid it.
#pragma once

#include <cstdint>

#include "lockstep/avoidance/avoidance_agent.h"

namespace lockstep {

class GameUnit;

// The owner moves the object by writing the fields; queries only read it, through the operations.
class ISpatialObject {
 public:
  Vector2Fixed Position;
  int64_t RadiusFixed = 0;
  int gameUnitObjectFlags = 0;
  AvoidanceAgent avoidanceAgent;

  explicit ISpatialObject(AvoidanceAgentParameters* parameters, GameUnit* unit = nullptr)
      : avoidanceAgent(parameters), unit(unit) {}
  virtual ~ISpatialObject() = default;

  int64_t spRadius() const { return RadiusFixed; }
  const Vector2Fixed& spPosition() const { return Position; }
  AvoidanceAgent* spAvoidanceAgent() { return &avoidanceAgent; }
  int objectFlags() const { return gameUnitObjectFlags; }
  GameUnit* AsGameUnit() const { return unit; }  // null if this is not a unit

 private:
  GameUnit* unit;
};

}  // namespace lockstep
