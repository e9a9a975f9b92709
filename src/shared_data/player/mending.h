// Corrects dates that were set while the clock was ahead, moving them to where the true time would have put them.
#pragma once

#include "core/datetime.h"

struct MetaRuleset;
struct Player;

void MendTimes(Player& player, const MetaRuleset& rules, DateTime now);
