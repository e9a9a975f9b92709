// The values of a unit's rule at one level, read by key. Shared by all units with the same id, level and player.
#pragma once

#include <cstdint>

#include "battle/simulation/context/game_constants.h"
#include "battle/simulation/stats/stat_reader.h"

struct UnitRule;

namespace battle {

class StatRecord : protected StatReader {
 public:
  StatRecord(const UnitRule& rule, const UnitStats& stats);
  virtual ~StatRecord() = default;

 protected:
  StatRecord() = default;

  int playerIndex = 0;
};

}  // namespace battle
