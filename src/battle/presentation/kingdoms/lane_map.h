// A map of the whole lane at the edge of the screen: which buildings still stand, and where the camera is. On a tall
// screen it appears while the camera moves, and when one of the player's own buildings is attacked out of sight.
#pragma once

#include <array>

#include "engine/ui/canvas.h"
#include "engine/ui/image.h"

class LaneMap;

// A castle and two towers, each filled in proportion to its health.
class KingdomMinimapVisualizer final : public Widget {
 public:
  enum Building { Castle, BackTower, FrontTower };

  static KingdomMinimapVisualizer* Of(int playerIndex);  // null outside a battle

  Ref<LaneMap> map;
  std::array<Ref<Image>, 3> healthFractions;
  // The south is player 0's; the near kingdom is at the bottom.
  void InitializeForKingdom(bool southKingdom, bool near);
  void SetHealthFraction(int building, float lifeFraction);

 private:
  bool isNear = false;
  static inline std::array<Ref<KingdomMinimapVisualizer>, 2> kingdoms;
};

class LaneMap final : public Widget {
 public:
  Ref<Fade> fade;
  Ref<Image> window;  // marks the visible part of the lane
  std::array<Ref<KingdomMinimapVisualizer>, 2> kingdoms;
  void Show(int playerIndex);  // from this player's end
  void BuildingHurt(float laneZ);

 private:
  void EachFrameLate() override;
  float lastZ = 0;
  double shownUntil = 0;
};

Ref<LaneMap> BuildLaneMap(Site scene);
