// Lets loose parts of a figure hang, swing and drag on the ground, independent of its clips. A chain is a row of joints
// with the role Loose, each attached to the one before it; the last is a weight. Goes on the figure's object, after its
// Animator.
#pragma once

#include "engine/draw/figure.h"

namespace engine {

class Chains final : public Prop {
 public:
  explicit Chains(float weightRadius) : weightRadius(weightRadius) {}  // in the model

  float weightRadius;
  float gravity = 34;   // what is large looks small if it falls slowly
  float ground = 0;     // the height it lies on
  float flung = 0;      // how hard, a second a second, along the limb that swings it
  bool frozen = false;  // keeps its shape, and goes with the body

 private:
  struct Chain {
    size_t first;                  // of its joints, which follow one another
    std::vector<Vec3> rest;        // the links' ends, in the model
    std::vector<Vec3> at, before;  // in the world
  };
  void WhenCreated() override;
  void EachFrameLate() override;
  void Hang(Chain& chain, Vec3 hand, float size) const;
  void Swing(Chain& chain, Vec3 hand, Vec3 force, float size, float step) const;
  void Pull(Chain& chain, float size) const;
  void Turn(const Chain& chain);

  Ref<Figure> figure;
  std::vector<Chain> chains;
  std::vector<Affine3> shape;  // of all joints that are chained
};

}  // namespace engine
