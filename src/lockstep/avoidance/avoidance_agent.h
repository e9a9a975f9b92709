// Keeps moving objects apart: once a frame, an agent turns the velocity its owner prefers into one that avoids its
// close neighbours. Every neighbour forbids half of all velocities; a small linear program finds the allowed velocity
// nearest to the preferred one, or the least bad one. All in fixed-point.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "lockstep/math/vectors.h"

namespace lockstep {

class AvoidanceAgent;

struct AvoidanceNeighbor {
  int64_t squaredGap = 0;
  AvoidanceAgent* agent = nullptr;
};

using AcquireNeighbors = std::function<void(std::vector<AvoidanceNeighbor>& neighborList, int64_t squareRange)>;

namespace AvoidanceMath {
constexpr int64_t Determinate(Vector2Fixed a, Vector2Fixed b) { return (a.X * b.Y - a.Y * b.X) / 1000; }
}  // namespace AvoidanceMath

// The velocities to the left of the line are allowed: Determinate(direction, point - v) <= 0.
struct Line {
  Vector2Fixed point, direction;
};

// Shared by all agents of a battle. The lists are scratch space, so only one agent may compute at a time.
struct AvoidanceAgentParameters {
  std::vector<AvoidanceNeighbor> neighborList;
  std::vector<Line> orcaLines, program3Lines;
  int maxNeighbors = 10;  // 0 disables avoidance; there is no upper limit

  static constexpr int timeHorizonFixed = 10000;  // how far ahead agents look
  static constexpr int64_t neighborDistSquaredFixed = 1000;
  static constexpr int64_t lowerPriorityContribution = 900;  // this agent's share when avoiding one of lower priority
};

class AvoidanceAgent {
 public:
  explicit AvoidanceAgent(AvoidanceAgentParameters* parameters) : parameters(parameters) {}

  void SetParams(Vector2Fixed position, Vector2Fixed velocity, Vector2Fixed preferredVelocity, int64_t radius,
                 int maxSpeed, int agentPriority);
  void computeNewVelocity(int64_t elapsedMilliseconds, const AcquireNeighbors& acquireNeighbors);  // sets newVelocity_

  AvoidanceAgentParameters* parameters;
  Vector2Fixed prefVelocity_, position_, velocity_;  // per second
  int maxSpeedFixed = 0;
  int64_t radiusFixed = 0;
  bool immobile = false;
  int priority = 0;  // agents with a higher priority are not avoided
  Vector2Fixed newVelocity_;

  // For owners that collect neighbours themselves. Keeps the nearest ones sorted, and shrinks the range once the list
  // is full.
  void insertAvoidanceAgentNeighbor(AvoidanceAgent* agent, int64_t& rangeSq);

  // The steps of computeNewVelocity.
  void computeNeighbors(const AcquireNeighbors& acquireNeighbors);
  static bool linearProgram1(const std::vector<Line>& lines, size_t lineNo, int radius, Vector2Fixed optVelocity,
                             bool directionOpt, Vector2Fixed& result);
  static size_t linearProgram2(const std::vector<Line>& lines, int radius, Vector2Fixed optVelocity, bool directionOpt,
                               Vector2Fixed& result);  // the index of the first line that failed, or their count
  void linearProgram3(const std::vector<Line>& lines, size_t numObstLines, size_t beginLine, int radius,
                      Vector2Fixed& result);

 private:
  void AvoidNeighbor(const AvoidanceAgent& other, int64_t inverseTimeStep);
};

}  // namespace lockstep
