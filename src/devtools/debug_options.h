// An overlay with the frame rate and, during a battle, the player, the battle and its timing. A tap prints all of this
// to the terminal, where it can be copied, and opens a menu of graphics options. During matchmaking, it also accepts
// any opponent.
#pragma once

#include <string>

#include "engine/object/object.h"
#include "engine/ui/label.h"
#include "engine/ui/pointer.h"

class DebugOptions final : public Widget, public IPressable {
 public:
  static std::string PlayerID();   // the public id; empty until the player's data is loaded
  static std::string MatchGUID();  // of the current battle or replay, or empty
  static std::string Timing();     // of the current battle

  Ref<Label> rate, ids;
  Ref<Object> choices;  // visible after a tap

 private:
  void EachFrame() override;
  void Tapped(const Touch&) override;

  float smoothStep = 0, average = 0;  // seconds; frames per second
  int samples = 0, shown = -1;
};

Ref<DebugOptions> BuildDebugOptions(Site lasting);
