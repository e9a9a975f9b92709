// The whole lane at the edge of the screen: what stands of both kingdoms, and where one is looking. On a tall screen it
// shows while the camera moves, and when something of one's own is hurt out of sight.
#pragma once

#include <array>

#include "engine/ui/canvas.h"
#include "engine/ui/image.h"

class LaneMap;

// A castle and two towers, each filled as far as it is healthy.
class KingdomMinimapVisualizer final : public Widget {
 public:
  enum Building { Castle, BackTower, FrontTower };

  static KingdomMinimapVisualizer* Of(int playerIndex);  // null outside a battle

  Ref<LaneMap> map;
  std::array<Ref<Image>, 3> healthFractions;
  void InitializeForKingdom(bool southKingdom, bool near);  // the south is player 0's; the near one lies at the foot
  void SetHealthFraction(int building, float lifeFraction);

 private:
  bool isNear = false;
  static inline std::array<Ref<KingdomMinimapVisualizer>, 2> kingdoms;
};

class LaneMap final : public Widget {
 public:
  Ref<Fade> fade;
  Ref<Image> window;  // what one sees of the lane
  std::array<Ref<KingdomMinimapVisualizer>, 2> kingdoms;
  void Show(int playerIndex);  // as this player looks
  void BuildingHurt(float laneZ);

 private:
  void EachFrameLate() override;
  float lastZ = 0;
  double shownUntil = 0;
};

Ref<LaneMap> BuildLaneMap(Site scene);
