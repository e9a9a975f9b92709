// Two crowds that walk through one another, seen from above: the grid that knows who is near, how units avoid each
// other, how they turn, and whom a cone and a rectangle reach. Whatever stands there can be dragged elsewhere.
#pragma once

#include "engine/object/object.h"

void BuildGrid(Site scene);
