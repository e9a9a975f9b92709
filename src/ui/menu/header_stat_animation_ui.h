// The contents of the header: the player's record, minus what is still on its way. Each gain flies in from where it was
// won, and is counted when it lands.
#pragma once

#include <vector>

#include "core/only_one.h"
#include "session/gains.h"
#include "ui/kit/page.h"

class HeaderStatAnimationUI final : public Component, public OnlyOne<HeaderStatAnimationUI> {
 public:
  Ref<kit::Header> header;

  void RefreshHeaderStats();
  // The record already includes them. `ended` is called when gold, gems and experience have landed.
  void AnimateRewards(const Gain& added, std::function<void()> ended);
  bool ExperienceArrives() const { return !xpDiffs.empty(); }
  bool NumberFloats() const { return bool(floating); }
  void LowerMedal() { lifting.Finish(); }  // before something else covers the screen

  // Gains that a screen has yet to show are not counted until then. Removing one that was never added does nothing.
  void AddDiff(kit::Price diff);
  void RemoveDiff(kit::Price diff);
  void AddXPDiff(int diff) { xpDiffs.push_back(diff); }

  std::string XpText() const;  // "Level 3: 40 of 100 experience"

 private:
  void WhenCreated() override;
  struct Experience {
    int level, have, need;  // need 0: there is no higher level
    float Part() const { return need > 0 ? float(have) / float(need) : 1; }
  };
  Experience Shown() const;
  void ShowVictoryPoints(int points);
  void StartXpFillflashSequence();
  void FlyXp(int amount, Vec2 from);
  void LiftMedal();
  void ShowPurse(kit::Currency currency);
  void Float(Vec2 from, const std::string& text, Color color, int line = 0);

  std::vector<kit::Price> diffs;
  std::vector<int> xpDiffs;  // the oldest first
  Tween filling, xpFillflashSequence, lifting;
  Ref<Canvas> floating;  // with the latest number, above everything
  Ref<Canvas> shelf;     // a canvas above popups, to which the medal is lifted from `home`
  Ref<Rect> home;
  Vec2 homePosition;
  struct Visitor {  // slides in while something arrives
    Ref<kit::PurseView> purse;
    Tween stay;
  } dust, runes;
};
