// Castles and towers are units whose models are in the kingdoms' scenes. These visuals connect the two.
#pragma once

#include "battle/presentation/units/scene_unit.h"

// Also works if the kingdom has no scene: then only the health bar is shown.
IUnitVisualizer* BuildKingdomUnitVisualizer(Object& lane, battle::Unit& unit);
