#include "servers/matchmaking.h"

#include <algorithm>

#include "servers/battle_relay_server.h"
#include "servers/web_server.h"
#include "shared_data/rules/find.h"

void Introduce(WebServer& web, BattleRelayServer& relay) {
  // The first player gets his token before the second is known, so the relay is told again then.
  web.relayToken = [&](const WebServer::Account& player, const WebServer::Match& match, const std::string& guid) {
    BattleRelayServer::Match told{.bracket = match.bracket,
                                  .guid = guid,
                                  .rulesetVersion = web.battle.RulesetVersion,
                                  .players = {},
                                  .seed = uint32_t(std::hash<std::string>()(guid)),
                                  .boostedCard = web.cardOfTheDay};
    int seat = 0;
    for (size_t i = 0; i < match.players.size() && i < 2; ++i) {
      told.players[i] = {match.players[i]->profileKey, match.players[i]->player->PublicProfileID};
      if (match.players[i] == &player) seat = int(i);
    }
    relay.Expect(told);
    return relay.TokenFor(told, seat);
  };
  web.isOver = [&](const std::string& guid) { return relay.OutcomeOf(guid).over; };
  // Who won is what both say. If they disagree, nobody did.
  web.winnerOf = [&](const std::string& guid) {
    const auto results = relay.OutcomeOf(guid).results;
    const auto same = [&](const auto& result) { return result.winner == results[0].winner; };
    return results.empty() || !std::all_of(results.begin(), results.end(), same) ? -1 : int(results[0].winner) - 1;
  };
  web.destructionPointsOf = [&](const std::string& guid, int player) {
    const auto results = relay.OutcomeOf(guid).results;
    int agreed = results.empty() ? 0 : 3;
    for (const auto& result : results) agreed = std::clamp(ValueAt(result.playerDestructionPoints, player), 0, agreed);
    return agreed;
  };
}
