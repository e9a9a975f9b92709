// The special abilities of units: the records and behaviours for the `Special` keyword of a unit's rule.
#pragma once

namespace battle {

struct BattleExtensions;

void AddSpecialAbilities(BattleExtensions& extensions);

}  // namespace battle
