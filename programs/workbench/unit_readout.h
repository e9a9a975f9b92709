// What units have in them, written over their bodies while they fight: "Position", "unitLife-currentLife",
// "numbers-attack-duration", as it stands in the code. N changes how numbers are written.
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
