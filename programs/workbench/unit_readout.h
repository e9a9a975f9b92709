// Shows values above each unit while it fights. They are named like in the code: "Position", "unitLife-currentLife",
// "numbers-attack-duration". N changes the number format.
#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "engine/object/object.h"

namespace battle {
class GameSimulationContext;
}

std::span<const std::string_view> FloatingStats();
void BuildUnitReadout(Site scene, const battle::GameSimulationContext& battle, std::vector<int> stats);
