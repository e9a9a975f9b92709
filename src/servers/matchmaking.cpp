#include "servers/matchmaking.h"

#include <algorithm>

#include "servers/battle_relay_server.h"
#include "servers/web_server.h"

void Introduce(WebServer& web, BattleRelayServer& relay) {
  // The first player receives a token before the second is known, so the relay is informed again then.
  web.relayToken = [&](const WebServer::Account& player, const WebServer::Match& match, const std::string& guid) {
    BattleRelayServer::Match told{.bracket = match.bracket,
                                  .guid = guid,
                                  .rulesetVersion = web.battle.RulesetVersion,
                                  .players = {},
                                  .seed = uint32_t(std::hash<std::string>()(guid)),
                                  .boostedCard = web.BoostedCardOf(match)};
    int seat = 0;
    for (size_t i = 0; i < match.players.size() && i < 2; ++i) {
      const WebServer::Account& seated = *match.players[i];
      told.players[i] = {seated.profileKey, seated.player->PublicProfileID, seated.bot};
      if (&seated == &player) seat = int(i);
    }
    relay.Expect(told);
    return relay.TokenFor(told, seat);
  };
  web.hasBegun = [&](const std::string& guid) { return relay.OutcomeOf(guid).begun; };
  web.isOver = [&](const std::string& guid) { return relay.OutcomeOf(guid).over; };
  relay.callWitness = [&](const BattleRelayServer::Match& match) {
    battle::BattleLog log = web.Begin(match.guid);
    log.header.boostedCard = match.boostedCard;
    log.gameSeed = match.seed;
    return std::make_unique<battle::Witness>(std::move(log), web.battle);
  };
  relay.whenDecided = [&](const BattleRelayServer::Match& match, const battle::Witness& witness) {
    web.Settle(match.guid, witness.Record());
  };
}
