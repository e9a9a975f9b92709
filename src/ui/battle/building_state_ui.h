// The score: what each side has destroyed, the health of its castle and towers, and the opponent's name. A bar at the
// top compares the two castles, wherever the camera is.
#pragma once

#include <array>

#include "engine/ui/motions.h"
#include "ui/battle/seat.h"

class BuildingStateUI final : public Widget {
 public:
  void Bind(const Seat& seat);
  void Unbind() { seat = {}; }

  // Made by the layout. Of the opponent, and one's own: the castle, the tower behind and the one in front.
  struct Side {
    Ref<Image> disc;
    Ref<Label> points;
    std::array<Ref<Image>, 3> hollows, blips;
    Ref<Image> castle;  // as much as is left of it
  };
  std::array<Side, 2> sides;
  Ref<Label> opponentNameLabel, opponentClanLabel, opponentLevelLabel;
  Ref<Image> opponentPlate;
  Ref<Rect> clanIcon;
  Ref<Rect> manaBoost;  // what flies when one's own tower has fallen: over all else
  Ref<Rect> manaBoostTarget;

 private:
  struct Building {
    battle::Unit* unit = nullptr;
    int64_t life = -1;
    bool boostShown = false;  // it has been seen to fall
  };
  void EachFrame() override;
  void SetImageFill(bool own, size_t building);
  void RingAlarm();
  void ShowOpponent();
  void Dress();
  Seat seat;
  std::array<std::array<Building, 3>, 2> buildings;
  std::array<int, 2> shownPoints{};
  double lastStruck = -100;  // one's own castle
};

Ref<BuildingStateUI> BuildScore(Site screen);
