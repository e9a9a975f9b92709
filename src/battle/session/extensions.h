// All battle extensions, collected from the rooms that implement them.
#pragma once

#include "battle/simulation/context/extensions.h"

struct BattleRuleset;

namespace battle {

struct BattleLog;

BattleExtensions AllBattleExtensions();

// Prepares the battle described by a log, ready to start, without visuals.
void PrepareBattle(GameSimulationContext& context, const BattleLog& log, BattleRuleset& rules, ILog& diagnosticLog,
                   INetworkMessenger& messenger);

}  // namespace battle
