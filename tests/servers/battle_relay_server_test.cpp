// Players in separate processes, connected only through the relay.
#include "servers/battle_relay_server.h"

#include <gtest/gtest.h>

#include "tests/servers/relay_player.h"

namespace {

const BattleRelayServer::Match Duel{.bracket = "gold",
                                    .guid = "match-1",
                                    .rulesetVersion = "v7",
                                    .players = {{{"key0", "ann"}, {"key1", "bo"}}},
                                    .seed = 99};

TEST(BattleRelayServer, TwoProcessesPlayTheSameBattle) {
  OwnTime time;
  BattleRelayServer server(time.engine);
  server.turnMilliseconds = 10;
  server.gateMilliseconds = 50;
  server.Expect(Duel);
  const pid_t ann = Elsewhere([&] {
    RelayPlayer player(server.TokenFor(Duel, 0), "ann", "secret0");
    return player.Plays([&] { return player.awarded; }) && player.failures == 0 && player.actionsOfOther >= 5;
  });
  const pid_t bo = Elsewhere([&] {
    RelayPlayer player(server.TokenFor(Duel, 1), "bo", "secret1");
    if (!player.Plays([&] { return player.nextTurn > LastTurn / 3; })) return false;
    player.connector.DisconnectFromBattleRelay();  // a tunnel
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    player.Connect();
    return player.Plays([&] { return player.awarded; }) && player.failures == 0 && player.actionsOfOther >= 5;
  });
  EXPECT_TRUE(time.RunUntil([&] { return server.Process(), server.OutcomeOf(Duel.guid).over; }));
  time.RunUntil([&] { return server.Process(), false; }, 0.2);
  EXPECT_TRUE(EndsWell(ann));
  EXPECT_TRUE(EndsWell(bo));
  const auto outcome = server.OutcomeOf(Duel.guid);
  EXPECT_GT(outcome.hashesCompared, LastTurn / 2);  // the battle may end before the last hashes arrive
  EXPECT_EQ(outcome.hashesDifferent, 0);
  ASSERT_TRUE(outcome.result);
  EXPECT_EQ(outcome.result->playerDestructionPoints, (std::vector{0, 3}));
}

TEST(BattleRelayServer, RefusesUnexpectedPlayers) {
  LogListener quiet([](const LogLine&) {});
  OwnTime time;
  BattleRelayServer server(time.engine);
  server.turnMilliseconds = 10, server.gateMilliseconds = 0;
  server.Expect(Duel);
  const std::string token = server.TokenFor(Duel, 0);
  RelayPlayer ann(token, "ann", "secret0"), bo(server.TokenFor(Duel, 1), "bo", "secret1");
  const auto run = [&](RelayPlayer& player, const std::function<bool()>& done) {
    return player.Plays([&] {
      for (RelayPlayer* other : {&ann, &bo})
        if (other != &player) other->engine.Frame(0), other->connector.Process();
      time.engine.Frame(0);
      server.Process();
      return done();
    });
  };
  ASSERT_TRUE(run(ann, [&] { return ann.playing && bo.playing; }));
  std::string otherRules = token;
  otherRules.back() = '8';
  const struct {
    const char* what;
    std::string token, profile, secret;
  } strangers[] = {{"another player", token, "eve", "secret0"},
                   {"another device", token, "ann", "guessed"},
                   {"no secret", token, "ann", ""},
                   {"another version of the rules", otherRules, "ann", "secret0"}};
  for (const auto& c : strangers) {
    RelayPlayer stranger(c.token, c.profile, c.secret);
    EXPECT_TRUE(run(stranger, [&] { return stranger.refused; })) << c.what;
  }
  EXPECT_EQ(ann.failures, 0);

  ann.actionId = 1;  // an id that belongs to the other player
  ann.Act();
  EXPECT_TRUE(run(ann, [&] { return ann.failures == 1; }));
  EXPECT_TRUE(bo.playing);
}

}  // namespace
