// The whole lane at the edge of the screen, while the camera moves along it: what stands of both kingdoms, and where
// one is looking.
#pragma once

#include <array>

#include "engine/ui/canvas.h"
#include "engine/ui/image.h"

// A castle and two towers, each filled as far as it is healthy.
class KingdomMinimapVisualizer final : public Widget {
 public:
  enum Building { Castle, BackTower, FrontTower };

  static KingdomMinimapVisualizer* Of(int playerIndex);  // null outside a battle

  std::array<Ref<Image>, 3> healthFractions;
  void InitializeForKingdom(bool southKingdom, bool near);  // the south is player 0's; the near one lies at the foot
  void SetHealthFraction(int building, float lifeFraction) { healthFractions[size_t(building)]->fill = lifeFraction; }

 private:
  static inline std::array<Ref<KingdomMinimapVisualizer>, 2> kingdoms;
};

class LaneMap final : public Widget {
 public:
  Ref<Fade> fade;
  Ref<Image> window;  // what one sees of the lane
  std::array<Ref<KingdomMinimapVisualizer>, 2> kingdoms;
  void Show(int playerIndex);  // as this player looks

 private:
  void EachFrameLate() override;
  float lastZ = 0;
  double shownUntil = 0;
};

Ref<LaneMap> BuildLaneMap(Site scene);
