// Shared by the visuals of units: team colours, the shadow below a unit, and growing.
#pragma once

#include "engine/draw/decal.h"
#include "engine/draw/figure.h"
#include "engine/time/routine.h"

class UnitVisualizer;

// Applies the team's colours: to the cloth, to the ring at the feet, and to the flash on damage.
class UnitTeamColor final : public Prop {
 public:
  std::vector<Ref<Decal>> rings;
  std::vector<Ref<Figure>> others;  // figures other than the body
  void SetTeamColor(UnitVisualizer& unitV, int teamSide);
};

// A shadow that follows the body wherever its animation moves it, and fades as it rises.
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

// Enlarges a whole visual, and shrinks it again from whatever size it has reached.
class UnitResizer final : public Component {
 public:
  // Later calls keep the first target.
  void StartEnlargeVisualizer(Place& target, float secondsToEnlarge, float growFactor);
  void ShrinkVisualizer(float secondsToEnlarge);

 private:
  Routine ResizeVisualizer(Vec3 fromScale, Vec3 toScale, float secondsToEnlarge);
  void Resize(Vec3 toScale, float secondsToEnlarge);
  Ref<Place> resizingTarget;
  Vec3 initialScale;
  RoutineHandle resizeSequence;
};
