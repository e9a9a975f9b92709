// The state of the chest that clan members fill together each week, as one player sees it.
#pragma once

#include <string>

#include "core/datetime.h"

struct ChestState {
  bool takesPart = false;  // the clan was founded before this chest began
  bool ready = false;      // the player may open it
  bool fills = false;      // shields are still collected
  bool counts = false;     // also the player's, who was a member when it began
  TimeSpan left;           // until that ends, or begins anew
  int shields = 0;         // all of them
  int level = 0, levels = 0;
  int have = 0, need = 0;  // shields, towards the next level

  static ChestState Now();
  float Part() const { return need > 0 ? float(have) / float(need) : 1; }
};
