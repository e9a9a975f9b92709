// One of the four troop cards that are always available. Tapping it sends the troop out from the castle.
#pragma once

#include "app/parts/animated.h"
#include "engine/ui/pointer.h"
#include "ui/battle/card_face.h"
#include "ui/battle/tutorial_highlight.h"

class SpawnUnitButton final : public Control, public IPressable {
 public:
  Event<int> tooDear;  // pressed without the mana for it; with its cost
  Event<> pressed;     // it was sent

  CardFace face;       // card.id: which troop
  int slotIndex = -1;  // in the deck

  void Initialize(const Seat& seat, int slot);
  void Unbind();
  void SetPortraitCooldownRadial(float missing);  // the part of its mana that is still to come
  void SpawnOnButtonPress();
  void SpawnSuccess();  // it is on the field
  void SpawnFailed();   // the battle has refused it
  void SetButtonInteractability(bool isInteractable) { interactable = isInteractable; }
  void StartTutorialHighlight() { highlight->Start(); }
  void StopTutorialHighlight() { highlight->Stop(); }

  // Made by the layout.
  Ref<Rect> body;
  Ref<TutorialHighlight> highlight;
  Ref<UIFlasher> successFlash, failFlash;
  Ref<Image> portraitDarken;  // sent, and not there yet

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
  Tween spring, pop;
};

Ref<SpawnUnitButton> BuildSpawnButton(Site spot, int index);
