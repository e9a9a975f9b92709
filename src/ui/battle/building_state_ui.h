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

  // Set by the layout. The opponent's side comes first; the buildings are the castle, the back and the front tower.
  struct Side {
    Ref<Image> disc;
    Ref<Label> points;
    std::array<Ref<Image>, 3> hollows, blips;
    Ref<Image> castle;  // filled in proportion to its health
  };
  std::array<Side, 2> sides;
  Ref<Label> opponentNameLabel, opponentClanLabel, opponentLevelLabel;
  Ref<Image> opponentPlate;
  Ref<Rect> clanIcon;
  Ref<Rect> manaBoost;  // parent of the mana crystals that fly when a tower of the player falls; above everything else
  Ref<Rect> manaBoostTarget;

 private:
  struct Building {
    battle::Unit* unit = nullptr;
    int64_t life = -1;
    bool boostShown = false;  // the crystals for its fall have been shown
  };
  void EachFrame() override;
  void SetImageFill(bool own, size_t building);
  void RingAlarm();
  void ShowOpponent();
  void ApplyTeamColors();
  Seat seat;
  std::array<std::array<Building, 3>, 2> buildings;
  std::array<int, 2> shownPoints{};
  double lastStruck = -100;  // when the player's own castle was last damaged
};

Ref<BuildingStateUI> BuildScore(Site screen);
