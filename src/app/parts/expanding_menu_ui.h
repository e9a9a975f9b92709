// A small bar that slides open when tapped, and closes again after a while.
#pragma once

#include "engine/ui/motions.h"

class ExpandingMenuUI final : public Widget {
 public:
  enum class AnimState { Begin, Entering, Delaying, Exiting };
  AnimState retractState = AnimState::Begin;

  Ref<Rect> expandingContainer;  // grows in width
  Ref<Fade> fadeCanvasGroup;     // its contents
  float openDistance = 500;
  double openTime = 0.08, fadeTime = 0.08, autoRetractDelay = 5;  // real seconds

  Event<> opened;

  void Open();  // opening it again restarts the delay
  void ToggleDisplay() { isOpen ? Retract() : Open(); }
  void Retract();
  void Reset();  // closes it without an animation
  bool IsOpen() const { return isOpen; }

 private:
  void WhenCreated() override { Reset(); }
  bool isOpen = false;
  Tween moving;
};
