#include "ui/battle/steering.h"

#include <algorithm>

#include "battle/presentation/camera/camera_control.h"
#include "core/texts.h"
#include "engine/ui/interface.h"
#include "engine/window/pads.h"
#include "session/session.h"
#include "ui/battle/gameplay_ui.h"
#include "ui/battle/hand_ui.h"
#include "ui/battle/rune_activation_ui.h"
#include "ui/battle/spawn_unit_button.h"
#include "ui/kit/panels.h"

using namespace kit;

namespace {

constexpr PadButton Troops[] = {PadButton::West, PadButton::North, PadButton::East, PadButton::South};
constexpr PadButton Cards[] = {PadButton::Left, PadButton::Up, PadButton::Right};
constexpr Vec2 Ways[] = {{-1, 0}, {0, 1}, {1, 0}, {0, -1}};  // positions of the buttons on a game pad

Ref<Rect> AddSign(Site at, const Anchor& corner, Vec2 shift) {
  return AddPlate(at, OnCorner(corner, {40, 40}, shift), Disc(40, Rgb(0x4A2F33), Rgb(0x20121F)))->rect;
}

// The pad's four buttons, with one of them highlighted.
Ref<Rect> AddButtonSign(Site at, size_t button) {
  const Ref<Rect> sign = AddSign(at, Anchor::TopLeft, {12, -10});
  sign->Make([&](Site on) {
    for (size_t i = 0; i < std::size(Ways); ++i)
      AddPlate(on, Middle(Ways[i] * 10, {11, 11}), Flat(i == button ? tint::Gold : Rgb(0x8A6A5E), 5.5f));
  });
  return sign;
}

// A wide view also shows what lies beside the lane.
Box LaneIn(const Camera& camera) {
  const Box view = camera.Area();
  const float half = std::min(view.Size().x, view.Size().y * camera.narrowest) / 2;
  return {{view.Center().x - half, view.min.y}, {view.Center().x + half, view.max.y}};
}

}  // namespace

Steering::Input Steering::OwnKeysAndPad() const {
  const Keys& keys = engine.interface.keys;
  Input now;
  for (const Pads::Pad& pad : engine.Use<Pads>().pads) {  // a wireless pad on its cable may be two of them
    now.plays |= pad.WentDown(PadButton::RightShoulder);
    now.putsBack |= pad.WentDown(PadButton::LeftShoulder);
    now.byPad |= !pad.name.empty();
    for (int i = 0; i < int(std::size(Troops)); ++i)
      if (keys.WentDown(Key::Place, "1234"[i]) || pad.WentDown(Troops[i])) now.troop = i;
    for (int i = 0; i < int(std::size(Cards)); ++i)
      if (pad.WentDown(Cards[i])) now.card = i;
    const Vec2 stick{pad.Axis(PadAxis::LeftX), -pad.Axis(PadAxis::LeftY)};
    if (stick.Length() > now.way.Length()) now.way = stick;
  }
  return now;
}

void Steering::EachFrame() {
  const Seat& seat = screen->OwnSeat();
  if (!seat) return;
  const Input now = readInput();
  const bool taught = Session::Now()->guide.active != Tutorial::None;  // in the tutorial, the guide says what to do
  ShowSigns(now.byPad && !taught && screen->parts.hand->CanPlay());
  if (!seat.context->gameRunning) return;
  if (now.troop >= 0) screen->SpawnUnitKey(now.troop);
  if (!taught) Move(now);
}

void Steering::ShowSigns(bool shown) {
  if (std::exchange(signsShown, shown) == shown) return;
  GameplayUI::Parts& parts = screen->parts;
  if (shown && signs.empty()) {
    for (size_t i = 0; i < std::size(Troops); ++i) signs.push_back(parts.spawnButtons[i]->rect.Make(AddButtonSign, i));
    for (size_t i = 0; i < std::size(Cards); ++i) {
      signs.push_back(parts.hand->cards[i]->rect.Make(AddSign, Anchor::Top, Vec2()));
      signs.back()->Make([&](Site on) { AddArrow(on, Middle({}, {28, 28}), 180 - 90 * float(i), tint::Gold); });
    }
    signs.push_back(parts.runes[1]->contentRoot->Make(AddSign, Anchor::Top, Vec2()));
    signs.back()->Make([](Site on) { AddText(on, All(4), "R", Title(26, tint::Gold)); });
  }
  for (const Ref<Rect>& sign : signs) sign->SetActive(shown);
  parts.hand->hint->rect.FindBelow<Label>()->SetText(Localised(shown ? "PadPlaysCard" : "TapToPlayCard"));
}

// Moves the aim of the selected card. At the edge of the view, or without a card, it scrolls the lane instead.
void Steering::Move(const Input& now) {
  constexpr float Speed = 0.7f;    // per second, in the same fractions as the aim
  constexpr double RunePause = 1;  // seconds after a card, for which the button may be pressed once too often
  const Box reach{{0.06f, 0.34f}, {0.94f, 0.86f}};
  HandUI& hand = *screen->parts.hand;
  TolvarkCameraControl* const eye = TolvarkCameraControl::Of(screen->OwnSeat().playerId);
  if (!eye) return;
  if (now.card >= 0 && hand.CanPlay()) hand.cards[size_t(now.card)]->OnCardPressUp();
  const int chosen = CardUI::currentDragObject ? -1 : hand.DisplayedCardIndex;
  // Otherwise the card was selected by touch.
  const bool steers = chosen >= 0 && (aimed >= 0 || now.card >= 0 || now.way != Vec2());
  if (steers) aim += now.way * (Speed * Time().unscaledStep);
  if (now.way.y > 0 && (!steers || aim.y > reach.max.y)) eye->ScrollUp(now.way.y);
  if (now.way.y < 0 && (!steers || aim.y < reach.min.y)) eye->ScrollDown(-now.way.y);
  aim = {std::clamp(aim.x, reach.min.x, reach.max.x), std::clamp(aim.y, reach.min.y, reach.max.y)};
  const int before = std::exchange(aimed, steers ? chosen : -1);
  if (hand.DisplayedCardIndex >= 0 || now.card >= 0) lastCard = Time().unscaled;
  if (!steers) {
    if (before >= 0) hand.EndDrag();
    if (now.plays && Time().unscaled > lastCard + RunePause) screen->PlayRune();
    return;
  }
  if (before != aimed) hand.BeginDrag(false), hand.ShowHint(true);
  const Vec2 at = LaneIn(*eye->theCamera).At(aim);
  hand.Aim(at, false);
  if (now.plays) hand.PlayfieldClicked(at);
  if (now.putsBack) hand.CancelActivationUI();
}
