// What a unit's visual wears: the colours of its team, and the spot below it.
#pragma once

#include "engine/draw/decal.h"
#include "engine/draw/figure.h"

class UnitVisualizer;

// Dresses a visual for its team: its cloth, the ring around its feet, and how it flashes when it is hurt.
class UnitTeamColor final : public Prop {
 public:
  std::vector<Ref<Decal>> rings;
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
