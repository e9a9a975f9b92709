// The part of the lane that no card or button covers. The camera follows a finger there; a tap plays the selected card.
#pragma once

#include "app/game_ui.h"
#include "core/event.h"
#include "engine/ui/controls.h"

class Playfield final : public Control, public IPressable, public IDraggable {
 public:
  Event<Vec2> tapped;  // position on the screen
  Ref<IGameplayUI> screen;

 private:
  void Pressed(const Touch& touch) override { screen->playfieldClick = touch.start; }
  void Released(const Touch&) override { screen->playfieldClick.reset(); }
  void DragBegan(const Touch& touch) override { screen->playfieldClick = touch.start; }
  void DragEnded(const Touch&) override { screen->playfieldClick.reset(); }
  void Tapped(const Touch& touch) override { tapped.Raise(touch.position); }
};
