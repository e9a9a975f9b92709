// Starts and ends the parts of one effect together: particles, running lights, streaks, beams to a target.
#pragma once

#include <vector>

#include "art/parts/lines.h"
#include "art/parts/trail_emitter.h"
#include "battle/presentation/lines/targeted_line_renderer.h"

class EffectPlayer final : public Component {
 public:
  bool playOnStart = false;
  float startDelay = 0;
  std::vector<Ref<Particles>> particleSystems;
  std::vector<Ref<art::ScrollTexture>> textureScrollers;
  std::vector<Ref<art::TrailEmitter>> trailEmitters;
  std::vector<Ref<TargetedLineRenderer>> targetedLineRenderers;

  Ref<Place> targetTransform;  // of the beams, which end at `targetRadius` from it
  float targetRadius = 0;

  void Play();
  void Stop();  // beams without a target stay visible

 private:
  void BeforeFirstFrame() override;
  void StartAll();
};
