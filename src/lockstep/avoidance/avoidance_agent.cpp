/*
 * Finds a velocity that keeps an agent clear of its neighbours, in integers where 1000 stands for
 * one. After SetParams, computeNewVelocity collects neighbours, lets AvoidNeighbor turn those it
 * must heed into half-planes, and solves them with linearProgram2, or with linearProgram3 if they
 * contradict each other. An agent reads the position and velocity of its neighbours, so set the
 * params of all agents before the first one computes. The result goes to newVelocity_, which the
 * calculation for other agents does not read, so their order does not affect it.
 */
#include "lockstep/avoidance/avoidance_agent.h"

#include <algorithm>

namespace lockstep {

using AvoidanceMath::Determinate;

void AvoidanceAgent::SetParams(Vector2Fixed position, Vector2Fixed velocity, Vector2Fixed preferredVelocity,
                               int64_t radius, int maxSpeed, int agentPriority) {
  // An agent that cannot move gets zero velocities whatever the caller passes, so its neighbours
  // reckon with a standing obstacle.
  immobile = maxSpeed == 0;
  position_ = position;
  velocity_ = immobile ? Vector2Fixed::Zero : velocity;
  prefVelocity_ = immobile ? Vector2Fixed::Zero : preferredVelocity;
  radiusFixed = radius;
  maxSpeedFixed = maxSpeed;
  priority = agentPriority;
}

void AvoidanceAgent::computeNeighbors(const AcquireNeighbors& acquireNeighbors) {
  // The shared list still holds what the previous agent found. With maxNeighbors at 0 it stays
  // empty, and the agent gets its preferred velocity, capped at its top speed.
  parameters->neighborList.clear();
  if (parameters->maxNeighbors > 0) acquireNeighbors(parameters->neighborList, parameters->neighborDistSquaredFixed);
}

void AvoidanceAgent::insertAvoidanceAgentNeighbor(AvoidanceAgent* agent, int64_t& rangeSq) {
  const int64_t distanceSquared = (position_ - agent->position_).LengthSquared();
  if (agent == this || distanceSquared >= rangeSq) return;
  std::vector<AvoidanceNeighbor>& neighbors = parameters->neighborList;
  const auto mostNeighbors = static_cast<size_t>(std::max(parameters->maxNeighbors, 0));
  // With room for 2 and gaps of 100 and 400 held, the range is 400. A gap of 250 goes between
  // them, 400 drops out and the range becomes 250. This needs the same rangeSq to be passed for
  // all candidates.
  const auto place = std::ranges::upper_bound(neighbors, distanceSquared, {}, &AvoidanceNeighbor::squaredGap);
  neighbors.insert(place, {distanceSquared, agent});
  if (neighbors.size() > mostNeighbors) neighbors.pop_back();
  if (neighbors.size() == mostNeighbors && !neighbors.empty()) rangeSq = neighbors.back().squaredGap;
}

void AvoidanceAgent::computeNewVelocity(int64_t elapsedMilliseconds, const AcquireNeighbors& acquireNeighbors) {
  if (immobile) {
    newVelocity_ = Vector2Fixed::Zero;
    return;
  }
  computeNeighbors(acquireNeighbors);
  std::vector<Line>& orcaLines = parameters->orcaLines;
  orcaLines.clear();
  // Frames per second, in thousandths: 50 ms give 20000.
  const int64_t inverseTimeStep = Div(1000000, elapsedMilliseconds);
  // Of two moving agents with priorities 2 and 1, only the one with 2 gives way; equals both do.
  for (const AvoidanceNeighbor& neighbor : parameters->neighborList)
    if (neighbor.agent != this && neighbor.agent->priority <= priority) AvoidNeighbor(*neighbor.agent, inverseTimeStep);

  const size_t lineFail = linearProgram2(orcaLines, maxSpeedFixed, prefVelocity_, false, newVelocity_);
  // The 0 means that no line is binding, so any of them may be broken to find a compromise.
  if (lineFail < orcaLines.size()) linearProgram3(orcaLines, 0, lineFail, maxSpeedFixed, newVelocity_);
}

// Adds the half-plane of velocities that avoid the other agent within the time horizon. If the two already overlap, the
// half-plane separates them within this frame.
void AvoidanceAgent::AvoidNeighbor(const AvoidanceAgent& other, int64_t inverseTimeStep) {
  const Vector2Fixed relativePosition = other.position_ - position_, relativeVelocity = velocity_ - other.velocity_;
  const int64_t distanceSquared = relativePosition.LengthSquared();
  const int64_t combinedRadius = radiusFixed + other.radiusFixed;
  const int64_t combinedRadiusSquared = combinedRadius * combinedRadius / 1000;
  const int64_t horizon = parameters->timeHorizonFixed;

  Line line;
  Vector2Fixed correction;
  if (distanceSquared > combinedRadiusSquared) {
    const Vector2Fixed w = relativeVelocity - relativePosition / horizon;
    const int64_t lengthSquared = w.LengthSquared(), dot1 = w * relativePosition;
    // The forbidden relative velocities form a cone with a rounded tip. Here the nearest edge is
    // the tip, a circle around relativePosition / horizon; otherwise it is one of the two legs.
    if (dot1 < 0 && lengthSquared * combinedRadiusSquared / 1000 < dot1 * dot1 / 1000) {
      const int64_t length = ISqrtFixed(lengthSquared);
      if (length == 0) return;
      const Vector2Fixed unitW = w / length;
      line.direction = {unitW.Y, -unitW.X};
      // A combined radius of 1000 and a horizon of 10000 give a circle of 100, so a w of length 40
      // needs 60 more. If w is longer than 100, the correction is negative and leads back to the
      // edge.
      correction = unitW * (Div(combinedRadius * 1000, horizon) - length);
    } else {
      // By Pythagoras, a distance of 5 and a combined radius of 3 give a leg of 4. For an offset
      // of (5, 0), the left leg then points along (20, 15) / 25 = (0.8, 0.6). The right leg is
      // reversed, so that the allowed side is on the left of both.
      const int64_t leg = ISqrtFixed(distanceSquared - combinedRadiusSquared);
      const auto [x, y] = relativePosition;
      const Vector2Fixed along =
          Determinate(relativePosition, w) > 0
              ? Vector2Fixed(x * leg / 1000 - y * combinedRadius / 1000, x * combinedRadius / 1000 + y * leg / 1000)
              : -Vector2Fixed(x * leg / 1000 + y * combinedRadius / 1000,
                              y * leg / 1000 + Negate(combinedRadius * x) / 1000);
      line.direction = along / distanceSquared;
      correction = line.direction * (relativeVelocity * line.direction) - relativeVelocity;
    }
  } else {
    const Vector2Fixed w = relativeVelocity - relativePosition * inverseTimeStep;
    const int64_t length = w.Length();
    if (length == 0) return;
    const Vector2Fixed unitW = w.Normalized();
    line.direction = {unitW.Y, -unitW.X};
    correction = unitW * (combinedRadius * inverseTimeStep / 1000 - length);
  }

  // An immobile agent cannot do its part, so this one takes the whole correction. Equals take half
  // each.
  const int64_t share = other.immobile ? 1000 : other.priority < priority ? parameters->lowerPriorityContribution : 500;
  line.point = velocity_ + correction * share;
  parameters->orcaLines.push_back(line);
}

// Speeds are squared in 32 bits, and the length of the point is subtracted instead of its square. Battles are balanced
// with these results, so keep both.
bool AvoidanceAgent::linearProgram1(const std::vector<Line>& lines, size_t lineNo, int radius, Vector2Fixed optVelocity,
                                    bool directionOpt, Vector2Fixed& result) {
  const Line& line = lines[lineNo];
  const int64_t dot = line.point * line.direction;
  const int64_t discriminant = dot * dot / 1000 + radius * radius / 1000 - line.point.Length();
  if (discriminant < 0) return false;
  const int64_t root = ISqrtFixed(discriminant);
  // Velocities on the line are point + direction * t. These bounds hold the allowed range of t,
  // and each earlier line can only narrow it.
  int64_t tLeft = Negate(dot) - root, tRight = root - dot;
  for (size_t i = 0; i < lineNo; ++i) {
    const int64_t denominator = Determinate(line.direction, lines[i].direction);
    const int64_t numerator = Determinate(lines[i].direction, line.point - lines[i].point);
    if (Abs(denominator) < 2) {  // parallel
      // A parallel line forbids either all of this line or nothing of it.
      if (numerator < 0) return false;
      continue;
    }
    const int64_t t = Div(numerator * 1000, denominator);
    if (denominator >= 0) {
      tRight = Min(tRight, t);
    } else {
      tLeft = Max(tLeft, t);
    }
    if (tLeft > tRight) return false;
  }
  if (directionOpt) {
    // optVelocity is only a direction here, so the end of the range that lies farthest along it
    // wins.
    result = line.point + line.direction * (optVelocity * line.direction > 0 ? tRight : tLeft);
  } else {
    const int64_t t = line.direction * (optVelocity - line.point);
    result = line.point + line.direction * (t < tLeft ? tLeft : t > tRight ? tRight : t);
  }
  return true;
}

size_t AvoidanceAgent::linearProgram2(const std::vector<Line>& lines, int radius, Vector2Fixed optVelocity,
                                      bool directionOpt, Vector2Fixed& result) {
  if (directionOpt) {
    result = optVelocity * radius;
  } else if (optVelocity.LengthSquared() > radius * radius / 1000) {
    result = optVelocity.Normalized() * radius;
  } else {
    result = optVelocity;
  }
  for (size_t i = 0; i < lines.size(); ++i) {
    // A line that the result already satisfies changes nothing. Otherwise the new optimum lies on
    // that line, and only the lines before it can limit it.
    if (Determinate(lines[i].direction, lines[i].point - result) <= 0) continue;
    const Vector2Fixed before = result;
    if (!linearProgram1(lines, i, radius, optVelocity, directionOpt, result)) {
      result = before;
      return i;
    }
  }
  return lines.size();
}

void AvoidanceAgent::linearProgram3(const std::vector<Line>& lines, size_t numObstLines, size_t beginLine, int radius,
                                    Vector2Fixed& result) {
  // This needs its own list, because computeNewVelocity passes orcaLines as lines, and they are
  // still being read.
  std::vector<Line>& program3Lines = parameters->program3Lines;
  int64_t distance = 0;
  for (size_t i = beginLine; i < lines.size(); ++i) {
    const Line& line = lines[i];
    // Here distance tells how far the result breaks the worst line handled so far. A line broken
    // no further needs no work.
    if (Determinate(line.direction, line.point - result) <= distance) continue;
    program3Lines.assign(lines.begin(), lines.begin() + numObstLines);
    for (size_t j = numObstLines; j < i; ++j) {
      const Line& earlier = lines[j];
      Line between;
      const int64_t determinant = Determinate(line.direction, earlier.direction);
      if (Abs(determinant) < 2) {  // parallel
        if (line.direction * earlier.direction > 0) continue;
        between.point = (line.point + earlier.point) * 50;
      } else {
        const int64_t numerator = Determinate(earlier.direction, line.point - earlier.point);
        between.point = line.point + line.direction * Div(numerator * 1000, determinant);
      }
      // On this line both are broken equally. To its left, the earlier one is broken no more than
      // line i, so it is enough to improve on line i.
      between.direction = (earlier.direction - line.direction).Normalized();
      program3Lines.push_back(between);
    }
    const Vector2Fixed before = result;
    // Points straight to the allowed side of line i. If the search fails, the previous result
    // stays.
    const Vector2Fixed inward(-line.direction.Y, line.direction.X);
    if (linearProgram2(program3Lines, radius, inward, true, result) < program3Lines.size()) result = before;
    distance = Determinate(line.direction, line.point - result);
  }
}

}  // namespace lockstep
