// The details of one rune: what each level gives, how to upgrade and unlock it, and whether it is taken into battle.
// Runes of the clan are upgraded by contributions of all members.
#pragma once

#include "engine/time/routine.h"
#include "ui/kit/popup.h"
#include "ui/runes_challenges/runes/rune_selection_ui.h"

class RuneInfoUI final : public Component {
 public:
  static constexpr int ContributeMin = 1, ContributeMid = 10;
  SeasonRuneInfo runeInfo;
  Ref<RuneSelectionUI> runeUI;
  Ref<kit::Popup> popup;
  Ref<Rect> ground;  // holds everything that changes with the rune

  void OnSelectionPress();
  void OnRuneUpgradePress(kit::PushButton& button);
  void OnRuneBoostPress(kit::PushButton& button);
  void OnContributePress(kit::PushButton& button, int points);
  void ShowContributors(kit::PushButton& button);
  void OnInfoPress();  // shows the values of the card that the rune summons
  static int GetCardStatId(int runeId);

  // Made by the layout, each time the rune changes.
  struct Parts {
    Ref<Rect> stone;
    Ref<kit::Meter> cooldown;
    Ref<Label> cooldownLabel;
    Ref<Rect> highestLevel;  // the row of the highest level reached
    Ref<kit::Meter> clanPoints;
    Ref<Rect> upgrade;  // the button
  } parts;
  int waitingContribution = 0;  // points sent to the clan, but not yet confirmed
  bool asksForContributors = false;

 private:
  void WhenCreated() override;
  void Refresh();
  void Draw();
  void FlyPoints(int points, Vec2 from);
  void Celebrate(const char* sound);
  Routine Count();
  int shownLevel = -1;
  int spentBefore = 0;     // all points that the player had spent before the waiting contribution
  Vec2 pressedAt;          // the button of the waiting contribution, from which the points fly
  bool pointsFly = false;  // the popup is redrawn once they have landed
};

Ref<kit::Popup> BuildRuneInfo(Site at, const SeasonRuneInfo& rune, Ref<RuneSelectionUI> runeUI);
RuneInfoUI::Parts BuildRuneSheet(Site ground, const Ref<RuneInfoUI>& self);
