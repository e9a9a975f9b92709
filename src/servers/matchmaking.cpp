/*
 * Connects the realm and the relay through callbacks, so that each can ask the other for what it
 * lacks. The realm gets tokens from the relay and learns by GUID how far a battle has come. The
 * relay gets a witness that starts from the log of BeginBattle, and the witness's record goes to
 * SettleBattle once the battle is decided. The callbacks refer to both objects and copy neither.
 */
#include "servers/matchmaking.h"

#include <algorithm>

#include "servers/battle_relay_server.h"
#include "servers/matches.h"
#include "servers/realm_state.h"

void Introduce(RealmState& realm, BattleRelayServer& relay) {
  // The first player receives a token before the second is known, so the relay is informed again then.
  realm.relayToken = [&](const Account& player, const Match& match, const std::string& guid) {
    // The seed follows from the GUID alone, so informing the relay again gives the same one.
    BattleRelayServer::Match expected{.bracket = match.bracket,
                                      .guid = guid,
                                      .rulesetVersion = realm.battle.RulesetVersion,
                                      .players = {},
                                      .seed = uint32_t(std::hash<std::string>()(guid)),
                                      .boostedCard = BoostedCardOf(realm, match)};
    int seat = 0;
    for (size_t i = 0; i < match.players.size() && i < 2; ++i) {
      const Account& seated = *match.players[i];
      expected.players[i] = {seated.profileKey, seated.player->PublicProfileID, seated.bot};
      if (&seated == &player) seat = int(i);
    }
    relay.Expect(expected);
    return relay.TokenFor(expected, seat);
  };
  realm.hasBegun = [&](const std::string& guid) { return relay.OutcomeOf(guid).begun; };
  realm.isOver = [&](const std::string& guid) { return relay.OutcomeOf(guid).over; };
  relay.makeWitness = [&](const BattleRelayServer::Match& match) {
    battle::BattleLog log = BeginBattle(realm, match.guid);
    // The witness must compute with the card and seed that the relay was told.
    log.header.boostedCard = match.boostedCard;
    log.gameSeed = match.seed;
    return std::make_unique<battle::Witness>(std::move(log), realm.battle);
  };
  relay.whenDecided = [&](const BattleRelayServer::Match& match, const battle::Witness& witness) {
    SettleBattle(realm, match.guid, witness.Record());
  };
}
