#include "tutorial/tutorial_ui.h"

#include <ranges>

#include "app/game_master.h"
#include "core/texts.h"
#include "engine/ui/interface.h"
#include "engine/ui/motions.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/battle/gameplay_ui.h"
#include "ui/battle/hand_ui.h"
#include "ui/menu/main_menu_ui.h"
#include "webapi/tutorial_requests.h"

using namespace kit;

namespace {
constexpr Vec2 LabelSize{640, 134};
constexpr int OverScreens = 20, OverAll = 400;                // the first is below rewards and popups
constexpr float LabelOnLeft = 350;                            // its middle, from the left edge of a wide screen
constexpr Vec2 SkipInMenu{192, -42}, SkipInBattle{10, -168};  // in the header, between name and gold; below the clock
}  // namespace

void TutorialUI::WhenCreated() {
  Session& session = *Session::Now();
  session.guide.active = session.player->currentActiveTutorial;
  session.guide.delayKingdomBenefitUI = session.guide.active != Tutorial::None;
  Listen(session.tutorialAction, &TutorialUI::TriggerTutorialEvent);
  Listen(GameMaster::Now()->freeToFight, &TutorialUI::CheckForTutorialFight);
}

void TutorialUI::TriggerTutorialEvent(TutorialAction action) {
  if (action == TutorialAction::ReceiveTutorialChest) chestReceived = true;
  if (action == TutorialAction::ReceivedTutorialGems) gemsReceived = true;
  const Tutorial active = Session::Now()->guide.active;
  if (active != Tutorial::TutorialFirstMatch && active != Tutorial::TutorialSecondMatch) return;
  if (action == TutorialAction::MatchComplete) return DisableTutorial();
  if (action == TutorialAction::None) {
    happened.clear();
    lesson.Stop();
    lesson = Start(active == Tutorial::TutorialFirstMatch ? FirstMatch() : SecondMatch());
  }
  happened.insert(action);
}

// Tutorial battles that were lost or abandoned start again.
void TutorialUI::CheckForTutorialFight() {
  TutorialGuide& now = Session::Now()->guide;
  const bool first = now.active == Tutorial::TutorialFirstMatch;
  if (!first && now.active != Tutorial::TutorialSecondMatch) return;
  now.delayCardUI = now.delayTimerUI = first;
  GameMaster::Now()->PlayTutorial(first ? 0 : 1);
}

void TutorialUI::DisableTutorial() {
  lesson.Stop();
  StopRoutines();
  Show({});
  SetLabel("");
  HoldHand(false);
  ShowTroops(true);
  engine.clock.scale = 1;
  TutorialGuide& now = Session::Now()->guide;
  now.delayCardUI = now.delayTimerUI = now.inBattleHandholding = false;
  chestAsked = chestReceived = false;  // each tutorial battle awards its own chest
}

// In the menu, the next step is shown as soon as nothing else is moving.
void TutorialUI::EachFrame() {
  FinishAtBattle();
  const bool guides = Session::Now()->guide.active != Tutorial::None, asked = IsAsked();
  const MainMenuUI* menu = static_cast<MainMenuUI*>(IMainMenu::Now());
  const bool inMenu = menu && menu->rect.Active();
  SetSkipTutorialActive(guides && !asked && !RevealsSomething());
  if (skip) skip->position = inMenu ? SkipInMenu : SkipInBattle;
  if (label) label->SetActive(!asked && !TopPopup(engine));  // it would lie over the popup
  if (std::exchange(wasInMenu, inMenu) && !inMenu) Show({});
  if (guides && inMenu && !asked && Time().unscaled >= looksAgain) {
    looksAgain = Time().unscaled + LookInterval;
    const Step next = NextInMenu();
    // While a request is under way the record is out of date, and a new step might repeat what the player has done.
    const bool early = GameMaster::Now()->WaitsForServer() && !(guide && guide->target == next.target);
    Show(next.target && !early && BringIntoView(*next.target) ? next : Step{});
  }
  if (guide) guide->object.SetActive(!asked && (!guide->target || IsInSight(*guide->target)));
  const bool framed = guide && guide->target && guide->Active() && guide->fade->alpha == 1;  // its hole starts wider
  clickBlock->SetActive(guides && inMenu && !framed);
}

void TutorialUI::Show(const Step& step) {
  if (guide && step.target && guide->target == step.target && guideText == step.text) return;
  if (guide) guide->Done();
  guide = {}, guideText = step.text;
  if (step.target) guide = PointAt(step.target, step.text.empty() ? "" : Localised(step.text), step.gesture);
}

// Whether the target is on the screen, and nothing in front of it takes the touches at its middle.
bool TutorialUI::IsInSight(const Rect& target) const {
  const Vec2 middle = target.ScreenMiddle();
  if (!target.ActiveInScene() || target.ToScreen().Bounds(target.Area()).Empty() ||
      !Box{{}, engine.interface.screen.size}.Contains(middle))
    return false;
  const std::vector<Canvas*> canvases = engine.interface.Canvases();
  for (const Canvas* canvas : canvases | std::views::reverse) {
    if (canvas->order >= GuideOrder) continue;  // it covers the guide, too
    for (const DrawItem& item : canvas->Drawn() | std::views::reverse) {
      if (!item.widget->Active()) continue;
      const Rect& drawn = item.widget->rect;
      if (drawn.IsBelow(target)) return item.clip.Contains(middle);
      if (item.touchable && &drawn != clickBlock.Get() && item.clip.Contains(middle) &&
          item.area.Contains(item.place.Inverse(middle)))
        return target.IsBelow(drawn);
    }
    if (target.IsBelow(canvas->rect)) break;
  }
  return true;
}

void TutorialUI::SetLabel(const char* text, const char* speaker) {
  const float width = object.AsRect()->Width();
  const float aside = width < TwoPhones ? 0 : LabelOnLeft - width / 2;  // beside the lane, if there is room
  ShowLabel(FromTop({aside, 330}, LabelSize), text, speaker);
}

// Above the tray and the line on its edge or, if the tray is beside the lane, in the other corner.
void TutorialUI::SetHint(const char* text, const char* speaker) {
  constexpr float OverTray = 104, OverEdge = 88;
  const Rect& canvas = *object.AsRect();
  const Tray& tray = *GameplayUI::Now()->parts.hand->tray;
  const float top = canvas.FromScreen(tray.rect.ToScreen() * tray.rect.Area().max).y;
  ShowLabel(FromBottom(tray.IsBesideLane() ? Vec2{LabelOnLeft - canvas.Width() / 2, OverEdge} : Vec2{0, top + OverTray},
                       LabelSize),
            text, speaker);
}

void TutorialUI::ShowLabel(const Placement& place, const char* text, const char* speaker) {
  if (label) std::exchange(label, {})->Destroy();
  if (!*text) return;
  PlaySound(engine, "Guide");
  label =
      object.AsRect()->Make([&](Site canvas) { return Ref<Rect>(AddSpeech(canvas, place, Localised(text), speaker)); });
  label->scale = {0.5f, 0.5f};
  Play(ScaleTo(*label, 1, 0.4).Eased(Ease::OutBack).RealTime());
}

// ---- Skipping the tutorial

void TutorialUI::SetSkipTutorialActive(bool active) {
  if (skip) skip->SetActive(active && Rules().ShowSkipTutorialButton);
}

// The guide hides while a popup asks the player something.
bool TutorialUI::IsAsked() const {
  const Ref<Popup> popup = TopPopup(engine);
  return (popup && popup->asks) || (leavePopup && !leavePopup->Closing());
}

// The question lies above the loading screen, and stays when a battle begins or ends.
void TutorialUI::AskWhetherToSkip() {
  if (IsAsked()) return;
  leavePopup = object.AsRect()->Make(
      BuildQuestion,
      Question{Localised("SkipTutorial"), Localised("SkipTutorialQuestion"), {}, Localised("Yes"), Localised("No")},
      [](bool yes) {
        if (yes) ExitTutorial();
      });
}

// The next login waits in the same queue, so it finds the tutorial skipped.
void TutorialUI::ExitTutorial() {
  FixTutorialWebRequest::Send(Tutorial::None, 0);
  GameMaster::Now()->TryARestart();
}

Ref<Component> BuildTutorial(Site scene) {
  auto canvas = AddCanvas(scene, "Tutorial", OverAll);
  const Ref<TutorialUI> self = canvas.AddComponent<TutorialUI>();
  auto low = AddCanvas(scene, "Lesson", OverScreens);
  self->clickBlock = low.Add<TouchArea>("Between steps", All(-20))->rect;
  self->field = low.Add("Field", Middle({}, {420, 300}));
  auto corner = canvas.Add("Corner", All());
  corner.AddComponent<SafeArea>();
  auto skip =
      AddButton(corner, {.anchor = Anchor::TopLeft, .size = {140, 48}, .position = SkipInBattle, .pivot = Pivot::Left},
                Localised("Skip"), Press::Quiet);
  self->Listen(skip->clicked, [self] { self->AskWhetherToSkip(); });
  self->skip = Ref<Rect>(skip);
  self->skip->SetActive(false);  // until it is known whether there is something to skip
  return self;
}
