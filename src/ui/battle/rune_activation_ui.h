// A player's rune, which can be used once per battle, for mana and within a time window. The player's own is in the
// tray: the first tap describes it, and the button next to that uses it. The opponent's is below the clock.
#pragma once

#include "app/parts/expanding_menu_ui.h"
#include "engine/ui/label.h"
#include "ui/battle/seat.h"
#include "ui/kit/buttons.h"

class RuneActivationUI final : public Widget {
 public:
  Event<> used;  // the player pressed its button

  void Bind(const Seat& seat);
  void Unbind();
  void Update(const Seat& seat);  // call once per frame
  void ToggleDisplay();

  // Set by the layout.
  bool isOpponentsUI = false;
  Ref<Rect> contentRoot;  // the stone
  Ref<Rect> stoneSite;    // parent of the stone, which is built anew for each battle
  Ref<Fade> reach;        // of the stone; takes no touches while it is over the lane
  Ref<Fade> blink;
  Ref<Image> glow, ring, shade, burst;
  Ref<Label> state;        // text below the stone: what it is waiting for
  Ref<Rect> timeoutArrow;  // points at the player's own rune in the last seconds of its time window
  Ref<Fade> nameplate;     // shown when the opponent uses it
  Ref<Label> runeName, shownName, benefitDescription, manaCostText;
  Ref<ExpandingMenuUI> description;
  Ref<kit::PushButton> useButton;

 private:
  enum class Phase { None, Resting, Ready, Active, Used, Missed };
  Phase PhaseOf(const Seat& seat) const;
  void Enter(Phase next, bool atOnce);
  void ShowEntrance();
  void ActivateEffect();
  void BlinkIfEnding(double secondsLeft, double from);
  void ShowState(const std::string& text);

  Phase phase = Phase::None;
  double shownSeconds = 1, lingers = 0;  // how long its effect is shown, and how much of that is after its end
  double shownUntil = 0;                 // in seconds of the battle
  bool wasAffordable = false, isBlinking = false;
  Tween sequence, glowPulse, timeoutFade, pop;
};

Ref<RuneActivationUI> BuildRune(Site at, Site screen, bool isOpponents);
