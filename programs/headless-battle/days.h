// Simulates days in the life of a player within seconds: login, matchmaking, battles, chests, upgrades, and the return
// on the next day. Everything goes through the real servers; only their clock is advanced, and nothing is drawn.
#pragma once

#include <cstdint>

#include "players.h"

void LiveDays(Strategy strategy, int days, int battlesADay, uint32_t seed);  // prints a line per day
