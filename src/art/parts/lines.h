// Animated lines: lightning between bodies, the path of a leap, running lights.
#pragma once

#include <vector>

#include "core/random.h"
#include "engine/draw/line.h"
#include "engine/time/easing.h"
#include "engine/time/routine.h"

namespace art {

// A line through points in the world that may be anchored to moving places.
class LineRendererMover : public Component {
 public:
  LineRendererMover() : lr(object.FindAll<Beam>()) {}
  float verticleOffset = 1;  // above each place

  void SetMaxPositions(int positionCount) { points.resize(size_t(positionCount)); }
  // A point stays where it was if it has no anchor, or when its anchor is gone.
  void AddPosition(int positionIndex, Ref<Place> positionAnchor, Vec3 startingPosition);

 protected:
  void EachFrameLate() override;
  virtual std::vector<Vec3> Way() const { return points; }
  std::vector<Vec3> points;
  std::vector<Ref<Beam>> lr;  // all on this object, drawn on top of each other

 private:
  std::vector<Ref<Place>> positions;
};

// Lightning: a jagged line that changes its shape every few moments.
class LightningArcEffect final : public LineRendererMover {
 public:
  std::vector<Band> materials;           // alternating looks of the topmost line
  Vec2 flickerSpeedRange{0.03f, 0.07f};  // seconds between two changes, from and to

 private:
  void EachFrameLate() override;
  std::vector<Vec3> Way() const override;
  double timeToReset = 0;
  float bend = 0.55f;
  core::Random chance;
};

// A line that starts at a given point and shrinks toward this object's place.
class CollapsingTrail final : public Prop {
 public:
  CollapsingTrail() : lineRenderer(object.Find<Beam>()) {}
  float collapseDuration = 0.5f;
  Curve collapseCurve = Curve::Line(0, 1);

  void StartCollapse(Vec3 end);

 private:
  Routine Collapse(Vec3 endPoint);
  Ref<Beam> lineRenderer;
};

// Lets the dashes of a line run along it, once or continuously. The line is visible only while they do.
class ScrollTexture final : public Component {
 public:
  explicit ScrollTexture(float scrollTime = 0.5f) : scrollTime(scrollTime), mesh(object.Find<Beam>()) {}
  bool playOnStart = false, loop = false;
  float startDelay = 0;
  float scrollTime;  // seconds for one run

  void Play();
  void Stop();

 private:
  void BeforeFirstFrame() override;
  void EachFrame() override;
  void StartScroll();

  Ref<Beam> mesh;
  bool scrolling = false;
  float scrollProgress = 0;
};

}  // namespace art
