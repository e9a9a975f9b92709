// One card of the hand. Tapping it selects it, and tapping the lane then plays it there; or it is dragged onto the
// lane. The card reports touches to the hand, which decides what happens, and animates itself.
#pragma once

#include "engine/ui/motions.h"
#include "engine/ui/pointer.h"
#include "ui/battle/card_face.h"
#include "ui/battle/tutorial_highlight.h"

class HandUI;

class CardUI final : public Widget, public IPressable, public IDraggable {
 public:
  static inline Ref<CardUI> currentDragObject;  // only one card can be dragged at a time

  int cardIndex = 0;  // in the hand
  CardFace face;      // card.id is 0 until the first card is dealt
  bool interactable = true;
  bool isStaged = false, isHidden = false, isPlayable = false;
  bool isPlaying = false;  // on its way out, or waiting until the battle has played it

  void OnCardPressUp();                   // selects the card, or puts it back
  void LoadCardUI(const CardFace& next);  // shown once the current card has left
  void SetIsPlayableVisuals(bool playable);
  void SetPortraitCooldownRadial(float missing);  // the missing fraction of its mana

  void StartCardStagingAnimation();
  void StartCardUnstagingAnimation();
  void StartCardHideAnim();
  void StartCardUnhideAnim();
  void StartCardPlayingAnimation();
  void StartCardDiscardingAnimation();  // leaves without being played
  void HandOver();                      // the battle has played it, so the next card may appear
  void ComeBack();                      // the battle has rejected it
  void ResetUI();

  void StartTutorialHighlight() { highlight->Start(); }
  void StopTutorialHighlight() { highlight->Stop(); }

  // Set by the layout.
  Ref<HandUI> hand;
  Ref<Rect> body;
  Ref<Fade> fade;
  Ref<TutorialHighlight> highlight;
  Ref<Rect> dim;   // covers the card while another one is selected
  Ref<Rect> glow;  // behind the card while it is selected

 private:
  void Tapped(const Touch&) override;
  bool WantsDrag(const Touch&) override;
  void DragBegan(const Touch& touch) override;
  void Dragged(const Touch& touch) override;
  void DragEnded(const Touch& touch) override;
  void EachFrame() override;
  void WhenAppFocus(bool focused) override;
  void WhenDeactivated() override;

  void EndDrag();
  void Rise(float height, double seconds);
  void Leave(Motion way);
  void DrawCard();
  void ShowFace();
  Vec2 AimPoint(const Touch& touch) const;

  CardFace nextFace;
  Ref<kit::Playable> view;
  float shownMissing = -1;
  Tween motion;
  bool isGone = false, isHandedOver = false;  // the next card is shown once both are true

  // The current drag.
  bool draggingUp = false, draggingDown = false, dragCancel = false, passedDragThreshold = false;
  double dragStartTime = 0;
  Vec2 dragStartPos, lastPos;
};
