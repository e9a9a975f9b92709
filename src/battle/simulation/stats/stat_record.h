// A unit's numbers come in two kinds of records. A stat record reads the unit's rule at its level, each field by its
// key, and is shared by all units of that id, level and player. A modifier record is one unit's own copy of what
// effects may change; its `stat` is the record it was made from.
#pragma once

#include <cstdint>

#include "battle/simulation/context/game_constants.h"
#include "battle/simulation/stats/stat_modifiers.h"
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

class StatModifier {
 public:
  virtual ~StatModifier() = default;
};

}  // namespace battle
