/*
 * Shows one troop of the deck as a button and follows each order until it is answered. Initialize
 * binds it to a seat and slot, after which SetPortraitCooldownRadial must be fed the missing mana,
 * since a press counts as affordable only once that has reported 0. A press sends the command and
 * darkens the portrait. SpawnSuccess or SpawnFailed ends the wait, and EachFrame calls the latter
 * itself if no answer comes in time.
 */
#include "ui/battle/spawn_unit_button.h"

#include <cmath>

#include "app/screens.h"
#include "art/units.h"
#include "battle/session/command_forwarders.h"
#include "battle/simulation/context/deck_dealer.h"
#include "catalogue/cards.h"
#include "session/tutorial_actions.h"
#include "ui/kit/panels.h"

using namespace kit;

namespace {

constexpr float Size = 86;

}  // namespace

void SpawnUnitButton::Initialize(const Seat& to, int slot) {
  const int cardId = to.context->deckDealer->GetUnitInSlot(to.playerId, slot);
  if (cardId == CardId::None) return Unbind();  // the deck has fewer than four troops
  seat = to, slotIndex = slot;
  face = FaceOf(seat, cardId, true);
  ShowFace();
}

void SpawnUnitButton::ShowFace() {
  if (view) view->object.Destroy();
  view =
      body->Make(AddUnitButton, Middle({}, {Size, Size}), art::UnitOf(face.unitId).name, face.card.mana, !face.isBlue);
  view->rect.Make([this](Site button) { AddLevelOf(button, {0.36f * Size, 0.36f * Size}, 26, face); });
  if (face.isCostChanged) view->rect.FindBelow<Label>()->color = tint::Gold;
  portraitDarken->object.SetActive(false);
  for (const Ref<UIFlasher>& flash : {successFlash, failFlash}) flash->Reset();
  // No real fraction equals -1, so the next mana update is sure to redraw the card, and it does so
  // without the bounce.
  shownMissing = -1, cooldownReady = false, sentInFrame = -1;
}

void SpawnUnitButton::Unbind() {
  StopTutorialHighlight();
  if (view) view->object.Destroy();
  view = {}, face = {}, seat = {}, slotIndex = -1;
  portraitDarken->object.SetActive(false);
}

void SpawnUnitButton::SetPortraitCooldownRadial(float missing) {
  if (!view) return;
  const bool ready = missing == 0;
  // Bounces only on the change from too expensive to affordable, not on the first update after the
  // card was built.
  if (ready && !cooldownReady && shownMissing >= 0) Play(PunchScale(body, 0.1f, 0.15, 1, 0).RealTime());
  cooldownReady = ready;
  missing = std::ceil(missing * 24) / 24;
  if (missing != shownMissing) view->ShowReady(1 - (shownMissing = missing));
}

void SpawnUnitButton::EachFrame() {
  if (sentInFrame < 0 || !seat) return;
  // Sent in frame 1000 with a patience of 50 frames, the order fails in frame 1051. Unbind leaves
  // sentInFrame set, but the empty seat stops this check and ShowFace clears it for the next
  // battle.
  if (seat.context->lockstepSimulation->SimulationFrame() > sentInFrame + seat.PatienceFrames()) SpawnFailed();
}

void SpawnUnitButton::SpawnOnButtonPress() {
  const bool isReplay = Session::Now()->battle.kind == BattleKind::Replay;
  if (!interactable || !seat || !seat.context->gameRunning || isReplay) return;
  // Checked before anything is sent, so a press without enough mana neither advances the tutorial
  // nor starts the wait.
  if (!cooldownReady) return tooExpensive.Raise(face.card.mana);
  if (slotIndex < 2) TriggerTutorialEvent(slotIndex == 0 ? TutorialAction::UnitOne : TutorialAction::UnitTwo);
  StopTutorialHighlight();
  sentInFrame = seat.context->lockstepSimulation->SimulationFrame();
  seat.commandForwarder->PlayerActionSpawnUnit(slotIndex);
  portraitDarken->object.SetActive(true);
  PlaySound(engine, "playedSfx");
  pressed.Raise();
}

void SpawnUnitButton::SpawnSuccess() {
  sentInFrame = -1;
  portraitDarken->object.SetActive(false);
  successFlash->Flash();
}
void SpawnUnitButton::SpawnFailed() {
  sentInFrame = -1;
  portraitDarken->object.SetActive(false);
  failFlash->Flash();
  PlaySound(engine, "unitSpawnFailedSfx");
}

void SpawnUnitButton::Pressed(const Touch&) {
  if (!interactable) return;
  // Stops the running tween so that two of them don't drive the same scale. This one scales the
  // whole button and the mana bounce only its body, so both can run at once.
  spring.Kill();
  spring = Play(ScaleTo(rect, 0.92f, 0.07).RealTime());
}
// Doesn't test interactable, so a button disabled while held down still returns to full size.
void SpawnUnitButton::Released(const Touch&) {
  spring.Kill();
  spring = Play(ScaleTo(rect, 1, 0.24).Eased(Ease::OutBack).RealTime());
}

Ref<SpawnUnitButton> BuildSpawnButton(Site spot, int index) {
  auto button = spot.Add<SpawnUnitButton>("Troop " + std::to_string(index), FromTop({}, {Size, Size}));
  button->body = button.Add("Body", All());
  auto darken = AddPlate(button, All(4), Flat(Rgb(0x20121F, 0.55f), 22));
  AddPicture(darken, Middle({}, {38, 38}), Token("Hourglass"));
  button->portraitDarken = darken;
  darken->rect.SetActive(false);
  button->highlight = AddPlate(button, All(), Flat(Rgb(0xFFE08A), 24)).AddComponent<TutorialHighlight>();
  for (auto* flash : {&button->successFlash, &button->failFlash}) {
    const Color color = flash == &button->successFlash ? Rgb(0xFFF6D8) : tint::Red;
    *flash = AddPlate(button, All(), Flat(color, 24)).AddComponent<UIFlasher>();
    (*flash)->flashDuration = 0.3;
  }
  return button;
}
