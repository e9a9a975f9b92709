// A new player who does what the tutorial's guide shows.
#pragma once

#include "tests/flows/game.h"
// after it, since the battle screen brings a second Arena into view
#include "app/game_master.h"
#include "catalogue/cards.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "programs/walk/fight.h"
#include "shared_data/json.h"
#include "ui/battle/end_game_ui.h"

class Pupil : public Game {
 public:
  explicit Pupil(Tutorial from, GameSetup setup = {}) : Game((setup.teaches = true, setup)) {
    if (from == Tutorial::TutorialSecondMatch || from == Tutorial::TutorialSecondMetagame)
      Call(Me(), "player/$/fixtutorial/3/0");  // moves past the first lesson in the menu
    Call(Me(), "player/$/settutorial/" + std::to_string(int(from)) + "/0");
    Launch();
  }

  bool fights = false;  // otherwise battles are won at once

  static bool InBattle() { return BattleRuns() && GameplayUI::Now()->OwnSeat().context->gameRunning; }
  static void DecideLesson(bool won) {
    battle::GameSimulationContext& battle = *GameplayUI::Now()->OwnSeat().context;
    battle.CastleDestroyed(won ? 1 : 0), battle.EndGameSimulation(BattleCompletedReason::GameComplete);
  }

  // What the guide points at, and what it says: "Use", or "Battle: Try your new titan". Empty if there is no guide.
  std::string Pointer() {
    const Ref<kit::Guide> guide = ShownGuide(*this);
    if (!guide) return "";
    return guide->target->name + (guide->speech ? ": " + guide->speech->FindBelow<Label>()->Text() : "");
  }

  static bool IsCutOff(const Rect& thing) {  // by the edge of its page
    const auto placeOf = [](const Rect& rect) { return rect.ToScreen().Bounds(rect.Area()); };
    const Ref<ScrollView> page = thing.FindAbove<ScrollView>();
    return page && placeOf(thing).Overlap(placeOf(page->rect)) != placeOf(thing);
  }

  void GoOn() {
    const Ref<kit::Guide> guide = ShownGuide(*this);
    const Box screen{{}, client.engine.interface.screen.size};
    EXPECT_TRUE(!guide || screen.Contains(guide->target->ScreenMiddle())) << "out of reach: " << Pointer();
    EXPECT_FALSE(guide && IsCutOff(*guide->target)) << "partly hidden: " << Pointer();
    EXPECT_FALSE(guide && guide->speech && (Seen("Gain") || Seen("Flight"))) << "gains cross the words: " << Pointer();
    if (CanTap("Try Again"))
      Tap("Try Again"), Run(1);
    else if (InBattle() && !fights)
      DecideLesson(true);
    else if (InBattle() && !guide && !Session::Now()->guide.inBattleHandholding)
      PlaySomething(*this);
    else
      FollowGuide(*this);
    Run(0.5);
  }

  // Throws if the tutorial does not get there.
  void FollowUntil(const std::function<bool()>& there, int steps = 300) {
    for (; !there(); GoOn())
      if (--steps < 0) throw std::runtime_error("stuck at \"" + Pointer() + "\"\n" + Screen());
  }
  void FollowTo(const std::string& part) {
    FollowUntil([&] { return Pointer().find(part) != std::string::npos; });
  }
  bool Graduated() { return Record().currentActiveTutorial == Tutorial::None; }
};

// What the tutorial can change in an account.
inline std::string Belongings(const Player& player) {
  const PlayerProgress& has = player.PlayerProgress;
  std::string all = Format("{0} gold, {1} gems, {2} experience, {3} free chest slots, {4} cards", has.Gold, has.Gems,
                           has.CumulativeExperience, player.EmptyChestSlots(), int(has.Cards.size()));
  std::set<std::string> grown;
  for (const Card& card : has.Cards)
    if (card.Level || card.Quantity)
      grown.insert(Format(", {0} {1}+{2}", CardId::NameOf(card.CardId), card.DisplayLevel(), card.Quantity));
  for (const std::string& card : grown) all += card;
  for (const Deck& deck : player.Decks) all += ", " + WriteJson(deck.SpellCards);
  return all;
}

// Those of a player who has followed the guide without a mishap. "2+0" is a card's level and its spare copies.
inline constexpr const char* AfterTheTutorial =
    "1130 gold, 104 gems, 8 experience, 4 free chest slots, 17 cards, Fireball 2+0, GravityWell 1+1, OrcThrasher 1+1, "
    "Phantom 1+1, Sorcerer 1+1, Swordsman 2+0, [14,38,30,29,35,18,33,41], [14,38,30,29,35,18,33,39], "
    "[14,38,30,29,35,18,33,39]";
