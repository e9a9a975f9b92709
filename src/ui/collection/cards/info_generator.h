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
  std::string key;  // by which its picture is found
  std::string title, value;
  std::string upgrade;  // without a plus; empty if nothing changes
  bool displayPopupButton = false;
};

struct StatDisplay {
  std::vector<StatDisplayDetail> stats;
  int unitId = 0;  // whose name stands over the secondary rows
  std::vector<StatDisplayDetail> popupStats;
};

namespace InfoGenerator {

inline constexpr char splitter = ';';

// Levels count from 0. All of these raise an error that names what a rule asks for in vain.
StatDisplay GetCardStats(const BattleRuleset& battleRuleset, const MetaCardRule& metaRule, const CardRule& battleRule,
                         int level);
void ProcessStatRule(StatDisplay& stats, const BattleRuleset& battleRuleset, std::string_view key,
                     std::string_view format, const CardRule& battleRule, const UnitRule* unitRule, int level);

// Of a unit, in thousandths; 0 for what it does not have.
int ValueOf(const UnitRule* unit, std::string_view key, int level);

}  // namespace InfoGenerator
