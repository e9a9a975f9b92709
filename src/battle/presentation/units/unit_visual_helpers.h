// Shared by the visuals of units: team colours, the shadow below a unit, and growing.
#pragma once

#include "engine/draw/decal.h"
#include "engine/draw/figure.h"
#include "engine/time/routine.h"

class UnitVisualizer;

// Dresses a visual for its team: its cloth, the ring around its feet, and how it flashes when it is hurt.
class UnitTeamColor final : public Prop {
 public:
  std::vector<Ref<Decal>> rings;
  std::vector<Ref<Figure>> others;  // beside the body
  void SetTeamColor(UnitVisualizer& unitV, int teamSide);
};

// A spot on the ground that stays below a body wherever its moves carry it, and pales as it rises.
class BlobShadow final : public Prop {
 public:
  Ref<Figure> body;
  float restingHeight = 0;  // of the body

 private:
  void BeforeFirstFrame() override;
  void EachFrameLate() override;
  Ref<Decal> spot;
  float strength = 0;
};

// Lets a whole visual grow, and shrink back from wherever its growth had got to.
class UnitResizer final : public Component {
 public:
  void StartEnlargeVisualizer(Place& target, float secondsToEnlarge, float growFactor);  // the first target stays
  void ShrinkVisualizer(float secondsToEnlarge);

 private:
  Routine ResizeVisualizer(Vec3 fromScale, Vec3 toScale, float secondsToEnlarge);
  void Resize(Vec3 toScale, float secondsToEnlarge);
  Ref<Place> resizingTarget;
  Vec3 initialScale;
  RoutineHandle resizeSequence;
};
