// Everything that the rooms of a battle bring into it: what each battle of the game needs as its extensions.
#pragma once

#include "battle/simulation/context/extensions.h"

namespace battle {

BattleExtensions AllBattleExtensions();

}  // namespace battle
