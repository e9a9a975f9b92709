// What the opponent has just done. A played card slides in, stays for a moment and crumbles; each of the four troop
// cards appears in its own small place when it is sent out. It also reports when the opponent's connection is lost.
#pragma once

#include <array>

#include "engine/time/routine.h"
#include "engine/ui/motions.h"
#include "ui/battle/card_face.h"

class OpponentCardUI final : public Widget {
 public:
  static constexpr Vec2 Size{98, 135};
  void InitializeUI(const CardFace& face);  // removes itself after a while
};

class OpponentUnitCardUI final : public Widget {
 public:
  void Initialize(const CardFace& face);
  void FlyIn();
  void Remove();  // before its time is up

 private:
  Ref<Fade> fade;
  Tween entering;
};

class OpponentSpawnDisplayUI final : public Widget {
 public:
  void ShowUnitSpawn(const CardFace& face, int slot);
  void ClearActiveUIs(int slot);

  std::array<Ref<Rect>, GameConstants::unitsInDeck> unitCardPositions;  // set by the layout

 private:
  std::array<Ref<OpponentUnitCardUI>, GameConstants::unitsInDeck> activeOpponentUIs;
};

class PlayerConnectNotificationUI final : public Widget {
 public:
  void BattleStart();  // subscribes to the battle's coordinator
  void OnOpponentDisconnect();
  void OnOpponentReconnect();
  void ClearText();

  Ref<Fade> fade;
  Ref<Label> opponentConnectionDisplay;

 private:
  std::array<Subscription, 3> subscriptions;
  Tween clearing;
};

Ref<OpponentSpawnDisplayUI> BuildOpponentSpawnDisplay(Site screen);
Ref<PlayerConnectNotificationUI> BuildConnectionNotice(Site screen);
