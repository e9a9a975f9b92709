// Two crowds that walk through each other, seen from above. Shows the spatial grid at work: neighbours, avoidance,
// turning, and which units a cone and a rectangle hit. Everything can be dragged.
#pragma once

#include "engine/object/object.h"

void BuildGrid(Site scene);
