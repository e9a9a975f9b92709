/*
 * Scripts the two tutorial battles as coroutines that lock the player's controls, free one at a
 * time and wait until it has been used. The steps share the set of happened actions: a lesson
 * clears its action first, then stops the game clock and waits for the action to turn up.
 * Meanwhile the script moves the camera and gives the tutorial bot single orders, until it hands
 * the battle over by unpausing the bot's AI. Both battles end in the same watch over the player's
 * Ballista and its guards.
 */
#include <algorithm>
#include <numbers>

#include "app/battle_positions.h"
#include "battle/coordinators/trainer_game_coordinator.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/kingdoms/kingdom_visualizers.h"
#include "battle/session/bots/tutorial_bot.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/unit.h"
#include "catalogue/cards.h"
#include "catalogue/units.h"
#include "engine/ui/interface.h"
#include "engine/ui/motions.h"
#include "tutorial/tutorial_ui.h"
#include "ui/battle/battle_clock.h"
#include "ui/battle/building_state_ui.h"
#include "ui/battle/card_ui.h"
#include "ui/battle/gameplay_ui.h"
#include "ui/battle/hand_ui.h"
#include "ui/battle/mana_bar.h"
#include "ui/battle/spawn_unit_button.h"

using battle::TutorialBot;
using BotAct = TutorialBot::NextActionType;

namespace {

// Needs an existing GameplayUI, which is why HoldHand and ShowTroops test for one before they call
// this.
GameplayUI& BattleScreen() { return *GameplayUI::Now(); }
// Null when there is no battle motion, which CheckForTolvarkUnits takes as the end of the battle.
battle::GameSimulationContext* Battle() {
  const IBattleMotion* motion = IBattleMotion::Now();
  return motion ? motion->Context() : nullptr;
}

// Does nothing unless the current coordinator is a trainer game with a tutorial bot; the cast also
// covers a missing coordinator.
void BotDoes(BotAct action, int index = 0, Vector2Fixed place = {}, int milliseconds = 0) {
  auto* trainer = dynamic_cast<TrainerGameCoordinator*>(IGameCoordinator::Now());
  if (TutorialBot* bot = trainer ? trainer->GetTutorialBot() : nullptr)
    bot->AddOneShotAction(action, index, place, milliseconds);
}

using CameraMove = void (TolvarkCameraControl::*)(float seconds, std::function<void()> there);
void MoveCamera(CameraMove move, float seconds = 1) {
  if (TolvarkCameraControl* camera = TolvarkCameraControl::Seeing()) (camera->*move)(seconds, {});
}
void AllowScrolling(bool free) {
  if (TolvarkCameraControl* camera = TolvarkCameraControl::Seeing()) camera->SetScrollingState(free);
}

// Used both for the flash of a building and for the wait before the next goal, so the two stay in
// step.
constexpr float GoalSeconds = 2.6f;

// Hops above a building, and follows it when the camera moves.
class GoalArrow final : public Widget {
 public:
  Ref<KingdomBuilding> goal;

 private:
  void Arrange() override {
    constexpr float Above = 120, Hop = 24;
    if (!goal || !BattleScreen().OwnSeat()) return;
    // The absolute sine drops to 0 twice a second, so the arrow makes two hops a second between
    // 120 and 144 units up. Unscaled time keeps it hopping whatever the clock's scale is.
    const float up = Above + Hop * float(std::abs(std::sin(Time().unscaled * 2 * std::numbers::pi)));
    const Vec2 screen = engine.interface.screen.size;
    Vec2 at =
        BattleScreen().OwnSeat().camera->ToScreen(goal->place.World().position + goal->GetProjectileTargetOffset());
    // The parent's up vector turns the height from layout units into screen units, so the hop
    // looks alike at each window size.
    at.y = std::min(at.y + up * rect.ParentRect()->ToScreen().up.y, screen.y * 0.91f);  // below the clock
    rect.SetScreenPosition(at);
  }
};

// Without a tracker for the player the list is empty, and the goal is then shown without arrows.
std::vector<Ref<KingdomBuilding>> GoalsOf(int player, bool towers) {
  const auto* land = KingdomAssetTracker::Of(player);
  if (!land) return {};
  if (towers) return {land->frontTower, land->backTower};
  return {land->castle};
}

// Where to aim a spell: at the enemy with the most others around it, as they will stand when it takes effect a second
// later.
Vec3 AmongEnemies(float radius) {
  std::vector<Vec3> places;
  for (const battle::Unit* unit : Battle()->unitTracker->activePlayerUnits[1])
    if (!battle::IsBuilding(*unit)) places.push_back(ToVector3(unit->Position + unit->Velocity));
  // Each place counts itself too. With units at 0, 1 and 5 on a line and a radius of 2, the counts
  // are 2, 2 and 1, and the first unit wins the tie.
  const auto near = [&](Vec3 place) {
    return std::ranges::count_if(places, [&](Vec3 other) { return (other - place).Length() <= radius; });
  };
  const auto best = std::ranges::max_element(places, {}, near);
  // With no enemy units on the field the aim falls back to the origin.
  return best == places.end() ? Vec3() : *best;
}
constexpr Vec3 BeforeOwnTowers{0, 0, -14};

// Goes through the visualizer, which a unit may lack, and not through the simulated unit.
void BlinkEnemies() {
  for (const battle::Unit* unit : Battle()->unitTracker->activePlayerUnits[1])
    if (!battle::IsBuilding(*unit) && unit->unitVisualizer) unit->unitVisualizer->HandleDamage();
}

}  // namespace

// Locks or frees everything at once. The lessons lock all of it first, so that the single button
// or card they free is the only one that responds.
void TutorialUI::HoldHand(bool held) {
  if (!GameplayUI::Now()) return;
  for (const Ref<SpawnUnitButton>& button : BattleScreen().parts.spawnButtons) button->SetButtonInteractability(!held);
  for (const Ref<CardUI>& card : BattleScreen().parts.hand->cards) card->interactable = !held;
  if (const Ref<kit::PushButton>& cancel = BattleScreen().parts.hand->cardCancelationButton)
    cancel->interactable = !held;
}

// The unit cards stay below the screen until the lesson explains them.
void TutorialUI::ShowTroops(bool shown) {
  if (!GameplayUI::Now()) return;
  for (const Ref<SpawnUnitButton>& button : BattleScreen().parts.spawnButtons) {
    // Showing slides the buttons up over half a second, while hiding puts them at -320 at once.
    if (shown)
      Play(MoveYTo(button->rect, 0, 0.5).Eased(Ease::OutCubic).RealTime());
    else
      button->rect.position.y = -320;
  }
}

// ---- Steps of a lesson

Routine TutorialUI::WaitFor(TutorialAction action) {
  // Erasing consumes the action, so a later wait for the same one needs it to happen again.
  const auto done = [this, action] { return happened.erase(action) > 0; };
  // The first test catches an action that came before the wait, which then ends without
  // suspending.
  if (!done()) co_await Until(done);
}

// Also waits for the player's own seat, which may not be there yet.
Routine TutorialUI::WaitForMana(int price) {
  const auto enough = [price] { return BattleScreen().OwnSeat() && BattleScreen().OwnSeat().Missing(price) == 0; };
  if (!enough()) co_await Until(enough);
}

// Points at a place until the player taps, or for a few seconds.
Routine TutorialUI::Explain(Ref<Rect> place, std::string text) {
  constexpr double Shortest = 1, Longest = 6;
  Show({place, text, kit::Gesture::Look});
  // Taps in the first second are ignored, so one left over from the previous step does not skip
  // the text.
  co_await Seconds(Shortest);
  // One second has already passed, so 5 more make up the longest time of 6.
  const double end = Time().game + Longest - Shortest;
  const auto seen = [this, end] { return engine.interface.pointer.wentDown || Time().game > end; };
  co_await Until(seen);
  Show({});
}

// Ends at the first touch or when the time is up, without checking that the player really swiped;
// FirstMatch looks for ScrollToBase itself.
Routine TutorialUI::TeachSwipe(kit::Gesture direction, double seconds) {
  const float start = direction == kit::Gesture::SwipeUp ? 0.36f : 0.5f;  // the finger stays below the words
  // A function instead of a fixed point, so that the place can be worked out anew when the window
  // changes size.
  const auto lane = [this, start] { return engine.interface.screen.size * Vec2{0.5f, start}; };
  guide = kit::PointAt(engine, lane, direction);
  const double end = Time().game + seconds;
  const auto done = [this, end] { return engine.interface.pointer.wentDown || Time().game > end; };
  co_await Until(done);
  Show({});
}

// Pauses the battle until the player has sent the unit.
Routine TutorialUI::TeachTroop(int slot, TutorialAction action, std::string text, double pause) {
  const Ref<SpawnUnitButton> button = BattleScreen().parts.spawnButtons[size_t(slot)];
  co_await Seconds(pause);
  // The mana must be there before the clock stops, or the player could not pay for the unit during
  // the pause.
  co_await WaitForMana(button->face.card.mana);
  // Forgets earlier recruits of this kind; otherwise a leftover one would end the wait below at
  // once.
  happened.erase(action);
  button->SetButtonInteractability(true);
  engine.clock.scale = 0;
  Show({button->rect, text});
  co_await WaitFor(action);
  Show({});
  engine.clock.scale = 1;
  // Locked again, so that the player cannot send more units before the next lesson.
  button->SetButtonInteractability(false);
}

Routine TutorialUI::TeachCard(int cardId, TutorialAction played, std::string text, std::string aim) {
  const auto& cards = BattleScreen().parts.hand->cards;
  const auto found = std::ranges::find_if(cards, [&](const Ref<CardUI>& card) { return card->face.card.id == cardId; });
  // If the card is not in the hand, the lesson is skipped before anything has been paused or
  // unlocked.
  if (found == cards.end()) co_return;
  // Copied out of the hand, because the hand may change during the waits below and leave the
  // iterator stale.
  const Ref<CardUI> card = *found;
  co_await WaitForMana(card->face.card.mana);
  happened.erase(played);
  card->interactable = true;
  engine.clock.scale = 0;
  constexpr double BlinkPause = 0.75;
  // Zero makes the first blink come as soon as the player starts to aim.
  double nextBlink = 0;
  const bool burns = cardId == CardId::Fireball;
  // Worked out after the clock has stopped, so the chosen spot stays right for as long as the
  // player takes to aim.
  const Vec3 spot = burns ? AmongEnemies(BattleScreen().parts.hand->ReachOf(card->face).radius) : BeforeOwnTowers;
  if (TolvarkCameraControl* camera = TolvarkCameraControl::Seeing()) camera->SetChaseObjectPosition(spot);
  for (; !happened.contains(played); co_await NextFrame()) {  // the player may put it back, or drag it there in one go
    // Placed anew in each frame, because the camera may still be moving towards the spot.
    field->SetScreenPosition(BattleScreen().OwnSeat().camera->ToScreen(spot));
    // An index of 0 or more means that a card is being played, so the guide moves from the card to
    // the spot on the field, and back if the card is put down.
    const bool aims = BattleScreen().parts.hand->DisplayedCardIndex >= 0;
    Show(aims ? Step{field, aim} : Step{card->rect, text});
    // Measured in unscaled time, since the game clock stands still here.
    if (burns && aims && Time().unscaled >= nextBlink) nextBlink = Time().unscaled + BlinkPause, BlinkEnemies();
  }
  Show({});
  engine.clock.scale = 1;
}

// ---- The first battle

Routine TutorialUI::FirstMatch() {
  TutorialGuide& now = Session::Now()->guide;
  now.inBattleHandholding = true;
  HoldHand(true);
  ShowTroops(false);
  AllowScrolling(false);
  MoveCamera(&TolvarkCameraControl::MoveToPlayerCastle);
  SetLabel("WelcomeToTolvark");
  co_await Seconds(2.2);
  // Ordered as a walk across the field, from the player's own castle to the opponent's. Player 0
  // is the user and 1 the opponent.
  const struct {
    const char* text;
    CameraMove move;
    int player;
    bool towers;
  } goals[] = {{"DefendCastle", &TolvarkCameraControl::MoveToPlayerCastle, 0, false},
               {"DefendTowers", &TolvarkCameraControl::MoveToPlayerTowers, 0, true},
               {"DestroyTowers", &TolvarkCameraControl::MoveToOpponentTowers, 1, true},
               {"DestroyCastle", &TolvarkCameraControl::MoveToOpponentCastle, 1, false}};
  for (const auto& goal : goals) {
    MoveCamera(goal.move);
    SetLabel(goal.text);
    // It would cover the buildings. Above them it has room beside "Skip" or, on an upright tablet, just below it.
    const float width = object.AsRect()->Width(), higher = width < 740 ? 0 : width < 960 ? 60 : 200, lower = 300;
    // Only a centred label is moved. At a width of 800 it rises by 60 for the player's own towers,
    // drops by 300 for both enemy goals and stays put for the player's own castle.
    if (label->position.x == 0) label->position.y += goal.player == 1 ? -lower : goal.towers ? higher : 0;
    label->Make([&](Site words) {
      kit::AddPicture(words, kit::OnCorner(Anchor::TopRight, {92, 92}, {-30, 4}),
                      kit::Token(goal.player == 0 ? "Tower shield" : "Swords"));
      const Color side = goal.player == 0 ? kit::tint::Blue : kit::tint::Red;
      for (const Ref<KingdomBuilding>& building : GoalsOf(goal.player, goal.towers)) {
        if (building->hasDied) continue;
        building->FlashColor(GoalSeconds);
        auto arrow = words.Add<GoalArrow>("Goal", kit::Middle({}, {100, 100}));
        arrow->goal = building;
        // The larger cream arrow is added first, so it shows as a rim around the coloured one.
        for (const auto& [size, color] : {std::pair{110.0f, kit::tint::Cream}, {88.0f, side}})
          kit::AddArrow(arrow, kit::Middle({}, {size, size}), -90, color);
      }
    });
    co_await Seconds(GoalSeconds);
  }
  SetLabel("SwipeHome");
  // Cleared before scrolling is allowed, so that only a scroll made from now on counts.
  happened.erase(TutorialAction::ScrollToBase);
  AllowScrolling(true);
  // At most three rounds of 4 seconds and a pause of 1, so a player who never swipes is held up
  // for about 15 seconds and then goes on.
  for (int tries = 0; tries < 3 && !happened.contains(TutorialAction::ScrollToBase); ++tries) {
    co_await TeachSwipe(kit::Gesture::SwipeUp, 4);
    co_await Seconds(1);
  }
  AllowScrolling(false);
  SetLabel("");
  // The player may have scrolled anywhere, so the camera is brought back for the troop lessons.
  MoveCamera(&TolvarkCameraControl::MoveToPlayerCastle);

  ShowTroops(true);
  co_await TeachTroop(0, TutorialAction::UnitOne, "RecruitSwordsmen");
  // The bot answers each recruit with one unit of its own, so that the enemies for the spell
  // lesson are on their way.
  BotDoes(BotAct::Warrior, 0);
  co_await TeachTroop(0, TutorialAction::UnitOne, "RecruitMoreSwordsmen", 4.5);  // after the first squad has appeared
  BotDoes(BotAct::Warrior, 0);
  co_await TeachTroop(1, TutorialAction::UnitTwo, "RecruitArchers");
  BotDoes(BotAct::Warrior, 0);
  co_await Explain(BattleScreen().parts.mana->rect, "ManaTip");  // the player has used it up by now
  co_await TeachTroop(1, TutorialAction::UnitTwo, "RecruitMoreArchers");
  BotDoes(BotAct::Warrior, 1);
  co_await Seconds(2);
  MoveCamera(&TolvarkCameraControl::MoveToCenter, 2);
  co_await Seconds(9);  // until both sides meet

  Session::Now()->guide.delayCardUI = false;
  BattleScreen().parts.hand->UpdateCardUI();
  // Locks the hand once more, as UpdateCardUI may have changed the cards since the first lock.
  // TeachCard then frees just the one it needs.
  HoldHand(true);
  co_await TeachCard(CardId::Fireball, TutorialAction::PlayFireball, "CastSpells", "AimSpell");
  // From here on the player has full control; the bot's AI follows a few seconds later.
  HoldHand(false);
  Session::Now()->guide.inBattleHandholding = false;
  AllowScrolling(true);
  co_await Seconds(3);
  BotDoes(BotAct::UnpauseAI);
  SetHint("TolvarkEnemyCastle");
  co_await Seconds(3);
  SetLabel("");
  co_await CheckForTolvarkUnits();
}

// Reminds players who forget their Ballista, or its guards, until the battle ends.
Routine TutorialUI::CheckForTolvarkUnits() {
  constexpr size_t Place = 3;
  double pause = 6;  // grows with each hint, since the player may have a reason to wait
  const auto& buttons = BattleScreen().parts.spawnButtons;
  // Ends at once if the fourth button does not hold the Ballista.
  while (buttons[Place]->face.card.id == CardId::Ballista) {
    co_await Seconds(pause);
    const battle::GameSimulationContext* now = Battle();
    if (!now) co_return;
    bool ballista = false, guards = false, seen = false, nearer = false;
    const Camera& camera = *BattleScreen().OwnSeat().camera;
    for (const battle::Unit* unit : now->unitTracker->activePlayerUnits[0]) {
      if (battle::IsBuilding(*unit) || battle::IsTitan(*unit)) continue;
      (unit->unitStats().unitId == UnitId::Ballista ? ballista : guards) = true;
      const Vec2 place = camera.ToScreen(ToVector3(unit->Position));
      // One unit in view is enough for seen, and one below the lower edge of the view is enough
      // for nearer.
      seen |= camera.Area().Contains(place), nearer |= place.y < camera.Area().min.y;
    }
    if (ballista && guards) {
      if (!seen) co_await TeachSwipe(nearer ? kit::Gesture::SwipeUp : kit::Gesture::SwipeDown, 3);
      // Nothing needs sending, so the pause does not grow.
      continue;
    }
    // No hint for a Ballista the player cannot pay for yet; the next look comes after the same
    // pause.
    if (!ballista && BattleScreen().OwnSeat().Missing(buttons[Place]->face.card.mana) > 0) continue;
    // With a Ballista on the field the other slots light up, as it needs guards; without one only
    // its own slot does, even if guards are missing too.
    for (size_t slot = 0; slot < buttons.size(); ++slot)
      if (ballista != (slot == Place)) buttons[slot]->StartTutorialHighlight();
    // The waits run 6, 9, 13.5 seconds and so on.
    pause *= 1.5;
    ballista ? SetHint("ProtectTolvarkUnitTip") : SetHint("TolvarkUnitTip", "Ballista");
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
  BattleScreen().parts.timer->StartTimerBlinking();
  co_await Explain(BattleScreen().parts.timer->rect, now.lostSecondMatch ? "DontBeDiscouraged" : "GameTimer");
  BattleScreen().parts.timer->EndTimerBlinking();
  // Skipped after a defeat, when the player has already seen it.
  if (!now.lostSecondMatch) co_await Explain(BattleScreen().parts.buildings->rect, "ScoreBoard");
  co_await TeachCard(CardId::OrcThrasher, TutorialAction::PlayOrcThrasher, "SummonTitan", "AimTitan");
  co_await Seconds(2);
  // Queued ahead of the unpausing, so the bot has this order before its own AI takes over.
  BotDoes(BotAct::Card, 0, {0, 30000}, 3000);
  BotDoes(BotAct::UnpauseAI);
  MoveCamera(&TolvarkCameraControl::MoveToOpponentTowers, 4);  // where the titan is heading
  HoldHand(false);
  Session::Now()->guide.inBattleHandholding = false;
  SetHint("SpellsTip");
  for (const Ref<CardUI>& card : BattleScreen().parts.hand->cards) card->StartTutorialHighlight();
  co_await Seconds(5);
  for (const Ref<CardUI>& card : BattleScreen().parts.hand->cards) card->StopTutorialHighlight();
  SetLabel("");
  co_await CheckForTolvarkUnits();
}
