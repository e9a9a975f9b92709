/*
 * Moves one card of the hand through its states and turns touches into calls to the hand.
 * LoadCardUI only stores the next face while the card is leaving; that face is dealt when both the
 * leaving motion has ended and HandOver has come, in either order. The flags isStaged, isHidden
 * and isPlaying decide which animations and touches are accepted. A drag runs from DragBegan
 * through Dragged and EachFrame to DragEnded, and the static currentDragObject keeps other cards
 * out of it.
 */
#include "ui/battle/card_ui.h"

#include <cmath>

#include "app/screens.h"
#include "battle/presentation/camera/camera_control.h"
#include "engine/ui/interface.h"
#include "ui/battle/hand_ui.h"
#include "ui/battle/sparks.h"

namespace {

// Heights of the card in its states, in canvas units. A selected card must not cover the mana.
constexpr float Resting = 0, Staged = 8, Hidden = -26, Played = 150, Undealt = -210;
constexpr double MoveSeconds = 0.16, DrawSeconds = 0.25;

// For drags. Lengths are in canvas units, so that they match the size of a finger on every screen.
constexpr float AboveFinger = 60, DragThreshold = 50;
constexpr double QuickFlick = 0.25;
// Fractions of the screen's height.
constexpr float ScrollUpFrom = 0.9f, ScrollDownBelow = 0.1f, PutBackBelow = 0.18f;  // the last if the tray is there

constexpr float ReadySteps = 24;  // the shade changes in steps, to avoid redrawing it in every frame

bool Guided() { return Session::Now()->guide.inBattleHandholding; }

}  // namespace

// ---- Appearance

void CardUI::LoadCardUI(const CardFace& next) {
  nextFace = next;
  if (isPlaying) return;
  // After the first deal, a call on a card that is not leaving swaps the face in place, without
  // the draw animation.
  const bool isFirst = face.card.id == 0;
  ShowFace();
  if (isFirst) DrawCard();
}

void CardUI::ShowFace() {
  face = nextFace;
  if (view) view->object.Destroy();
  view = body->Make(AddCardFace, kit::Middle({}, rect.size), face);
  // The new view was added after the cover, which has to be on top of it again.
  dim->SetLast();
  shownMissing = -1;
  isPlayable = false;  // the hand sets it in its next update
}

void CardUI::SetIsPlayableVisuals(bool playable) {
  isPlayable = playable;
  if (!playable || isHidden || isPlaying) return;
  Play(PunchScale(view->rect, 0.07f, 0.2, 1, 0));
}

void CardUI::SetPortraitCooldownRadial(float missing) {
  // Rounded up, so a card that lacks any mana never looks ready: 0.01 becomes 1/24, and 0.51
  // becomes 13/24.
  missing = std::ceil(missing * ReadySteps) / ReadySteps;
  if (missing == shownMissing || !view) return;
  view->ShowReady(1 - (shownMissing = missing));
}

// ---- Animations

void CardUI::Rise(float height, double seconds) {
  motion.Kill();
  // Follows the flag, so callers set isStaged before they call this.
  glow->SetActive(isStaged);
  motion = Play(MoveYTo(body, height, seconds).Eased(Ease::OutCubic).RealTime());
}

void CardUI::DrawCard() {
  isPlaying = isStaged = isHidden = isGone = isHandedOver = false;
  dim->SetActive(false), glow->SetActive(false);
  motion.Kill();
  fade->alpha = 1, body->scale = {1, 1}, body->position.y = Undealt;
  motion = Play(MoveYTo(body, Resting, DrawSeconds).Eased(Ease::OutBack).RealTime());
  kit::PlaySound(engine, "drawCardSfx");
}

void CardUI::StartCardStagingAnimation() {
  isStaged = true, isHidden = false;
  dim->SetActive(false);
  Rise(Staged, MoveSeconds);
  kit::PlaySound(engine, "stageCardSfx");
  StopTutorialHighlight();
}
void CardUI::StartCardUnstagingAnimation() {
  if (isPlaying) return;
  isStaged = isHidden = false;
  Rise(Resting, MoveSeconds);
  kit::PlaySound(engine, "unstageCardSfx");
}
void CardUI::StartCardHideAnim() {
  if (isPlaying) return;
  isHidden = true, isStaged = false;
  dim->SetActive(true);
  Rise(Hidden, MoveSeconds);
}
void CardUI::StartCardUnhideAnim() {
  if (isPlaying || !isHidden) return;
  isHidden = isStaged = false;
  dim->SetActive(false);
  Rise(Resting, MoveSeconds);
}

void CardUI::Leave(Motion way) {
  isPlaying = true, isStaged = isHidden = isGone = isHandedOver = false;
  motion.Kill();
  motion = Play(std::move(way).RealTime().WhenDone([this] {
    isGone = true;
    // HandOver came during the motion and left the dealing to this callback.
    if (isHandedOver) ShowFace(), DrawCard();
  }));
}

void CardUI::StartCardPlayingAnimation() {
  if (isPlaying) return;
  Leave(MoveYTo(body, Played, DrawSeconds)
            .Eased(Ease::OutCubic)
            .With(FadeTo(fade, 0, DrawSeconds).Eased(Ease::InQuad))
            .With(ScaleTo(body, 0.8f, DrawSeconds)));
  ShowPlaySparks(*rect.ParentRect(), rect.ScreenMiddle(), face.card.rarity);
  kit::PlaySound(engine, "playCardSfx");
}

void CardUI::StartCardDiscardingAnimation() {
  if (isPlaying) return;
  Leave(MoveYTo(body, Undealt, DrawSeconds).Eased(Ease::InCubic));
  kit::PlaySound(engine, "discardCardSfx");
}

void CardUI::HandOver() {
  isHandedOver = true;
  if (isPlaying && isGone) ShowFace(), DrawCard();
}

void CardUI::ComeBack() {
  // Deals the same face again; a stored next face stays waiting.
  if (isPlaying) DrawCard();
}

void CardUI::ResetUI() {
  if (currentDragObject.Get() == this) currentDragObject = {};
  motion.Kill();
  StopTutorialHighlight();
  isPlaying = isStaged = isHidden = false;
  dim->SetActive(false), glow->SetActive(false);
  fade->alpha = 1, body->scale = {1, 1}, body->position.y = Resting;
  // With id 0, the next LoadCardUI counts as the first and deals the card.
  face = nextFace = {};
  if (view) view->object.Destroy();
  view = {};
}

// ---- Input

void CardUI::Tapped(const Touch&) {
  if (hand->CanPlay()) OnCardPressUp();
}

void CardUI::OnCardPressUp() {
  if (!interactable || isPlaying || face.card.id == 0) return;
  if (isStaged) return hand->CancelActivationUI();
  // Hidden means that another card is selected; that one is put back before this one is displayed.
  if (isHidden) hand->CancelActivationUI();
  hand->DisplayCard(cardIndex);
}

// At 2 pixels per canvas unit, the aim is 120 pixels above the touch, where the finger does not
// cover it.
Vec2 CardUI::AimPoint(const Touch& touch) const { return touch.position + Vec2{0, AboveFinger * rect.ToScreen().up.y}; }

bool CardUI::WantsDrag(const Touch&) {
  return interactable && !isPlaying && face.card.id != 0 && hand->CanPlay() && !currentDragObject;
}

void CardUI::DragBegan(const Touch& touch) {
  currentDragObject = *this;
  // A press on a staged card would put it back, so it is only sent if this card is not selected
  // yet.
  if (!isStaged) OnCardPressUp();
  dragStartTime = Time().unscaled;
  dragStartPos = lastPos = AimPoint(touch);
  passedDragThreshold = draggingUp = draggingDown = dragCancel = false;
  hand->BeginDrag(!Guided());
}

void CardUI::Dragged(const Touch& touch) {
  if (currentDragObject.Get() != this) return;
  lastPos = AimPoint(touch);
  const float threshold = DragThreshold * rect.ToScreen().up.y;
  // Stays true once reached, even if the finger returns to its start.
  passedDragThreshold |= (lastPos - dragStartPos).Length() > threshold;
  const float height = touch.position.y / engine.interface.screen.size.y;
  // Uses the finger's own height, not the aim: on a screen 2000 high, above 1800 scrolls up and
  // below 200 scrolls down.
  draggingUp = height > ScrollUpFrom, draggingDown = height < ScrollDownBelow;
  // If the tray is beside the lane, no strip at the bottom cancels, only the tray itself.
  const float putBackBelow = hand->tray->IsBesideLane() ? 0 : PutBackBelow;
  dragCancel = (height < putBackBelow || hand->tray->IsUnder(touch.position)) && !Guided();
}

void CardUI::EachFrame() {
  if (currentDragObject.Get() != this) return;
  // Done in each frame, so the lane keeps scrolling while the finger rests near an edge.
  if (!Guided())
    for (const Ref<TolvarkCameraControl>& rig : TolvarkCameraControl::tolvarkCameras) {
      if (rig && draggingUp) rig->ScrollUp();
      if (rig && draggingDown) rig->ScrollDown();
    }
  hand->Aim(lastPos, dragCancel);
}

void CardUI::DragEnded(const Touch&) {
  if (currentDragObject.Get() != this) return;
  // A drag of 0.2 seconds over 30 units puts the card back; over 80 units it can play it.
  const bool isFlick = Time().unscaled - dragStartTime < QuickFlick && !passedDragThreshold;
  // Worked out before EndDrag, which clears dragCancel.
  const bool plays = Guided() || !(dragCancel || isFlick);
  EndDrag();
  plays ? hand->PlayfieldClicked(lastPos) : hand->CancelActivationUI();
}

void CardUI::EndDrag() {
  currentDragObject = {};
  draggingUp = draggingDown = dragCancel = false;
  hand->EndDrag();
}

void CardUI::WhenAppFocus(bool focused) {
  // Without focus the end of the touch may never arrive, so the card goes back unplayed.
  if (focused || currentDragObject.Get() != this) return;
  EndDrag();
  hand->CancelActivationUI();
}

void CardUI::WhenDeactivated() {
  // Left set, it would make WantsDrag refuse for the other cards.
  if (currentDragObject.Get() == this) currentDragObject = {};
}
