// Castles and towers are units whose models are in the kingdoms' scenes. These visuals connect the two.
#pragma once

#include "battle/presentation/units/scene_unit.h"

// Also for a battle whose kingdoms have no scene: then there is a health bar, and nothing else.
IUnitVisualizer* BuildKingdomUnitVisualizer(Object& lane, battle::Unit& unit);
