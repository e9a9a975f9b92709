// Pages that are still to be built: each says in one line what it will hold.
#pragma once

#include "engine/names.h"

void BuildChallengesLater(Site page);
