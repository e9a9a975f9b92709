// Guides a new player through two battles and two sessions in the menu. In the menu, each next step follows from the
// player's record and from what is open: whatever the player has done in the meantime, the tutorial shows what is
// missing and cannot get stuck. In a battle, the lesson is a routine that ends with it. The guide is only shown while
// its target is in sight; otherwise the player deals with whatever covers that, or the server is asked for a repair.
#pragma once

#include <set>

#include "engine/object/object.h"
#include "engine/time/routine.h"
#include "session/session.h"
#include "session/tutorial_actions.h"
#include "ui/kit/notices.h"
#include "ui/kit/popup.h"

class TutorialUI final : public Component {
 public:
  // What to tap next. Without a target nothing is shown, since the tutorial is waiting for something.
  struct Step {
    Ref<Rect> target = {};
    std::string text = {};  // the key of a text
    kit::Gesture gesture = kit::Gesture::Tap;
  };

  // Made by the layout.
  Ref<Rect> skip;
  Ref<Rect> clickBlock;  // covers the menu between two steps
  Ref<Rect> field;       // where to drop a card
  void AskWhetherToSkip();

 private:
  static constexpr double LookInterval = 0.2;  // seconds between two looks for the next step in the menu

  void WhenCreated() override;
  void EachFrame() override;
  void TriggerTutorialEvent(TutorialAction action);
  void CheckForTutorialFight();
  void DisableTutorial();  // after a battle
  void Show(const Step& step);
  void SetLabel(const char* text, const char* speaker = "Healer");  // an empty text removes the label
  void SetHint(const char* text, const char* speaker = "Healer");   // during a fight, which it doesn't cover
  void ShowLabel(const Placement& place, const char* text, const char* speaker);
  void SetSkipTutorialActive(bool active);
  bool IsAsked() const;
  bool IsInSight(const Rect& target) const;
  static void ExitTutorial();

  // menu_lessons.cpp
  bool RevealsSomething() const;  // the end of a battle and its rewards, a chest, a card, or the name popup
  Step NextInMenu();
  bool BringIntoView(const Rect& target);  // returns false while it is still scrolling
  Step FirstMetagame();
  Step SecondMetagame();
  void AskForChest();
  std::optional<Step> ChestLesson(int chestId);  // none: the chest has been opened
  Step GemLesson();
  std::optional<Step> ShopLesson(int titan);  // none: the titan is not for sale, or too expensive
  std::optional<Step> DeckLesson(int titan);  // none: the titan is in the deck, or cannot be
  std::optional<Step> UpgradeLesson(int card, bool troop, const char* text);
  void Store(Tutorial tutorial, int step);  // ignored if the player has already got further
  void FinishAtBattle();

  // battle_lessons.cpp
  Routine FirstMatch();
  Routine SecondMatch();
  Routine WaitFor(TutorialAction action);
  Routine WaitForMana(int price);
  Routine Explain(Ref<Rect> place, std::string text);
  Routine TeachSwipe(kit::Gesture direction, double seconds);  // until the player makes it, or time is up
  Routine TeachTroop(int slot, TutorialAction action, std::string text, double pause = 1);
  // Points at the card first, and then at the place to drop it.
  Routine TeachCard(int cardId, TutorialAction played, std::string text, std::string aim);
  Routine CheckForTolvarkUnits();
  void HoldHand(bool held);  // blocks all unit buttons and cards
  void ShowTroops(bool shown);

  Ref<kit::Popup> leavePopup;
  Ref<kit::Guide> guide;
  std::string guideText;  // the key of the text that the guide shows
  Ref<Rect> label;
  std::set<TutorialAction> happened;  // in this battle
  RoutineHandle lesson;
  bool chestAsked = false, chestReceived = false, gemsAsked = false, gemsReceived = false, wasInMenu = false;
  double stuckFor = 0, looksAgain = 0;
  float lastScrolled = 0;  // how far the page was scrolled when its target was last out of sight
};

Ref<Component> BuildTutorial(Site scene);
