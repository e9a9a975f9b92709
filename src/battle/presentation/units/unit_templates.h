// How the visual of each unit is put together: its class, its model, and its extras.
#pragma once

#include "battle/presentation/units/unit_visualizer.h"

// Creates the visual at the unit's position in the lane. A unit without art gets a placeholder, and a warning in the
// log. For castles and towers, see kingdom_unit_visualizers.h.
Ref<UnitVisualizer> BuildUnitVisualizer(Object& lane, battle::Unit& unit);

// Only the body, standing still.
Ref<Object> BuildUnitDummy(Object& lane, int unitId, int teamSide);

// Loads its model, animations and sounds, so that the first unit of its kind causes no delay.
void PrepareUnit(int unitId);
