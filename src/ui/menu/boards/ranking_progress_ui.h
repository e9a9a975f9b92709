// Shows the leaders of each board and the player's own place, one board after the other, and how far each has moved
// since they were last shown here.
#pragma once

#include "ui/kit/parts.h"

// Invisible until all boards have arrived.
void AddRankingProgress(Site at, const Placement& placement);
