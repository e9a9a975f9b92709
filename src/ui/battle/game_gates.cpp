/*
 * Plays the start of a battle as one routine: a title for a second, three seconds of countdown
 * while the gates part in a cloud of dust, then a last word for a second before everything hides
 * itself. StartGameGates always resets first, because the routine leaves the gates, texts and glow
 * changed. The dust runs as a routine of its own beside the countdown, so stopping the sequence
 * early means stopping both.
 */
#include "ui/battle/game_gates.h"

#include "core/random.h"
#include "core/texts.h"
#include "ui/kit/panels.h"

using namespace kit;

namespace {

constexpr double GateOpenDelay = 1;

}  // namespace

void GameGates::ResetGameGates() {
  // Stopped before anything is restored, or a running routine or movement would overwrite the
  // values set below.
  opening.Stop(), dusting.Stop(), parting.Kill();
  dustEffects->DestroyChildren();
  object.SetActive(true);
  shaken->position = leftGate->position = rightGate->position = {};
  getReadyText->SetText(Localised("Get Ready"));
  getReadyText->size = 74, getReadyText->rect.scale = {1, 1};
  getReadyText->object.SetActive(false);
  countDownText->object.SetActive(false);
  getReadyGlow->object.SetActive(false);
}

void GameGates::StartGameGates() {
  ResetGameGates();
  opening = Start(Open());
}

// Leaves the gates and texts as they are; the next ResetGameGates restores them.
void GameGates::RemoveGameGates() {
  opening.Stop(), dusting.Stop();
  object.SetActive(false);
}

Routine GameGates::Open() {
  const Ref<Rect> title(getReadyText->rect);
  title->SetActive(true);
  title->scale = {0.25f, 1};
  Play(ScaleTo(title, Vec2{1, 1}, GateOpenDelay / 2).Eased(Ease::OutBack));
  PlaySound(engine, "gatesSfx");
  co_await Seconds(GateOpenDelay);

  // Shakes the parent of both gates, so it doesn't disturb their own positions, which the next
  // movement changes.
  Play(ShakePosition(shaken, {12, 12}, 0.3, 25));
  // Each gate moves by its own width and 40 more: one 400 wide ends 440 from its start. The 3
  // seconds match the three digits.
  parting = Play(MoveXTo(leftGate, -leftGate->Width() - 40, 3)
                     .Eased(Ease::InQuad)
                     .With(MoveXTo(rightGate, rightGate->Width() + 40, 3).Eased(Ease::InQuad)));
  dusting = Start(RaiseDust());
  title->SetActive(false);
  countDownText->object.SetActive(true);
  for (const char* digit : {"3", "2", "1"}) {
    Count(digit);
    co_await Seconds(1);
  }
  countDownText->object.SetActive(false);
  dusting.Stop();

  title->SetActive(true);
  getReadyText->SetText(Localised("GO")), getReadyText->size = 130;
  PlaySound(engine, "Countdown 0");
  title->scale = {0.25f, 0.25f};
  Play(ScaleTo(title, 1.5f, 0.5).Eased(Ease::OutQuart));
  getReadyGlow->object.SetActive(true);
  // An earlier run left the glow faded and flattened, so both values are set again before the
  // animation.
  getReadyGlow->color.a = 1, getReadyGlow->rect.scale = {1, 1};
  Play(FadeTo(getReadyGlow, 0, 0.5)
           .Eased(Ease::OutQuart)
           .With(ScaleTo(getReadyGlow->rect, {2, 0.01f}, 0.5).Eased(Ease::OutQuart)));
  co_await Seconds(1);
  object.SetActive(false);
}

// Raises dust at the bottom of both gates, until it is stopped.
Routine GameGates::RaiseDust() {
  static core::Random chance;
  const PictureRef puff = MakePlate(Glow(Rgb(0xF3E2C6, 0.5f), 60, 50, 30));
  // Has no end of its own: Open stops it after the last digit, and resetting or removing the gates
  // stops it too.
  while (true) {
    for (const Ref<Rect>& gate : {leftGate, rightGate}) {
      const float side = gate == leftGate ? 1.0f : -1.0f;  // direction towards the other gate
      // Up to 120 behind the gate as it moves: with the left gate at -200, x lies between -320 and
      // -200; with the right one at 200, between 200 and 320.
      const Vec2 foot{gate->position.x - side * chance.Real(0, 120), chance.Real(-10, 50)};
      const float size = chance.Real(110, 200);
      dustEffects->Make([&](Site at) {
        auto cloud = AddPlate(at, FromBottom(foot, {size, size * 0.8f}), puff);
        const Ref<Rect> rect(cloud->rect);
        rect->scale = {0.4f, 0.4f};
        // Each cloud removes itself after 0.9 seconds. With two new ones every 0.07 seconds, about
        // 26 exist at once.
        cloud->Play(ScaleTo(rect, 1.3f, 0.9)
                        .Eased(Ease::OutCubic)
                        .With(MoveBy(rect, {-side * 40, chance.Real(20, 70)}, 0.9))
                        .With(FadeTo(Ref<Image>(*cloud), 0, 0.9))
                        .WhenDone([rect] { rect->Destroy(); }));
      });
    }
    co_await Seconds(0.07);
  }
}

void GameGates::Count(const char* digit) {
  countDownText->SetText(digit);
  countDownText->rect.scale = {0.25f, 0.25f};
  Play(ScaleTo(countDownText->rect, 1, 0.5).Eased(Ease::OutCubic));
  PlaySound(engine, std::string("Countdown ") + digit);
}

// ---- Layout

Ref<GameGates> BuildGates(Site screen) {
  auto gates = screen.Add<GameGates>("Gates", {.fill = true, .active = false});
  gates.AddComponent<TouchArea>();
  // Reaches 20 past the screen on each side, more than the shake of 12, so shaking doesn't uncover
  // an edge.
  auto shaken = gates.Add("Both", {.fill = true, .inset = {-20, -20, -20, -20}});
  gates->shaken = shaken;
  gates->leftGate = AddGate(shaken, true), gates->rightGate = AddGate(shaken, false);
  gates->dustEffects = gates.Add("Dust", All());
  gates->getReadyGlow = AddPlate(gates, Middle({0, 160}, {720, 260}), MakePlate(Glow(Rgb(0xFFE9A8, 0.9f), 60, 90, 60)));
  // ResetGameGates restores this size of 74 after the last word has enlarged it, so keep the two
  // equal.
  TextStyle style = Title(74, Rgb(0xFFE2A8), Rgb(0x5A2A18));
  gates->getReadyText = AddText(gates, Middle({0, 160}, {680, 200}), "", style);
  style.size = 290;
  gates->countDownText = AddText(gates, Middle({0, 160}, {680, 340}), "", style);
  return gates;
}
