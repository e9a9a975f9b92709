// A straight beam from its place to a target, for rays and aiming lines. It follows both ends, and can fade.
#pragma once

#include "engine/draw/line.h"
#include "engine/draw/particles.h"
#include "engine/time/routine.h"

class TargetedLineRenderer final : public Prop {
 public:
  // ---- Set by the layout
  Ref<Beam> lineRenderer;            // on the same object
  Ref<Place> endPointEffect;         // kept at the far end, looking back
  Ref<Particles> endPointParticles;  // a burst there
  bool playOnStart = false;
  float startDelay = 0;
  float lineLifeTime = 1;                                                       // 0: until Stop
  Curve lineFadeCurve = Curve::Level(1);                                        // over its life; 1: its own colour
  bool lineFadeToBlack = false;                                                 // rather than to nothing
  float scrollSpeed = 0;                                                        // of its dashes to the target, a second
  bool randomScrollTimeFirstStart = false, randomScrollTimeEveryStart = false;  // so that several are out of step
  float endPointOffset = 0;                                                     // how far before the target it ends

  // ---- Set by the attack
  Ref<Place> target;
  bool useFixedEndPoint = false;  // rather than the target; until the next start
  Vec3 fixedEndPoint;
  bool overrideLineWidth = false;
  float lineWidth = 1;

  void Play();
  void Stop() { Stop(false); }
  void Stop(bool stopSequence);  // its fading, too
  bool IsVisible() const { return isVisible; }
  Vec3 GetEndPointPosition() const;  // without a target: right before it

 private:
  void BeforeFirstFrame() override;
  void EachFrameLate() override;
  void StartLine();
  void Scroll(bool wanted);
  void Span();
  Routine Fade();

  Color startColor;
  bool isVisible = false;
  RoutineHandle lineSequence;
  bool everFaded = false;
};

Ref<TargetedLineRenderer> BuildTargetedLine(Site at, Vec3 from, Color color, float width);
