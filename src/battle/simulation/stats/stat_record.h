// A unit's numbers come in two kinds of records. A stat record reads the unit's rule at its level, each field by its
// key, and is shared by all units of that id, level and player. A modifier record is one unit's own copy of what effects
// may change; its `stat` is the record it was made from.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "battle/simulation/context/game_constants.h"
#include "battle/simulation/stats/stat_modifiers.h"

struct UnitRule;

namespace battle {

class StatRecord {
 public:
  StatRecord(const UnitRule& rule, const UnitStats& stats);
  virtual ~StatRecord() = default;

 protected:
  StatRecord() = default;  // for records made of given values

  int Read(std::string_view key) const;  // an error that names the unit and the key, if there is no such value
  int Read(std::string_view key, int otherwise) const;
  bool Is(std::string_view key) const { return Read(key) != 0; }
  bool Is(std::string_view key, bool otherwise) const { return Read(key, otherwise) != 0; }
  bool Has(std::string_view key) const;

  const UnitRule* rule = nullptr;
  int level = 0;
  int playerIndex = 0;
};

class StatModifier {
 public:
  virtual ~StatModifier() = default;
};

}  // namespace battle
