// A card with the level and cost it has for one player in this battle, and how it is drawn.
#pragma once

#include "ui/battle/seat.h"
#include "ui/kit/cards.h"

struct CardFace {
  kit::CardLook card;  // with its cost for this player
  int level = 0;       // counted from 1; 0: not in the deck
  bool isRaised = false, isCostChanged = false;
  int unitId = 0;      // what comes of it; 0: a spell
  bool isBlue = true;  // the team that plays it
};
CardFace FaceOf(const Seat& seat, int cardId, bool own);

Built<kit::Playable> AddCardFace(Site at, const Placement& placement, const CardFace& face);
void AddLevelOf(Site at, Vec2 place, float size, const CardFace& face);

// Only to be seen: a card that was played shrinks into the place where it goes.
class PreviewCardUI final : public Widget {
 public:
  void LoadCardUI(const CardFace& face, Vec2 screen);

 private:
  Tween shrinking;
};
