// The extensions of a battle from all rooms, put together.
#pragma once

#include "battle/simulation/context/extensions.h"

struct BattleRuleset;

namespace battle {

struct BattleLog;

BattleExtensions AllBattleExtensions();

// The battle that a log describes, ready to start without a picture.
void PrepareBattle(GameSimulationContext& context, const BattleLog& log, BattleRuleset& rules, ILog& told,
                   INetworkMessenger& messenger);

}  // namespace battle
