// Creates the rows of a card's sheet from the small language in which the rules describe them: the label of a value,
// its amount at a level, and what the next level adds. Rune sheets use it too.
//
//   "maxHealth", "num;u"                   Health 1,240, growing by 124: read from the unit that the card summons
//   "millihealthRemovedPerSecond;lifetime", "decay;u"      the same, under another name
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "shared_data/forward.h"

struct StatDisplayDetail {
  std::string key;  // selects its icon
  std::string title, value;
  std::string upgrade;  // without a plus; empty if nothing changes
  bool displayPopupButton = false;
};

struct StatDisplay {
  std::vector<StatDisplayDetail> stats;
  int unitId = 0;  // the unit named above the secondary rows
  std::vector<StatDisplayDetail> popupStats;
};

namespace InfoGenerator {

inline constexpr char splitter = ';';

// Levels count from 0. If a rule refers to something that does not exist, these functions throw an error that names it.
StatDisplay GetCardStats(const BattleRuleset& battleRuleset, const MetaCardRule& metaRule, const CardRule& battleRule,
                         int level);
void ProcessStatRule(StatDisplay& stats, const BattleRuleset& battleRuleset, std::string_view key,
                     std::string_view format, const CardRule& battleRule, const UnitRule* unitRule, int level);

// A value of a unit, in thousandths; 0 if the unit does not have it.
int ValueOf(const UnitRule* unit, std::string_view key, int level);

}  // namespace InfoGenerator
