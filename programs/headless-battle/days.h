// Simulates days in the life of a player within seconds: logging in, finding opponents, fighting, opening chests,
// upgrading cards, and coming back the next day. Everything goes through the realm's real servers; only their clock is
// advanced, and nothing is drawn.
#pragma once

#include <cstdint>

#include "players.h"

void LiveDays(Way way, int days, int battlesADay, uint32_t seed);  // prints a line for each
