// A complete online battle: two clients in separate processes log in, are matched, fight through the relay, and get
// their rewards. The result is decided by the battle's witness, not by what the clients report.
#include "replies/game_version.h"
#include "servers/battle_relay_server.h"
#include "servers/matchmaking.h"
#include "servers/web_server.h"
#include "tests/servers/relay_player.h"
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
  OwnTime time;
  RealmState realm;
  WebServer web(time.engine, realm);
  BattleRelayServer relay(time.engine);
  relay.turnMilliseconds = 10, relay.gateMilliseconds = 50;
  Introduce(realm, relay);
  realm.battle.MatchRuleset.TimeLimit = LastTurn * 400, realm.battle.MatchRuleset.OvertimeTimeLimit = 0;
  WebAPIRequest::settings = web.Settings();
  WebAPIRequest::InitializeServerPaths();
  WebAPIRequest::OverrideServerPathAPI(web.Settings().APIUrl);
  Elsewhere(PlaysABattle), Elsewhere(PlaysABattle);
  int left = 2, good = 0;
  const auto allBack = [&] {
    web.Process(), relay.Process();
    int status = 1;
    if (waitpid(-1, &status, WNOHANG) > 0) --left, good += WIFEXITED(status) && WEXITSTATUS(status) == 0;
    return left == 0;
  };
  time.RunUntil(allBack, 90);  // seconds; none of the clients' own waits is longer
  EXPECT_EQ(good, 2);
}

}  // namespace
