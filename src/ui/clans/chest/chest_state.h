// The state of the chest that clan members fill together each week, as one player sees it.
#pragma once

#include <string>

#include "core/datetime.h"

struct ChestState {
  bool takesPart = false;     // the clan was founded before this week began
  bool ready = false;         // the player may open it
  bool isFilling = false;     // shields are still being collected
  bool playerCounts = false;  // the player was a member when this week began, so their shields count
  bool takesShields = false;  // those that the player wins now
  TimeSpan left;              // until collecting ends, or starts again
  int shields = 0;            // in total
  int level = 0, levels = 0;
  int have = 0, need = 0;  // shields, towards the next level

  static ChestState Now();
  float Part() const { return need > 0 ? float(have) / float(need) : 1; }
};
