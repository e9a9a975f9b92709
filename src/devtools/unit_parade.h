// One unit, or up to four hundred of a kind, controlled by keys: shows how it walks, turns, strikes and falls, and what
// a crowd of them costs.
#pragma once

#include "engine/object/object.h"

void BuildUnitParade(Site scene);
