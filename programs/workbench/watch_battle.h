// Battles with full graphics, but without a session or the real battle screen.
#pragma once

#include "engine/names.h"

// A battle between bots, for pictures and measurements. --help describes the options.
int WatchBattle(int count, char** words);

void PrepareCrowd(Client& client);       // a crowd of adjustable size, on any two kingdoms
void PrepareBareBattle(Client& client);  // against a bot, on a minimal battle screen
