// Lets loose parts of a figure hang, swing and drag on the ground, independent of its clips. A chain is a row of joints
// with the role Loose, each attached to the one before it; the last is a weight. Goes on the figure's object, after its
// Animator.
#pragma once

#include "engine/draw/figure.h"

namespace engine {

class Chains final : public Prop {
 public:
  explicit Chains(float weightRadius) : weightRadius(weightRadius) {}  // weightRadius: in model space

  float weightRadius;
  float gravity = 34;   // higher than in reality: large things look small if they fall slowly
  float ground = 0;     // the height of the ground
  float flung = 0;      // additional acceleration along the limb that holds the chain
  bool frozen = false;  // keeps its shape, and moves with the body

 private:
  struct Chain {
    size_t first;                  // index of the first joint; the others follow it
    std::vector<Vec3> rest;        // ends of the links, in model space
    std::vector<Vec3> at, before;  // current and previous ends, in world space
  };
  void WhenCreated() override;
  void EachFrameLate() override;
  void Hang(Chain& chain, Vec3 hand, float size) const;
  void Swing(Chain& chain, Vec3 hand, Vec3 force, float size, float step) const;
  void Pull(Chain& chain, float size) const;
  void Turn(const Chain& chain);

  Ref<Figure> figure;
  std::vector<Chain> chains;
  std::vector<Affine3> shape;  // transforms of all chained joints
};

}  // namespace engine
