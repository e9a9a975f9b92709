// What makes a unit special: the records and behaviours that the keyword `Special` of its rule stands for.
#pragma once

namespace battle {

struct BattleExtensions;

void AddSpecialAbilities(BattleExtensions& extensions);

}  // namespace battle
