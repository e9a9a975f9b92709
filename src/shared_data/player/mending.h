// Moments that a clock has set which was ahead: brought back to where they would lie by the true one.
#pragma once

#include "core/datetime.h"

struct MetaRuleset;
struct Player;

void MendTimes(Player& player, const MetaRuleset& rules, DateTime now);
