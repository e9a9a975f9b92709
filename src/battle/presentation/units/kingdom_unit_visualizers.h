// Castles and towers are units whose bodies stand in the kingdoms' scenes. These bind the one to the other.
#pragma once

#include "battle/presentation/units/scene_unit.h"

// Also for a battle whose kingdoms have no scene: then there is a health bar, and nothing else.
IUnitVisualizer* BuildKingdomUnitVisualizer(Object& lane, battle::Unit& unit);
