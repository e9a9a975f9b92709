// The player's latest battles, one per line: the opponent, the time, and the result by colour. Tapping a line replays
// the battle.
#pragma once

#include "ui/kit/parts.h"

void AddLatestBattles(Site page);  // they appear when the server has answered; nothing if there are none
