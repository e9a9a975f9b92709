// Emits streaks of light that fly toward the centre of its place, or away from it, at a steady rate. Used for spells
// that gather energy, or light that swirls around a body. The streaks are pooled, so nothing is allocated while it
// plays.
#pragma once

#include <vector>

#include "core/random.h"
#include "engine/draw/line.h"
#include "engine/time/easing.h"
#include "engine/time/routine.h"

namespace art {

class TrailEmitter;

class TrailEmitterTrail final : public Prop {
 public:
  bool moveOutward = false;
  Curve fadeCurve = Curve::Level(1);  // over its path; 1: full colour, 0: invisible

  void Initialize(TrailEmitter& parent);
  void Activate();
  void Deactivate();
  bool Active() const { return active; }

 private:
  void EachFrame() override;
  Ref<TrailEmitter> parentEmitter;
  Ref<Trail> trailRenderer;
  Color trailBaseColor;
  Vec3 emitPos;
  float lifeTime = 0, lifeProgress = 0;
  bool active = false;
};

enum class TrailEmitterShape { Sphere, Hemisphere, Circle, Line };

class TrailEmitter final : public Prop {
 public:
  bool playOnStart = false;
  float startDelay = 0;
  Template<TrailEmitterTrail> trailTemplate;
  int maxTrails = 8;          // at once
  float emitterLifeTime = 0;  // 0: until Stop()
  float trailsPerSecond = 8;
  Vec2 trailLifeTime{0.4f, 0.7f};
  Vec2 radiusOffset{1, 2};
  TrailEmitterShape shape = TrailEmitterShape::Sphere;
  float radiusScale = 1;  // does not apply to lines

  void Play();  // a second call doubles the rate, until Stop()
  void Stop() { emitterActive = false; }
  Vec3 GetEmissionPoint();
  float DrawLifeTime() { return chance.Real(trailLifeTime.x, trailLifeTime.y); }

 private:
  void BeforeFirstFrame() override;
  void Prepare();
  void StartEmitter();
  Routine EmitTrails();

  bool prepared = false, emitterActive = false;
  std::vector<Ref<TrailEmitterTrail>> trails;
  core::Random chance;
};

// A streak of light that brightens as it moves.
Template<TrailEmitterTrail> Streak(Color color, float width);

}  // namespace art
