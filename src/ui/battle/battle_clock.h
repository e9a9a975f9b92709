// The battle clock with its progress bar, and the ribbons that announce the faster last part of a battle and overtime.
// It only follows the battle, which decides when these begin.
#pragma once

#include "engine/time/routine.h"
#include "engine/ui/motions.h"
#include "ui/battle/seat.h"

// Slides in over the lane, stays for a few seconds, and fades out.
class Ribbon final : public Widget {
 public:
  void Show(const std::string& title, const std::string& line, bool isHostile);
  void Hide();
  Ref<Fade> fade;
  Ref<Image> cloth;
  Ref<Label> title, line;

 private:
  Tween sequence;
};

class GameplayTimerUI final : public Widget {
 public:
  void Bind(const Seat& seat);
  void Update(const Seat& seat);  // call once per frame
  bool SpeedUpBegun() const { return endGameSpeedUpBegun; }
  void StartTimerBlinking();
  void EndTimerBlinking() { doTimerBlink = false; }

  // Set by the layout.
  Ref<Label> gameTime;
  Ref<Image> face, bar;
  Ref<Rect> startGameEndMark, endGameStartMark;  // notches where the kingdom bonuses end and where the battle speeds up
  Ref<Ribbon> ribbon;

 private:
  bool ShowTime(int seconds);  // returns false if it is unchanged
  void Beat();
  void BeginOvertime(const MatchRuleset& rules, bool isNews);
  void ApplyLook(bool isOvertime);
  Routine DoTimerBlink();

  int64_t limit = 0;  // in whole seconds
  int shown = -1;
  double seen = 0;  // the time of the last update
  bool endGameSpeedUpBegun = false, isOvertime = false, doTimerBlink = false;
  Tween draining;
};

Ref<GameplayTimerUI> BuildTimer(Site screen);
Ref<Ribbon> BuildRibbon(Site screen);
