// Corrects dates that were set while the device's clock was ahead: each one is moved to the latest plausible date.
#pragma once

#include "core/datetime.h"

struct MetaRuleset;
struct Player;

void RepairDates(Player& player, const MetaRuleset& rules, DateTime now);
