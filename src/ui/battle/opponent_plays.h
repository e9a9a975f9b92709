// What the opponent has just done: a card that he has played slides in, stays a moment and crumbles; each of his four
// troop cards has a small place where it appears when it is sent out. And a word when his line is lost.
#pragma once

#include <array>

#include "engine/time/routine.h"
#include "engine/ui/motions.h"
#include "ui/battle/seat.h"

class OpponentPlaysUI final : public Widget {
 public:
  void ShowOpponentCardPlayed(const CardFace& face);
  void ShowUnitSpawn(const CardFace& face, int slot);
  void Clear();

  // Made by the layout.
  Ref<Rect> opponentCardContainer;
  std::array<Ref<Rect>, GameConstants::unitsInDeck> unitCardPositions;

 private:
  void Remove(size_t slot);
  struct Shown {
    Ref<Image> card;
    Tween show;
  };
  std::array<Shown, GameConstants::unitsInDeck> activeOpponentUIs;
};

class PlayerConnectNotificationUI final : public Widget {
 public:
  void BattleStart();  // hears from then on whoever drives the battle
  void OnOpponentDisconnect();
  void OnOpponentReconnect();
  void ClearText();

  Ref<Fade> look;
  Ref<Label> opponentConnectionDisplay;

 private:
  Routine ClearSoon();
  std::array<Subscription, 3> hearing;
  RoutineHandle clearing;
};

Ref<OpponentPlaysUI> BuildOpponentPlays(Site screen);
Ref<PlayerConnectNotificationUI> BuildConnectionNotice(Site screen);
