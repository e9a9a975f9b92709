// A plate over everything else with the frame rate and, during a game, the player, the battle, and the timing of its
// steps and turns. Tapping it prints all that to the terminal, from where it can be copied, and opens a menu of
// graphics options. If the client is looking for an opponent, it then accepts any.
#pragma once

#include <string>

#include "engine/object/object.h"
#include "engine/ui/label.h"
#include "engine/ui/pointer.h"

class DebugOptions final : public Widget, public IPressable {
 public:
  static std::string PlayerID();   // the public one; empty until there is a record
  static std::string MatchGUID();  // of the battle or the replay that is on; else empty
  static std::string Timing();     // of the battle that runs

  Ref<Label> rate, ids;
  Ref<Object> choices;  // seen after a tap

 private:
  void EachFrame() override;
  void Tapped(const Touch&) override;

  float smoothStep = 0, average = 0;  // seconds; pictures a second
  int samples = 0, shown = -1;
};

Ref<DebugOptions> BuildDebugOptions(Site lasting);
