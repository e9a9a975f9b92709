// Who leads the boards, and where the player stands on them: one after the other, with how far each has moved since
// they were last shown here.
#pragma once

#include "ui/kit/parts.h"

// Nothing is seen until all boards have come.
void AddRankingProgress(Site at, const Placement& placement);
