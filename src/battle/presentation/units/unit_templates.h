// How the visual of each unit is put together: its class, its model, and its extras.
#pragma once

#include "battle/presentation/units/unit_visualizer.h"

// Stands in the lane where its unit is, and is initialised. A unit without art gets a stand-in, and a line in the log.
// Not for castles and towers: kingdom_unit_visualizers.h.
Ref<UnitVisualizer> BuildUnitVisualizer(Object& lane, battle::Unit& unit);

// Only how it looks, standing there.
Ref<Object> BuildUnitDummy(Object& lane, int unitId, int teamSide);

// Its model, moves and sounds, so that the first of its kind costs no time.
void PrepareUnit(int unitId);
