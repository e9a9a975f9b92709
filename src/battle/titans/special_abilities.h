// Which records and behaviours make a unit special, by the keyword `Special` of its rule. Every keyword has its line in
// the table of special_abilities.cpp.
#pragma once

#include "battle/simulation/context/extensions.h"

namespace battle {

class SpecialAbilities final : public ISpecialAbilities {
 public:
  void CreateUnitSpecialStat(GameSimulationContext& context, UnitStats& stats, const UnitRule& rule) override;
  void CreateUnitSpecial(Unit& unit, const UnitRule& rule, UnitStats& stats) override;
  IFindTarget* CreateHealerFinder(Unit& unit) override;
};

}  // namespace battle
