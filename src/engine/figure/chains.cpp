/*
 * Simulates each chain as points in world space that remember their previous positions, and turns
 * the result into joint transforms in the figure's pose. Each frame finds the hand on the joint
 * that holds the chain, lets the points swing from it, then converts them back to model space. The
 * transforms are kept in `shape` between frames, which is what a frozen chain shows. The pose must
 * already be filled for this frame, as the hand is taken from it and the chained joints are then
 * overwritten.
 */
#include "engine/figure/chains.h"

#include <algorithm>
#include <cmath>

#include "engine/time/clock.h"

namespace engine {
namespace {

constexpr int StepsPerFrame = 3, PullsPerStep = 4;  // more of them make the chain stiffer
constexpr float VelocityKept = 0.985f;              // per step
constexpr float GroundFriction = 0.25f;             // fraction of the velocity lost at each touch
constexpr float LongestMove = 4;                    // if the hand moves farther in a frame, the chain is reset

// The rotation from one unit vector to another.
Rotation FromTo(Vec3 from, Vec3 to) {
  // The cross product and 1 + cosine form a quaternion of the right direction, which only needs
  // normalizing. For a right angle, both parts have length 1 and become 0.707.
  const Vec3 axis = Cross(from, to);
  const float w = 1 + Dot(from, to), length = SquareRoot(Dot(axis, axis) + w * w);
  // For opposite vectors both parts vanish and there is no axis to normalize.
  if (length < 1e-3f) return Rotation::About({1, 0, 0}, 180);
  return {axis.x / length, axis.y / length, axis.z / length, w / length};
}

}  // namespace

void Chains::WhenCreated() {
  figure = object.Find<Figure>();
  const std::vector<Joint>& joints = figure->model->joints;
  // A Loose joint whose parent is not Loose starts a chain, and later ones join the newest chain.
  // So the joints of a chain must have consecutive indices, and each needs a parent.
  for (size_t i = 0; i < joints.size(); ++i) {
    if (joints[i].role != Role::Loose) continue;
    if (joints[size_t(joints[i].parent)].role != Role::Loose) chains.push_back({i, {}, {}, {}});
    chains.back().rest.push_back(joints[i].pivot);
  }
  // The end of a chain is the centre of the weight, whose rim is attached to the last link.
  for (Chain& chain : chains) {
    // The direction comes from the last two pivots, so a chain needs at least two joints. From
    // here on, `rest` has one entry more than the chain has joints.
    const Vec3 last = chain.rest.back();
    chain.rest.push_back(last + Unit(last - chain.rest[chain.rest.size() - 2]) * weightRadius);
  }
  shape.resize(joints.size());
}

void Chains::Hang(Chain& chain, Vec3 hand, float size) const {
  chain.at = {hand};
  for (size_t i = 1; i < chain.rest.size(); ++i)
    chain.at.push_back(chain.at.back() - Vec3{0, (chain.rest[i] - chain.rest[i - 1]).Length() * size, 0});
  // Equal positions mean no velocity, so a reset chain starts at rest.
  chain.before = chain.at;
}

void Chains::EachFrameLate() {
  if (figure->pose.empty()) return;
  const Affine3 body = figure->InWorld();
  const float size = body.x.Length(), seconds = Clamp(float(Time().gameStep), 0, 0.05f);
  for (Chain& chain : chains) {
    const size_t holder = size_t(figure->model->joints[chain.first].parent);
    const auto held = [&](Vec3 inModel) { return body * (figure->pose[holder] * inModel); };
    const Vec3 hand = held(chain.rest[0]), limb = hand - held(figure->model->joints[holder].pivot);
    if (!frozen) {
      if (chain.at.empty() || (hand - chain.at[0]).Length() > LongestMove) Hang(chain, hand, size);
      const Vec3 force = limb * (flung / std::max(limb.Length(), 1e-3f)) - Vec3{0, gravity, 0};
      // Velocity is stored as a distance per step, so with a step of 0 the points would still
      // drift.
      if (seconds > 0) Swing(chain, hand, force, size, seconds / StepsPerFrame);
      Turn(chain);
    }
    for (size_t i = 0; i + 1 < chain.rest.size(); ++i) figure->pose[chain.first + i] = shape[chain.first + i];
  }
}

void Chains::Swing(Chain& chain, Vec3 hand, Vec3 force, float size, float step) const {
  const Vec3 from = chain.at[0];
  for (int s = 1; s <= StepsPerFrame; ++s) {
    // Spreads the hand's movement over the steps, at 1/3, 2/3 and all of the way, so that it does
    // not jerk the chain.
    chain.at[0] = Mix(from, hand, float(s) / StepsPerFrame);
    for (size_t i = 1; i < chain.at.size(); ++i) {
      const Vec3 now = chain.at[i];
      chain.at[i] += (now - chain.before[i]) * VelocityKept + force * (step * step);
      chain.before[i] = now;
    }
    for (int pull = 0; pull < PullsPerStep; ++pull) Pull(chain, size);
  }
}

// Restores the length of each link. The hand does not move, and the weight moves least.
void Chains::Pull(Chain& chain, float size) const {
  const size_t last = chain.at.size() - 1;
  for (size_t i = 0; i < last; ++i) {
    Vec3 &a = chain.at[i], &b = chain.at[i + 1];
    const Vec3 way = b - a;
    const float length = (chain.rest[i + 1] - chain.rest[i]).Length() * size, now = std::max(way.Length(), 1e-4f);
    // The hand gives nothing, so the first link moves only its far end. At the last link the
    // shares are 1 and 0.2: the weight takes 1/6 of the correction.
    const float givesA = i == 0 ? 0 : 1, givesB = i + 1 == last ? 0.2f : 1;
    const Vec3 over = way * ((now - length) / now / (givesA + givesB));
    a += over * givesA, b += over * -givesB;
  }
  for (size_t i = 1; i <= last; ++i) {
    const float lowest = ground + (i == last ? weightRadius * size : 0);
    if (chain.at[i].y >= lowest) continue;
    chain.at[i].y = lowest;
    // Velocity is the difference between the two positions, so moving the old one a quarter of the
    // way to the new one removes a quarter of it.
    chain.before[i] = Mix(chain.before[i], chain.at[i], GroundFriction);
  }
}

void Chains::Turn(const Chain& chain) {
  const Pose body = figure->place.World();
  for (size_t i = 0; i + 1 < chain.rest.size(); ++i) {
    const Vec3 from = body.Inverse(chain.at[i]), to = body.Inverse(chain.at[i + 1]);
    const Rotation turn = FromTo(Unit(chain.rest[i + 1] - chain.rest[i]), Unit(to - from));
    // The offset makes the rest position of the link's start land exactly on `from`.
    shape[chain.first + i] = Affine3::From(from - turn * chain.rest[i], turn);
  }
}

}  // namespace engine
