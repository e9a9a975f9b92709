// Days in the life of a player, in seconds: he logs in, meets people, fights, opens chests, upgrades cards, and comes
// back tomorrow. All of it goes through the servers of the realm; only their clock is moved on, and nobody draws.
#pragma once

#include <cstdint>

#include "players.h"

void LiveDays(Way way, int days, int battlesADay, uint32_t seed);  // prints a line for each
