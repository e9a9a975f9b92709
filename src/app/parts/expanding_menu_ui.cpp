/*
 * Animates the bar's width and the fade of its contents with a single tween. Opening widens the
 * bar, shows the contents, waits and then retracts; retracting fades first and narrows afterwards.
 * Each method kills the running tween before it sets a new course.
 */
#include "app/parts/expanding_menu_ui.h"

void ExpandingMenuUI::Open() {
  isOpen = true, retractState = AnimState::Entering;
  // Raised on every call, even if the bar is open already.
  opened.Raise();
  moving.Kill();
  fadeCanvasGroup->touchable = true;
  const float high = expandingContainer->size.y;
  moving = Play(SizeTo(expandingContainer, {openDistance, high}, openTime)
                    .Then(FadeTo(fadeCanvasGroup, 1, fadeTime))
                    .Call([this] { retractState = AnimState::Delaying; })
                    .Pause(autoRetractDelay)
                    .RealTime()
                    .WhenDone([this] { Retract(); }));
}

void ExpandingMenuUI::Retract() {
  if (!isOpen) return;
  // `isOpen` turns false as the closing begins, so ToggleDisplay() opens a bar that is still
  // closing.
  isOpen = false, retractState = AnimState::Exiting;
  moving.Kill();
  fadeCanvasGroup->touchable = false;
  moving = Play(FadeTo(fadeCanvasGroup, 0, fadeTime)
                    .Then(SizeTo(expandingContainer, {0, expandingContainer->size.y}, openTime))
                    .RealTime()
                    .WhenDone([this] { retractState = AnimState::Begin; }));
}

void ExpandingMenuUI::Reset() {
  moving.Kill();
  isOpen = false, retractState = AnimState::Begin;
  fadeCanvasGroup->alpha = 0, fadeCanvasGroup->touchable = false;
  expandingContainer->size.x = 0;
}
