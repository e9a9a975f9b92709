/*
 * Shows the opponent's cards and troops for a few seconds and reports on the connection. Both
 * kinds of card run on their own tweens and destroy their objects at the end. The spawn display
 * remembers one troop card per slot, so that a new one can send the old one away early. The
 * connection notice works by events: BattleStart subscribes it to the current coordinator, and one
 * fade decides whether it is visible.
 */
#include "ui/battle/opponent_plays.h"

#include "app/screens.h"
#include "art/units.h"
#include "battle/coordinators/game_coordinator.h"
#include "core/texts.h"
#include "ui/battle/sparks.h"
#include "ui/battle/team_plate.h"
#include "ui/kit/panels.h"

using namespace kit;

// ---- Cards and troops

void OpponentCardUI::InitializeUI(const CardFace& face) {
  const Ref<Fade> fade = object.AddComponent<Fade>(1.0f, false);
  rect.Make([&](Site at) {
    AddPlate(at, All(-8), TeamPlate(face.isBlue, 16, 6));
    AddCardFace(at, Middle({}, Size), face)->ShowReady(1);
  });
  const Ref<Rect> card(rect);
  // Starts 158 units to the right of its place and slides in from there.
  card->position = {Size.x + 60, 0};
  // Takes about 3 seconds: 0.5 to slide in, 2 to wait, 0.5 to fade and shrink. The rarity is
  // copied into the callback, since face is a reference that may be gone by the time the sparks
  // appear.
  Play(MoveTo(card, {}, 0.5)
           .Eased(Ease::OutBack)
           .Pause(2)
           .Call(
               [this, rarity = face.card.rarity] { ShowPlaySparks(*rect.ParentRect(), rect.ScreenPosition(), rarity); })
           .Then(FadeTo(fade, 0, 0.5))
           .With(ScaleTo(card, 0.8f, 0.5))
           .WhenDone([this] { object.Destroy(); }));
  PlaySound(engine, "playCardSfx", 0.6f);
}

void OpponentUnitCardUI::Initialize(const CardFace& face) {
  // Invisible until FlyIn raises the alpha.
  fade = object.AddComponent<Fade>(0.0f, false);
  rect.Make([&](Site at) {
    AddPlate(at, All(), TeamPlate(face.isBlue, 18));
    AddPicture(at, All(4), Bust(art::UnitOf(face.unitId).name, face.isBlue ? 0 : 1));
    AddLevelOf(at, {-21, -19}, 26, face);
  });
}
void OpponentUnitCardUI::FlyIn() {
  rect.position.x = 90;
  // The tween is kept so that Remove can stop it. Otherwise a card sent away early would be
  // removed a second time when the pause ends.
  entering = Play(
      MoveTo(Ref<Rect>(rect), {}, 0.25).Eased(Ease::OutBack).With(FadeTo(fade, 1, 0.2)).Pause(2.5).WhenDone([this] {
        Remove();
      }));
}
void OpponentUnitCardUI::Remove() {
  entering.Kill();
  Play(FadeTo(fade, 0, 0.3).WhenDone([this] { object.Destroy(); }));
}

void OpponentSpawnDisplayUI::ShowUnitSpawn(const CardFace& face, int slot) {
  // Also checks the slot, because it is used as an index below and ClearActiveUIs throws if it is
  // out of range.
  if (Session::Now()->guide.delayTimerUI || slot < 0 || slot >= int(unitCardPositions.size())) return;
  ClearActiveUIs(slot);
  const Ref<OpponentUnitCardUI> card = unitCardPositions[size_t(slot)]->Make([](Site at) -> Ref<OpponentUnitCardUI> {
    return at.Add<OpponentUnitCardUI>("Troop", Middle({}, {54, 54}));
  });
  card->Initialize(face);
  card->FlyIn();
  activeOpponentUIs[size_t(slot)] = card;
}
void OpponentSpawnDisplayUI::ClearActiveUIs(int slot) {
  // The slot is emptied before the card fades out, so the old card can finish while the next one
  // enters the same place. A card whose time ran out leaves its reference here until the next
  // spawn in this slot.
  if (const auto card = std::exchange(activeOpponentUIs.at(size_t(slot)), {})) card->Remove();
}

// ---- Connection notice

void PlayerConnectNotificationUI::BattleStart() {
  ClearText();
  // Drop the old subscriptions even if there is no battle now, so that an earlier coordinator no
  // longer changes the notice.
  subscriptions = {};
  GameCoordinator* battle = GameCoordinator::Now();
  if (!battle) return;
  subscriptions = {battle->onOpponentDisconnect.Subscribe([this] { OnOpponentDisconnect(); }),
                   battle->onOpponentReconnect.Subscribe([this] { OnOpponentReconnect(); }),
                   battle->onViewpointChanged.Subscribe([this] { ClearText(); })};
}

void PlayerConnectNotificationUI::OnOpponentDisconnect() {
  // A notice of the reconnection may still be waiting to fade, and its tween would hide this one.
  // The new text has no time limit: it stays until the opponent reconnects, the viewpoint changes
  // or another battle starts.
  clearing.Kill();
  opponentConnectionDisplay->SetText(Localised("OpponentDisconnected"));
  fade->alpha = 1;
}
void PlayerConnectNotificationUI::OnOpponentReconnect() {
  if (fade->alpha == 0) return;  // the player has not missed the opponent
  clearing.Kill();
  opponentConnectionDisplay->SetText(Localised("OpponentReconnected"));
  fade->alpha = 1;
  clearing = Play(FadeTo(fade, 0, 0.3).After(3));
}
void PlayerConnectNotificationUI::ClearText() {
  clearing.Kill();
  fade->alpha = 0;
}

// ---- Layout

Ref<OpponentSpawnDisplayUI> BuildOpponentSpawnDisplay(Site screen) {
  auto display = screen.Add<OpponentSpawnDisplayUI>("Opponent's troops", {.fill = true});
  // The places lie 60 units apart, at -352, -412 and so on. Cards 54 high leave gaps of 6.
  for (size_t i = 0; i < display->unitCardPositions.size(); ++i)
    display->unitCardPositions[i] =
        display.Add("Troop", {.anchor = Anchor::TopRight, .position = {-33, -352 - 60 * float(i)}});
  return display;
}

Ref<PlayerConnectNotificationUI> BuildConnectionNotice(Site screen) {
  auto plate = AddPlate(screen, {.anchor = Anchor::Top, .size = {338, 38}, .position = {20, -42}, .pivot = Pivot::Top},
                        Framed(Rgb(0x6A3A40), Rgb(0x3E2028), {12, 3, true, 3}, 3));
  const auto notice = plate.AddComponent<PlayerConnectNotificationUI>();
  notice->fade = plate.AddComponent<Fade>(0.0f, false);
  notice->opponentConnectionDisplay = AddText(plate, All({12, 12, 0, 3}), "", Words(18));
  return notice;
}
