// One of the four troop cards that are always available. Tapping it sends the troop out from the castle.
#pragma once

#include "app/parts/animated.h"
#include "engine/ui/pointer.h"
#include "ui/battle/card_face.h"
#include "ui/battle/tutorial_highlight.h"

class SpawnUnitButton final : public Control, public IPressable {
 public:
  Event<int> tooExpensive;  // pressed without enough mana; passes the cost
  Event<> pressed;          // the troop was sent

  CardFace face;       // card.id tells which troop
  int slotIndex = -1;  // in the deck

  void Initialize(const Seat& seat, int slot);
  void Unbind();
  void SetPortraitCooldownRadial(float missing);  // the missing fraction of its mana
  void SpawnOnButtonPress();
  void SpawnSuccess();  // the troop is on the field
  void SpawnFailed();   // the battle has rejected it
  void SetButtonInteractability(bool isInteractable) { interactable = isInteractable; }
  void StartTutorialHighlight() { highlight->Start(); }
  void StopTutorialHighlight() { highlight->Stop(); }

  // Set by the layout.
  Ref<Rect> body;
  Ref<TutorialHighlight> highlight;
  Ref<UIFlasher> successFlash, failFlash;
  Ref<Image> portraitDarken;  // shown between sending the troop and its arrival

 private:
  void Tapped(const Touch&) override { SpawnOnButtonPress(); }
  void Pressed(const Touch&) override;
  void Released(const Touch&) override;
  void EachFrame() override;
  void ShowFace();

  Seat seat;
  Ref<kit::Playable> view;
  float shownMissing = -1;
  bool cooldownReady = false;
  int64_t sentInFrame = -1;
  Tween spring;
};

Ref<SpawnUnitButton> BuildSpawnButton(Site spot, int index);
