// Guides a new player through two battles and two sessions in the menu. In the menu, each next step follows from the
// player's record and from what is open: whatever the player has done in the meantime, the tutorial shows what is
// missing and cannot get stuck. In a battle, the lesson is a routine that ends with it.
#pragma once

#include <set>

#include "engine/object/object.h"
#include "engine/time/routine.h"
#include "session/session.h"
#include "session/tutorial_actions.h"
#include "ui/kit/notices.h"

class TutorialUI final : public Component {
 public:
  // What to tap next. Without a place nothing is shown: something is on its way, or open.
  struct Step {
    Ref<Rect> target = {};
    std::string text = {};  // a key
    kit::Gesture gesture = kit::Gesture::Tap;
  };

  Ref<Rect> skip;  // made by the layout
  void AskWhetherToSkip();

 private:
  void WhenCreated() override;
  void EachFrame() override;
  void TriggerTutorialEvent(TutorialAction action);
  void CheckForTutorialFight();
  void DisableTutorial();  // what belongs to a battle ends with it
  void Show(const Step& step);
  void SetLabel(const char* text, const char* speaker = "Healer");  // nothing: takes it away
  void SetSkipTutorialActive(bool active);
  bool IsAsked() const;
  static void ExitTutorial();

  // menu_lessons.cpp
  bool RevealsSomething() const;  // the end of a battle, a chest, a card, a name: the player is busy with it
  Step NextInMenu();
  bool BringIntoView(const Rect& target);  // false: it is on its way
  void LetPass(Motion motion);
  Step FirstMetagame();
  Step SecondMetagame();
  std::optional<Step> ChestLesson(int chestId);  // none: it has been opened
  Step GemLesson();
  std::optional<Step> ShopLesson(int titan);  // none: it is not for sale, or too expensive
  std::optional<Step> DeckLesson(int titan);  // none: it is in the deck, or cannot be
  std::optional<Step> UpgradeLesson(int card, bool troop, const char* text);
  void Store(Tutorial tutorial, int step);  // once, if it is further than before
  void Finish();

  // battle_lessons.cpp
  Routine FirstMatch();
  Routine SecondMatch();
  Routine Sends(int slot, TutorialAction action, std::string text, double pause = 1);
  // First the card is pointed at, then the place where it belongs.
  Routine Casts(int cardId, TutorialAction played, std::string text, std::string aim);
  Routine CheckForTolvarkUnits();
  Routine Happens(TutorialAction action);
  Routine HasManaFor(int price);
  Routine Explains(Ref<Rect> place, std::string text);
  Routine Swipes(kit::Gesture direction, double seconds);  // shows the gesture until the player makes it, or time is up
  void HoldHand(bool held);                                // troops and cards wait for their turn
  void ShowTroops(bool shown);

  Ref<kit::Guide> guide;
  std::string said;                   // by the guide
  Ref<Rect> label, field;             // the field: where a card is to be put
  std::set<TutorialAction> happened;  // in this battle
  RoutineHandle lesson;
  bool chestAsked = false, chestReceived = false, gemsAsked = false, gemsReceived = false, wasInMenu = false;
  double stuckSince = 0, looksAgain = 0;
};

Ref<Component> BuildTutorial(Site scene);
