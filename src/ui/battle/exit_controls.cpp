/*
 * Two sets of on-screen buttons turn taps and the Back key into messages to the running battle.
 * Each build function creates its widget inactive, lays out the children and stores them in the
 * widget's fields, which ShowControls and the handlers then rely on. Leaving a trainer battle
 * takes an opened menu first, while leaving a replay starts at once but passes through a fade. In
 * a replay, SetSpeed keeps the engine's clock, the sound and the highlighted button in step, so
 * the other methods change speed through it.
 */
#include "ui/battle/exit_controls.h"

#include "app/screens.h"
#include "app/sound/audio_manager.h"
#include "battle/coordinators/replay_game_coordinator.h"
#include "core/texts.h"
#include "engine/ui/interface.h"
#include "ui/battle/kingdom_benefit_ui.h"
#include "ui/battle/team_plate.h"
#include "ui/battle/tray.h"
#include "ui/kit/panels.h"
#include "ui/kit/popup.h"

using namespace kit;

namespace {

// In the order of the replay's buttons: the same index picks the sign, the speed and the entry in
// `speeds`, so all three must change together.
constexpr int Speeds[] = {0, 1, 3};
constexpr double HoldToLeave = 0.5;  // seconds; longer than a normal key press

}  // namespace

// ---- Trainer battle

void TrainerControlUI::WhenCreated() {
  // The first press opens the menu and a second one leaves. In states other than these two the key
  // does nothing.
  Listen(object.Find<BackKey>()->pressed, [this] {
    if (exitMenuExpander->retractState == ExpandingMenuUI::AnimState::Delaying) return ExitTrainer();
    if (exitMenuExpander->retractState == ExpandingMenuUI::AnimState::Begin) exitMenuExpander->ToggleDisplay();
  });
}

// The key that opened the menu also leaves the battle, if it is held down.
void TrainerControlUI::EachFrame() {
  if (engine.interface.keys.Held(Key::Back) && exitMenuExpander->retractState == ExpandingMenuUI::AnimState::Delaying)
    ExitTrainer();
}

void TrainerControlUI::ShowControls(bool shown) {
  object.SetActive(shown);
  exitMenuExpander->Reset();
}

void TrainerControlUI::ExitTrainer() { Tell(&IGameCoordinator::LeaveBattle); }

Ref<TrainerControlUI> BuildTrainerControls(Site screen) {
  constexpr Vec2 Size{50, 50};
  auto controls = screen.Add<TrainerControlUI>(
      "Exit",
      {.anchor = Anchor::TopLeft, .size = Size, .position = {176, -32}, .pivot = Pivot::Center, .active = false});
  // The handlers outlive this function, so they capture this reference and not the local
  // `controls`.
  const Ref<TrainerControlUI> self(*controls);
  controls.AddComponent<BackKey>();
  // Opens below the bars of the castles.
  auto menu = controls.Add<ExpandingMenuUI>(
      "Menu", {.anchor = Anchor::Bottom, .size = {230, 80}, .position = {-26, -42}, .pivot = Pivot::Left});
  auto bar = menu.Add("Bar", {.anchor = Anchor::Left, .size = {0, 80}, .pivot = Pivot::Left});
  menu->expandingContainer = bar;
  auto words = menu.Add("Words", All());
  menu->fadeCanvasGroup = words.AddComponent<Fade>(0.0f);
  menu->openDistance = 230, menu->fadeTime = HoldToLeave;
  controls->exitMenuExpander = menu;
  AddButton(words, Middle({6, 0}, {210, 70}), Localised("Leave"), Press::Refuse)->Does([self] { self->ExitTrainer(); });
  AddKnob(controls, Middle({}, Size), "Sign Leave")->Does([self] { self->exitMenuExpander->ToggleDisplay(); });
  return controls;
}

// ---- Replay

void ReplayControlUI::WhenCreated() {
  Listen(object.Find<BackKey>()->pressed, [this] { ExitReplay(); });
}

void ReplayControlUI::ShowControls(bool shown) {
  // Hiding controls that are already hidden must not reach SetSpeed, which would change the clock
  // of a battle that is no replay.
  if (!shown && !object.Active()) return;
  object.SetActive(shown);
  SetSpeed(1);
}

void ReplayControlUI::MoveBesideLane(bool beside) {
  // With the toggle hidden the player could not unfold the menu again, so beside the lane the
  // delay is too long ever to run out.
  constexpr double Always = 1e9, AWhile = 5;
  toggle->object.SetActive(!beside);
  menu->autoRetractDelay = beside ? Always : AWhile;
  menu->Open();
}

void ReplayControlUI::ShowViewpoint(const std::string& name, bool blue) {
  SetName(*viewpoint, Localised("ReplaySide", name));
  viewpointPlate->picture = TeamPlate(blue, 14);
}

void ReplayControlUI::SetSpeed(int speed) {
  // The clock belongs to the whole engine and keeps this scale after the controls are gone, so
  // hiding and leaving both set it back to 1.
  engine.clock.scale = speed;
  // Sounds keep their pitch: a fast replay has more of them, not higher ones.
  if (AudioManager* const audio = AudioManager::Now()) audio->playbackSpeed = speed == 0 ? 0 : 1;
  // At speed 3 the third button gets Offer and the other two Quiet.
  for (size_t i = 0; i < speeds.size(); ++i) speeds[i]->press = Speeds[i] == speed ? Press::Offer : Press::Quiet;
}

void ReplayControlUI::ChangeViewpointPlayer() {
  auto* replay = dynamic_cast<ReplayGameCoordinator*>(IGameCoordinator::Now());
  if (!replay) return;
  // Read before the change, because binding the screen again can put the speed back to 1. The cast
  // loses nothing, as the speeds are whole numbers.
  const int speed = int(engine.clock.scale);
  replay->ChangeViewpointPlayer();  // this binds the screen again
  SetSpeed(speed);
}

void ReplayControlUI::ExitReplay() {
  constexpr double Seconds = 0.5;
  if (leaving.Playing()) return;
  // A paused replay would otherwise leave the clock at 0 for whatever follows.
  SetSpeed(1);
  Tell(&IBattleTransitionUI::FadeToBlack);
  // The battle is left only after the pause, when the screen has had half a second to darken.
  // `leaving` also blocks a second exit meanwhile.
  leaving = Play(Motion().Pause(Seconds).RealTime().WhenDone([] { Tell(&IGameCoordinator::LeaveBattle); }));
}

Ref<ReplayControlUI> BuildReplayControls(Site screen) {
  constexpr Vec2 Size{616, 122};
  auto controls = screen.Add<ReplayControlUI>(
      "Replay controls", {.anchor = Anchor::Bottom, .size = Size, .position = {42, Tray::Height + 4}, .active = false});
  const Ref<ReplayControlUI> self(*controls);
  controls.AddComponent<BackKey>();
  // A child of the controls and not of the menu, so it stays in reach while the board is folded.
  auto toggle = AddKnob(controls, FromLeft({-80, 0}, {66, 66}), "Sign Gear");
  controls->toggle = toggle;
  toggle->Does([self] { self->menu->ToggleDisplay(); });
  auto menu = AddUnfolding(controls, {.anchor = Anchor::Left, .size = Size, .pivot = Pivot::Left}, Board(22));
  controls->menu = menu;
  menu->fadeCanvasGroup->rect.Make([&](Site board) {
    board.Add<TouchArea>("Board", All());  // a tap between the buttons doesn't move the lane
    auto plate = AddPlate(board, OnCorner(Anchor::Top, {400, 52}, {0, 30}), {});
    controls->viewpointPlate = plate;
    controls->viewpoint = AddName(plate, All({16, 16, 0, 2}), "", Title(23));
    AddKnob(board, FromLeft({24, 0}, {86, 86}), "Sign Leave")->Does([self] { self->ExitReplay(); });
    AddKnob(board, FromRight({24, 0}, {86, 86}), "Sign Swap")->Does([self] {
      self->ChangeViewpointPlayer(), self->menu->Open();
    });
    AddWell(board, Middle({}, {332, 98}), Rgb(0x4A2F30), 48);
    const char* const signs[] = {"Sign Pause", "Sign Play", "Sign Fast"};
    for (size_t i = 0; i < 3; ++i) {
      auto knob = AddKnob(board, Beside(int(i), 3, {84, 84}, 22), signs[i]);
      knob->Does([self, speed = Speeds[i]] { self->SetSpeed(speed), self->menu->Open(); });
      controls->speeds[i] = knob;
    }
  });
  return controls;
}
