// Two crowds walking through each other, seen from above. It shows the spatial grid at work: who is near, how units
// avoid each other and turn, and whom a cone and a rectangle reach. Everything on it can be dragged.
#pragma once

#include "engine/object/object.h"

void BuildGrid(Site scene);
