// Turns the keywords of a unit's rule into numbers, once for each kind of unit, and into behaviours, for every unit. An
// unknown keyword selects the first choice of its component. The special keyword is applied last and may replace what
// the others made.
#pragma once

#include "battle/simulation/names.h"

namespace battle::UnitBuilder {

void CreateStats(GameSimulationContext& context, UnitStats& stats, int milliManaValue);  // from stats.rule
void CreateBehaviours(Unit& unit);                                                       // from its unitStats()

}  // namespace battle::UnitBuilder
