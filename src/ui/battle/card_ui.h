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
  static inline Ref<CardUI> currentDragObject;  // only one card can be dragged

  int cardIndex = 0;  // in the hand
  CardFace face;      // card.id 0: nothing was dealt yet
  bool interactable = true;
  bool isStaged = false, isHidden = false, isPlayable = false;
  bool isPlaying = false;  // it is on its way out, or waits until the battle has played it

  void OnCardPressUp();                   // chooses it, or puts it back
  void LoadCardUI(const CardFace& next);  // seen once the present one is gone
  void SetIsPlayableVisuals(bool playable);
  void SetPortraitCooldownRadial(float missing);  // the part of its mana that is still to come

  void StartCardStagingAnimation();
  void StartCardUnstagingAnimation();
  void StartCardHideAnim();
  void StartCardUnhideAnim();
  void StartCardPlayingAnimation();
  void StartCardDiscardingAnimation();  // it goes without being played
  void HandOver();                      // the battle has played it: the next one may come
  void ComeBack();                      // the battle has refused it
  void ResetUI();

  void StartTutorialHighlight() { highlight->Start(); }
  void StopTutorialHighlight() { highlight->Stop(); }

  // Made by the layout.
  Ref<HandUI> hand;
  Ref<Rect> body;
  Ref<Fade> look;
  Ref<TutorialHighlight> highlight;
  Ref<Rect> dim;   // over its face while another one is chosen
  Ref<Rect> glow;  // behind it while it is the chosen one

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
  void Draw();
  void ShowFace();
  Vec2 AimPoint(const Touch& touch) const;

  CardFace nextFace;
  Ref<kit::Playable> view;
  float shownMissing = -1;
  Tween motion, pop;
  bool isGone = false, isHandedOver = false;  // the two ends that the next card waits for

  // Of a drag.
  bool draggingUp = false, draggingDown = false, dragCancel = false, passedDragThreshold = false;
  double dragStartTime = 0;
  Vec2 dragStartPos, lastPos;
};
