// The extensions of a battle from all rooms, put together.
#pragma once

#include "battle/simulation/context/extensions.h"

struct BattleRuleset;

namespace battle {

struct BattleLog;

BattleExtensions AllBattleExtensions();

// The battle that a log names, ready to start, for whoever shows it to nobody.
void PrepareBattle(GameSimulationContext& context, const BattleLog& log, BattleRuleset& rules, ILog& told,
                   INetworkMessenger& messenger);

}  // namespace battle
