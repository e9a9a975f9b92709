// A straight beam from its place to a target, for rays and aiming lines. It follows both ends, and can fade.
#pragma once

#include "engine/draw/line.h"
#include "engine/draw/particles.h"
#include "engine/time/routine.h"

class TargetedLineRenderer final : public Prop {
 public:
  // ---- Set by the layout
  Ref<Beam> lineRenderer;            // on the same object
  Ref<Place> endPointEffect;         // kept at the far end, facing back
  Ref<Particles> endPointParticles;  // emits a burst at the far end
  bool playOnStart = false;
  float startDelay = 0;
  float lineLifeTime = 1;                 // 0 means until Stop
  Curve lineFadeCurve = Curve::Level(1);  // over its lifetime; at 1 it has its own colour
  bool lineFadeToBlack = false;           // rather than to transparent
  float scrollSpeed = 0;                  // of its dashes towards the target, per second
  bool randomScrollTimeFirstStart = false, randomScrollTimeEveryStart = false;  // so that several beams are out of step
  float endPointOffset = 0;  // distance from the target at which the beam ends

  // ---- Set by the attack
  Ref<Place> target;
  bool useFixedEndPoint = false;  // instead of the target, until the next start
  Vec3 fixedEndPoint;
  bool overrideLineWidth = false;
  float lineWidth = 1;

  void Play();
  void Stop() { Stop(false); }
  void Stop(bool stopSequence);  // true also cancels its fading
  bool IsVisible() const { return isVisible; }
  Vec3 GetEndPointPosition() const;  // without a target, a point straight ahead

 private:
  void BeforeFirstFrame() override;
  void EachFrameLate() override;
  void StartLine();
  void RandomiseScroll();
  void UpdatePoints();
  Routine Fade();

  Color startColor;
  bool isVisible = false;
  RoutineHandle lineSequence;
  bool everFaded = false;
};

Ref<TargetedLineRenderer> BuildTargetedLine(Site at, Vec3 from, Color color, float width);
