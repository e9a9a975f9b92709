// Creates the stat records of a unit type and the behaviours of each unit, as chosen by the keywords of the unit's
// rule. An unknown keyword selects the first choice for its component. The Special keyword is applied last and may
// replace what the others created.
#pragma once

#include "battle/simulation/names.h"

namespace battle::UnitBuilder {

void CreateStats(GameSimulationContext& context, UnitStats& stats, int milliManaValue);  // reads stats.rule
void CreateBehaviours(Unit& unit);                                                       // reads unit.unitStats()

}  // namespace battle::UnitBuilder
