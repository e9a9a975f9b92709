// Tells whether a battle can be played by its rules and with its profiles, before it is built: on a stage of its own,
// every card and rune of both decks is played once, and all units fight and die. What goes wrong there is an error that
// names the rule and the value or keyword at fault. Takes some milliseconds.
#pragma once

#include "battle/simulation/names.h"

namespace battle {

void RehearseBattle(const GameSimulationContext& planned);

}
