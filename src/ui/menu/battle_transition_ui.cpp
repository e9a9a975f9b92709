/*
 * Covers the change between menu and battle. On the way in, a shield with swords flies from the
 * pressed button to the middle and bursts while the loading screen is put up behind it; the other
 * transitions only darken or clear the screen. They share one canvas, one dimmer and one running
 * motion, so each begins through Show, which stops the previous motion. The caller of
 * TransitionToLoading gets its length to wait for.
 */
#include "ui/menu/battle_transition_ui.h"

#include "app/loading_ui.h"
#include "app/parts/scroll_locks.h"
#include "app/parts/victory_reward_ui.h"
#include "engine/ui/motions.h"

namespace {
// Flight, pause and swing follow one another, 0.76 seconds together. Curtain is the length of the
// plain fades.
constexpr double Flight = 0.34, Pause = 0.06, Swing = 0.36, Curtain = 0.4;
constexpr int OverAll = 170;  // also above the loading screen
constexpr Vec2 Center{0, 106};
// Factors on a root 110 wide: it starts at 82.5 from a button and grows to 275.
constexpr float Large = 2.5f, FromButton = 0.75f, FromRunes = 0.6f;
}  // namespace

void BattleTransitionUI::WhenCreated() {
  Listen(back->pressed, [this] {  // after a battle there is no search to cancel
    // The shield is active only on the way into battle, so it tells the two directions apart.
    // GoIntoBattle reads the flag after its wait.
    if (shieldSwordRoot->Active()) LoadingUI::Now()->backButtonHit = true;
  });
  HideUI();
}
// The locks belong to the engine and not to this widget, so one taken in mid-flight has to be
// given back here.
void BattleTransitionUI::WhenDestroyed() { engine.Use<ScrollLocks>().Set(false, ScrollLock::BattleTransition); }

void BattleTransitionUI::Show(bool withShield) {
  // Killed first, since the old motion may end in HideUI and would hide what is being shown now.
  playing.Kill();
  mainCanvas->shown = true, mainCanvas->order = OverAll;
  back->SetEnabled(true);
  shieldSwordRoot->SetActive(withShield);
  dimmer->touchable = true;
}
void BattleTransitionUI::HideUI() {
  playing.Kill();
  engine.Use<ScrollLocks>().Set(false, ScrollLock::BattleTransition);
  mainCanvas->shown = false;
  back->SetEnabled(false);
}

double BattleTransitionUI::TransitionToLoading(Vec2 battleButtonPosition, bool fromRuneUI) {
  Show(true);
  engine.Use<ScrollLocks>().Set(true, ScrollLock::BattleTransition);
  Rect& root = *shieldSwordRoot;
  root.SetScreenPosition(battleButtonPosition);
  root.scale = Vec2{1, 1} * (fromRuneUI ? FromRunes : FromButton);
  shield->scale = {1, 1};
  // The same objects serve every time, and the last run left the swords apart and the shield
  // shrunk and faded, so all of it is put back.
  for (Rect* sword : {swordLeft.Get(), swordRight.Get()}) sword->position = {}, sword->angle = 0;
  dimmer->alpha = 0, shieldLook->alpha = 1;
  burst->color.a = 0;

  // The two axes are eased differently, which bends the path instead of drawing a straight line.
  Motion all = MoveXTo(root, Center.x, Flight)
                   .Eased(Ease::InOutQuad)
                   .With(MoveYTo(root, Center.y, Flight).Eased(Ease::OutBack))
                   .With(ScaleTo(root, Large, Flight).Eased(Ease::InQuad))
                   .With(FadeTo(dimmer, 1, Flight));
  // By now the dimmer is opaque, so the loading screen can appear behind it unnoticed.
  all.Pause(Pause).Call([this] {
    kit::PlaySound(engine, "shieldBurstSound");
    LoadingUI::Now()->ShowInitialLoad(0);
    LoadingUI::Now()->DisplayMyLoadingScreen();
    burst->color.a = 0.9f, burst->rect.scale = {0.3f, 0.3f};
  });
  all.Then(MoveTo(swordRight, {300, -32}, Swing).Eased(Ease::OutQuad))
      .With(TurnTo(swordRight, -180, Swing).Eased(Ease::OutQuad))
      .With(MoveTo(swordLeft, {-300, -32}, Swing).Eased(Ease::OutQuad))
      .With(TurnTo(swordLeft, 180, Swing).Eased(Ease::OutQuad))
      .With(ScaleTo(shield, 0.7f, Swing).Eased(Ease::InBack))
      .With(FadeTo(shieldLook, 0, Swing).Eased(Ease::InCubic))
      .With(ScaleTo(burst->rect, 2.2f, Swing * 0.8))
      .With(FadeTo(burst, 0, Swing * 0.8))
      .With(FadeTo(dimmer, 0, Swing * 0.5).Eased(Ease::OutCubic))
      .Call([this] { HideUI(); });
  // Read before the motion is moved into Play.
  const double seconds = all.Length();
  playing = Play(std::move(all).RealTime());
  return seconds;
}

void BattleTransitionUI::FadeToBlack() {
  Show(false);
  dimmer->alpha = 0;
  playing = Play(FadeTo(dimmer, 1, Curtain).Eased(Ease::OutCubic).RealTime());
}

void BattleTransitionUI::Cover() {
  // Has to come before the order is lowered, because Show sets it back to the top.
  Show(false);
  // What has been won is on its way into the menu. Otherwise popups may be open there, and fade in with it.
  if (const auto* rewards = VictoryRewardUI::Now(); rewards && rewards->Shown())
    mainCanvas->order = VictoryRewardUI::Order - 1;
  dimmer->alpha = 1;
}

void BattleTransitionUI::FadeOut() {
  Cover();
  // Cover has just made the dimmer catch touches. Letting them through makes the menu usable while
  // it is still fading in.
  dimmer->touchable = false;
  playing = Play(FadeTo(dimmer, 0, Curtain).Eased(Ease::OutCubic).RealTime().WhenDone([this] { HideUI(); }));
}

Ref<BattleTransitionUI> BuildBattleTransition(Site scene) {
  using namespace kit;
  auto canvas = AddCanvas(scene, "Swords");
  const Ref<BattleTransitionUI> swords = canvas.AddComponent<BattleTransitionUI>();
  swords->mainCanvas = canvas;
  swords->back = canvas.AddComponent<BackKey>();
  auto dark = canvas.Add<Image>("Dark", All(-20), nullptr, Rgb(0x120A10));
  swords->dimmer = dark.AddComponent<Fade>();
  auto root = canvas.Add("Shield and swords", Middle({}, {110, 110}));
  swords->shieldSwordRoot = root;
  swords->shieldLook = root.AddComponent<Fade>(1.0f, false);
  swords->burst = AddPlate(root, Middle({}, {150, 150}), MakePlate(Glow(Rgb(0xFFE9A8), 75, 60)));
  for (const bool left : {true, false}) {
    auto sword = root.Add(left ? "Left sword" : "Right sword", Middle({}, {176, 176}));
    // The tilt sits on the picture inside, so resetting the outer angle to 0 before each flight
    // keeps the swords crossed.
    AddPicture(sword, All(), Token("Sword"))->rect.angle = left ? 42.0f : -42;
    (left ? swords->swordLeft : swords->swordRight) = sword;
  }
  swords->shield = AddPicture(root, Middle({0, -4}, {72, 72}), Token("Armour"));
  return swords;
}
