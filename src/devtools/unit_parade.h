// One body, or up to four hundred of a kind, led by keys: how it walks, turns, strikes and falls, and what many of them
// cost.
#pragma once

#include "engine/object/object.h"

void BuildUnitParade(Site scene);
