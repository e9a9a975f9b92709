// A card with the level and cost it has for one player in this battle, and how it is drawn.
#pragma once

#include "ui/battle/seat.h"
#include "ui/kit/cards.h"

struct CardFace {
  kit::CardLook card;  // with the cost for this player
  int level = 0;       // starts at 1; 0 if the card is not in the deck
  bool isRaised = false, isCostChanged = false;
  int unitId = 0;      // the unit that it summons; 0 for a spell
  bool isBlue = true;  // team of the player
};
CardFace FaceOf(const Seat& seat, int cardId, bool own);

Built<kit::Playable> AddCardFace(Site at, const Placement& placement, const CardFace& face);
void AddLevelOf(Site at, Vec2 place, float size, const CardFace& face);

// Shows a card that was just played: it shrinks into the place where it takes effect.
class PreviewCardUI final : public Widget {
 public:
  void LoadCardUI(const CardFace& face, Vec2 screen);

 private:
  Tween shrinking;
};
