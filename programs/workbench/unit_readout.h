// Writes values of each unit over its body while it fights: "Position", "unitLife-currentLife",
// "numbers-attack-duration", named as in the code. N changes the number format.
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
