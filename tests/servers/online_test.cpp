// A complete online battle: two clients in separate processes log in, are matched, fight through the relay, and get
// their rewards. The result is decided by the battle's witness, not by what the clients report.
#include "replies/game_version.h"
#include "servers/battle_relay_server.h"
#include "servers/matchmaking.h"
#include "servers/web_server.h"
#include "tests/servers/relay_player.h"
#include "tests/stepped_time.h"
#include "tests/webapi/web_stage.h"
#include "webapi/battle_requests.h"
#include "webapi/device_facts.h"
#include "webapi/session_requests.h"

namespace {

struct Client : OwnTime {
  Events events;
  const TemporaryFolder folder;
  std::unique_ptr<Preferences> store = std::make_unique<Preferences>(folder.path + "settings.json");
  RecordedSession session{engine, *store, folder.path, events};
};

bool PlaysABattle() {
  Client client;
  const Session& session = client.session;
  LoginWebRequest::Send(DeviceIdentifier(), "Android", GameVersion);
  if (!client.RunUntil([&] { return session.player != nullptr; })) return false;

  std::string token;
  JoinBattleWebRequest::Send([&](const BattleTokenPayload& payload) { token = payload.battleToken; }, 0);
  if (!client.RunUntil([&] { return !token.empty(); })) return false;
  RelayPlayer player(token, session.player->PublicProfileID, SecretGuid());
  if (!player.Plays([&] { return player.awarded; }) || player.failures > 0 || player.actionsOfOther == 0) return false;

  const BattleRelayConnector& relay = player.connector;
  const std::shared_ptr<Player> before = session.player;
  MatchRewardWebRequest::Send(
      {relay.matchBracket(), relay.matchGUID()}, [](const auto&) {}, nullptr);
  return client.RunUntil([&] { return session.player != before; }) &&
         session.player->Stats.Draws == 1;  // although both report that the second player has won
}

TEST(Online, TwoClientsLogInMeetAndFight) {
  SteppedTime time(0.002);
  OwnTime servers;
  RealmState realm;
  WebServer web(servers.engine, realm);
  BattleRelayServer relay(servers.engine);
  relay.turnMilliseconds = 10, relay.gateMilliseconds = 50;
  Introduce(realm, relay);
  realm.battle.MatchRuleset.TimeLimit = LastTurn * 400, realm.battle.MatchRuleset.OvertimeTimeLimit = 0;
  WebAPIRequest::settings = web.Settings();
  WebAPIRequest::InitializeServerPaths();
  WebAPIRequest::OverrideServerPathAPI(web.Settings().APIUrl);
  EXPECT_TRUE(time.RunTwo(PlaysABattle, [&] { servers.engine.Frame(0.001), web.Process(), relay.Process(); }));
}

}  // namespace
