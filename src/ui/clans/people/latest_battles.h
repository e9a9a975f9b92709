// The player's latest battles, a line each: against whom, when, and in its colour how it ended. A tap shows it again.
#pragma once

#include "ui/kit/parts.h"

void AddLatestBattles(Site page);  // once they have come; nothing if there are none
