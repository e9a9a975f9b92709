// Checks that a battle can be played with its rules and profiles, before it is built. In a separate context, every card
// and rune of both decks is played once, and all units fight and die. If something fails, the error names the rule and
// the value or keyword at fault. Takes a few milliseconds.
#pragma once

#include "battle/simulation/names.h"

namespace battle {

void RehearseBattle(const GameSimulationContext& planned);

}
