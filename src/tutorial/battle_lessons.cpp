#include <algorithm>

#include "battle/coordinators/trainer_game_coordinator.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/session/bots/tutorial_bot.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/unit.h"
#include "catalogue/cards.h"
#include "catalogue/units.h"
#include "tutorial/tutorial_ui.h"
#include "ui/battle/battle_clock.h"
#include "ui/battle/card_ui.h"
#include "ui/battle/gameplay_ui.h"
#include "ui/battle/hand_ui.h"
#include "ui/battle/spawn_unit_button.h"

using battle::TutorialBot;
using Act = TutorialBot::NextActionType;

namespace {

GameplayUI& Screen() { return *GameplayUI::Now(); }
battle::GameSimulationContext* Battle() {
  const IBattleMotion* motion = IBattleMotion::Now();
  return motion ? motion->Context() : nullptr;
}

void BotDoes(Act action, int index = 0, Vector2Fixed place = {}, int milliseconds = 0) {
  auto* trainer = dynamic_cast<TrainerGameCoordinator*>(IGameCoordinator::Now());
  if (TutorialBot* bot = trainer ? trainer->GetTutorialBot() : nullptr)
    bot->AddOneShotAction(action, index, place, milliseconds);
}

using Look = void (TolvarkCameraControl::*)(float seconds, std::function<void()> there);
void See(Look look, float seconds = 1) {
  if (TolvarkCameraControl* eye = TolvarkCameraControl::Seeing()) (eye->*look)(seconds, {});
}
void LetHimLookRound(bool free) {
  if (TolvarkCameraControl* eye = TolvarkCameraControl::Seeing()) eye->SetScrollingState(free);
}

}  // namespace

void TutorialUI::HoldHand(bool held) {
  if (!GameplayUI::Now()) return;
  for (const Ref<SpawnUnitButton>& button : Screen().parts.spawnButtons) button->SetButtonInteractability(!held);
  for (const Ref<CardUI>& card : Screen().parts.hand->cards) card->interactable = !held;
  if (const Ref<kit::PushButton>& cancel = Screen().parts.hand->cardCancelationButton) cancel->interactable = !held;
}

// ---- What a lesson waits for

Routine TutorialUI::Happens(TutorialAction action) {
  const auto done = [this, action] { return happened.erase(action) > 0; };
  if (!done()) co_await Until(done);
}

Routine TutorialUI::HasManaFor(int price) {
  const auto enough = [price] { return Screen().OwnSeat() && Screen().OwnSeat().Missing(price) == 0; };
  if (!enough()) co_await Until(enough);
}

// The clock stands still until he has done it.
Routine TutorialUI::Sends(int slot, TutorialAction action, std::string text) {
  const Ref<SpawnUnitButton> button = Screen().parts.spawnButtons[size_t(slot)];
  co_await Seconds(0.8);
  co_await HasManaFor(button->face.card.mana);
  happened.erase(action);
  button->SetButtonInteractability(true);
  engine.clock.scale = 0;
  Show({button->rect, text});
  co_await Happens(action);
  Show({});
  engine.clock.scale = 1;
  button->SetButtonInteractability(false);
}

Routine TutorialUI::Casts(int cardId, TutorialAction played, std::string text) {
  const auto& cards = Screen().parts.hand->cards;
  const auto found = std::ranges::find_if(cards, [&](const Ref<CardUI>& card) { return card->face.card.id == cardId; });
  if (found == cards.end()) co_return;
  const Ref<CardUI> card = *found;
  co_await HasManaFor(card->face.card.mana);
  happened.erase(played);
  card->interactable = true;
  engine.clock.scale = 0;
  field = object.AsRect()->Make([](Site canvas) {
    return Ref<Rect>(canvas.Add("Field", kit::Middle({0, 210}, {420, 300})));
  });
  for (; !happened.contains(played); co_await NextFrame())  // he may put it back, or drag it there in one go
    Show(Screen().parts.hand->DisplayedCardIndex < 0 ? Step{card->rect, text} : Step{field});
  Show({});
  std::exchange(field, {})->Destroy();
  engine.clock.scale = 1;
}

// ---- The first battle

Routine TutorialUI::FirstMatch() {
  TutorialGuide& now = Session::Now()->guide;
  now.inBattleHandholding = true;
  HoldHand(true);
  LetHimLookRound(false);
  See(&TolvarkCameraControl::MoveToPlayerCastle);
  SetLabel("WelcomeToTolvark");
  co_await Seconds(2.2);
  const struct {
    const char* text;
    Look look;
  } goals[] = {{"DefendCastle", &TolvarkCameraControl::MoveToPlayerCastle},
               {"DefendTowers", &TolvarkCameraControl::MoveToPlayerTowers},
               {"DestroyTowers", &TolvarkCameraControl::MoveToOpponentTowers},
               {"DestroyCastle", &TolvarkCameraControl::MoveToOpponentCastle}};
  for (const auto& goal : goals) {
    See(goal.look);
    SetLabel(goal.text);
    co_await Seconds(2.6);
  }
  SetLabel("");
  See(&TolvarkCameraControl::MoveToPlayerCastle);

  co_await Sends(0, TutorialAction::UnitOne, "RecruitSwordsmen");
  BotDoes(Act::Warrior, 0);
  co_await Sends(0, TutorialAction::UnitOne, "RecruitMoreSwordsmen");
  BotDoes(Act::Warrior, 0);
  co_await Sends(1, TutorialAction::UnitTwo, "RecruitArchers");
  BotDoes(Act::Warrior, 0);
  co_await Sends(1, TutorialAction::UnitTwo, "RecruitMoreArchers");
  BotDoes(Act::Warrior, 1);
  co_await Seconds(2);
  See(&TolvarkCameraControl::MoveToCenter, 2);
  co_await Seconds(7);

  Session::Now()->guide.delayCardUI = false;
  Screen().parts.hand->UpdateCardUI();
  HoldHand(true);
  co_await Casts(CardId::Fireball, TutorialAction::PlayFireball, "CastSpells");
  HoldHand(false);
  Session::Now()->guide.inBattleHandholding = false;
  LetHimLookRound(true);
  co_await Seconds(3);
  BotDoes(Act::UnpauseAI);
  SetLabel("TolvarkEnemyCastle");
  co_await Seconds(3);
  SetLabel("");
  co_await CheckForTolvarkUnits();
}

// Whoever forgets something is reminded of it, until the battle ends.
Routine TutorialUI::CheckForTolvarkUnits() {
  for (;;) {
    co_await Seconds(6);
    const battle::GameSimulationContext* now = Battle();
    if (!now) co_return;
    bool large = false, others = false;
    for (const battle::Unit* unit : now->unitTracker->activePlayerUnits[0]) {
      if (battle::IsBuilding(*unit) || battle::IsTitan(*unit)) continue;
      (unit->unitStats().unitId == UnitId::Ballista ? large : others) = true;
    }
    if (large && others) continue;
    const auto& buttons = Screen().parts.spawnButtons;
    for (size_t slot = 0; slot < buttons.size(); ++slot)
      if (large ? slot < 3 : slot == 3) buttons[slot]->StartTutorialHighlight();
    SetLabel(large ? "ProtectTolvarkUnitTip" : "TolvarkUnitTip");
    co_await Seconds(3);
    for (const Ref<SpawnUnitButton>& button : buttons) button->StopTutorialHighlight();
    SetLabel("");
  }
}

// ---- The second battle

Routine TutorialUI::SecondMatch() {
  TutorialGuide& now = Session::Now()->guide;
  now.inBattleHandholding = true;
  HoldHand(true);
  co_await Seconds(0.5);
  Show({Screen().parts.timer->rect, now.lostSecondMatch ? "DontBeDiscouraged" : "GameTimer"});
  co_await Seconds(4.5);
  Show({});
  co_await Casts(CardId::OrcThrasher, TutorialAction::PlayOrcThrasher, "SummonTitan");
  co_await Seconds(2);
  BotDoes(Act::Card, 0, {0, 30000}, 3000);
  BotDoes(Act::UnpauseAI);
  HoldHand(false);
  Session::Now()->guide.inBattleHandholding = false;
  SetLabel("SpellsTip");
  co_await Seconds(5);
  SetLabel("");
  co_await CheckForTolvarkUnits();
}
