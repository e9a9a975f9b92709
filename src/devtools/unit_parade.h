// Shows one unit or up to four hundred of a kind, controlled by keys, to check walking, turning, attacks and deaths,
// and the rendering cost of a crowd.
#pragma once

#include "engine/object/object.h"

void BuildUnitParade(Site scene);
