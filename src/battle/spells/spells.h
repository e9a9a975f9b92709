// Everything that this room adds to a battle: spell cards, timed effects, kingdom bonuses and runes.
#pragma once

#include "battle/simulation/context/extensions.h"

namespace battle {

void AddSpells(BattleExtensions& extensions);

}
