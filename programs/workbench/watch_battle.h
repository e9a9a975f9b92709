// Battles with their full graphics, but without a session or the real battle screen.
#pragma once

#include "engine/names.h"

// Between bots: for pictures and measurements. --help describes its options.
int WatchBattle(int count, char** words);

void PrepareCrowd(Client& client);       // as many as the keys want, on any two lands
void PrepareBareBattle(Client& client);  // against a bot, on a bare screen
