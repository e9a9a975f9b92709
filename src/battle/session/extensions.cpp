/*
 * Collects the spells and special abilities, and sets up a context from a log's header and seed.
 * The context's fields are filled before it is initialized, and the castles and towers are created
 * last.
 */
#include "battle/session/extensions.h"

#include "battle/session/battle_log.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/spells/spells.h"
#include "battle/titans/special_abilities.h"

namespace battle {

BattleExtensions AllBattleExtensions() {
  BattleExtensions extensions;
  AddSpells(extensions);
  AddSpecialAbilities(extensions);
  return extensions;
}

void PrepareBattle(GameSimulationContext& context, const BattleLog& log, BattleRuleset& rules, ILog& diagnosticLog,
                   INetworkMessenger& messenger) {
  // The context keeps pointers to diagnosticLog and rules, so both must outlive it.
  context.log = &diagnosticLog;
  context.extensions = AllBattleExtensions();
  context.ruleset = &rules;
  context.boostedCard = log.header.boostedCard;
  context.playerProfiles = log.header.players;
  context.InitializeSimulationContext({.networkMessenger = &messenger, .randomSeed = log.gameSeed});
  MatchIdentity identity(log.header);
  context.lockstepSimulation->ApplyHashContribution(&identity);
  context.CreateCastlesAndTowers();
}

}  // namespace battle
