// A player's rune, which can be used once per battle, for mana and within a time window. The player's own is in the
// tray: the first tap describes it, and the button next to that uses it. The opponent's is below the clock.
#pragma once

#include "app/parts/expanding_menu_ui.h"
#include "engine/ui/label.h"
#include "ui/battle/seat.h"
#include "ui/kit/buttons.h"

class RuneActivationUI final : public Widget {
 public:
  Event<> used;  // its button was pressed

  void Bind(const Seat& seat);
  void Unbind();
  void Update(const Seat& seat);  // once a frame
  void ToggleDisplay();

  // Made by the layout.
  bool isOpponentsUI = false;
  Ref<Rect> contentRoot;  // the stone, on its place
  Ref<Rect> stoneSite;    // where it is built, for each battle anew
  Ref<Fade> blink;
  Ref<Image> glow, ring, shade, burst;
  Ref<Label> state;        // below it: what it waits for
  Ref<Rect> timeoutArrow;  // points at one's own in the last seconds that it can be used
  Ref<Fade> nameplate;     // shown when the opponent uses it
  Ref<Label> runeName, shownName, benefitDescription, manaCostText;
  Ref<ExpandingMenuUI> description;
  Ref<kit::PushButton> useButton;

 private:
  enum class Phase { None, Resting, Ready, Active, Used };
  Phase PhaseOf(const Seat& seat) const;
  void Enter(Phase next, bool atOnce);
  void ShowEntrance();
  void ActivateEffect();
  void BlinkIfEnding(double secondsLeft, double from);
  void Say(const std::string& text);

  Phase phase = Phase::None;
  int displayMs = 1;  // how long its effect is shown
  bool wasAffordable = false, isBlinking = false;
  Tween sequence, glowPulse, timeoutFade, pop;
};

Ref<RuneActivationUI> BuildRune(Site at, Site screen, bool isOpponents);
