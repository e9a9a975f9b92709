// A plate over everything else: how many pictures a second there are and, in the game, who plays, which battle is on
// and how its steps and turns come. A tap on it writes all of that to the terminal, from where it can be copied, and
// opens what may be changed about the picture; and while an opponent is looked for, any will do from then on.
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
