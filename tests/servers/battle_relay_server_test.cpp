// Players who are connected only through the relay.
#include "servers/battle_relay_server.h"

#include <gtest/gtest.h>

#include "tests/servers/relay_player.h"
#include "tests/stepped_time.h"

namespace {

const BattleRelayServer::Match Duel{.bracket = "gold",
                                    .guid = "match-1",
                                    .rulesetVersion = "v7",
                                    .players = {{{"key0", "ann"}, {"key1", "bo"}}},
                                    .seed = 99};

// Two players, a relay and its server, all moved by hand in one thread. The order of the members
// matters: the server needs the relay's engine, and the players need tokens from the server. The
// match is announced in the constructor's body, after the players exist but before a test moves
// them.
struct BattleRelay : testing::Test {
  BattleRelay() {
    server.turnMilliseconds = 10, server.gateMilliseconds = 50;
    server.Expect(Duel);
  }
  // Moves everybody else along before each check of the condition. The player passed in is left
  // out of the loop; for a stranger, both ann and bo are moved.
  bool Plays(RelayPlayer& player, const std::function<bool()>& done) {
    return player.Plays([&] {
      for (RelayPlayer* other : {&ann, &bo})
        if (other != &player) other->engine.Frame(0), other->Process();
      relay.engine.Frame(0);
      server.Process();
      return done();
    });
  }
  SteppedTime time{0.001};
  OwnTime relay;
  BattleRelayServer server{relay.engine};
  RelayPlayer ann{server.TokenFor(Duel, 0), "ann", "secret0"}, bo{server.TokenFor(Duel, 1), "bo", "secret1"};
};

TEST_F(BattleRelay, TwoPlayersPlayTheSameBattle) {
  ASSERT_TRUE(Plays(bo, [&] { return bo.nextTurn > LastTurn / 3; }));
  bo.connector.DisconnectFromBattleRelay();  // a tunnel
  // The battle goes on without bo, who was past a third of it and must catch up on the missed
  // turns after connecting again.
  ASSERT_TRUE(Plays(ann, [&] { return ann.nextTurn > LastTurn / 2; }));
  bo.Connect();
  ASSERT_TRUE(Plays(bo, [&] { return ann.awarded && bo.awarded; }));
  for (const RelayPlayer* player : {&ann, &bo}) {
    EXPECT_EQ(player->failures, 0) << player->profile;
    EXPECT_GE(player->actionsOfOther, 5) << player->profile;
  }
  const auto outcome = server.OutcomeOf(Duel.guid);
  EXPECT_GT(outcome.hashesCompared, LastTurn / 2);  // the battle may end before the last hashes arrive
  // Both players work the battle out for themselves, so equal hashes show that they saw the same
  // one.
  EXPECT_EQ(outcome.hashesDifferent, 0);
  ASSERT_TRUE(outcome.result);
  EXPECT_EQ(outcome.result->playerDestructionPoints, (std::vector{0, 3}));
}

TEST_F(BattleRelay, EachActionArrivesOnceInWhateverOrder) {
  ASSERT_TRUE(Plays(ann, [&] { return ann.playing && bo.playing; }));
  const std::map<int, int> once{{1002, 1}, {1004, 1}, {1006, 1}};
  // Act goes on from actionId by two, so 1004 is set to send 1006. The ids arrive out of order and
  // 1002 is sent twice, yet bo must count it once.
  for (const int id : {1006, 1002, 1004, 1002}) ann.actionId = id - 2, ann.Act();
  ASSERT_TRUE(Plays(bo, [&] { return bo.nextTurn > 8; }));
  // Drops the lower ids of ordinary play, so that just the ones sent above are compared.
  std::erase_if(bo.received, [](const auto& action) { return action.first < 1000; });
  EXPECT_EQ(bo.received, once);
}

TEST_F(BattleRelay, PlayersAreToldOfEachOther) {
  ASSERT_TRUE(Plays(ann, [&] { return ann.nextTurn > 5 && bo.nextTurn > 5; }));
  // Forgets what was heard while connecting, as the texts below are compared whole.
  ann.heard = bo.heard = "";
  ann.connector.DisconnectFromBattleRelay();
  ASSERT_TRUE(Plays(bo, [&] { return bo.heard == "gone "; }));
  bo.connector.DisconnectFromBattleRelay();
  // The server must have noticed that bo, the second seat, is away before ann returns. Otherwise
  // she could come back without being told that he is gone.
  ASSERT_TRUE(Plays(bo, [&] { return !server.OutcomeOf(Duel.guid).present[1]; }));
  ann.Connect();
  ASSERT_TRUE(Plays(ann, [&] { return ann.heard == "gone "; }));
  bo.Connect();
  ASSERT_TRUE(Plays(ann, [&] { return ann.awarded && bo.awarded; }));
  ann.connector.SendEmoteMessage(0, 3);  // after the end
  EXPECT_TRUE(Plays(bo, [&] { return bo.heard.ends_with("3 "); }));
  EXPECT_EQ(ann.heard, "gone back ");
  EXPECT_EQ(bo.heard, "gone back 3 ");
}

TEST_F(BattleRelay, RefusesUnexpectedPlayers) {
  LogListener quiet([](const LogLine&) {});
  const std::string token = ann.token;
  // Both seats are taken before the strangers come, so they must be turned away without disturbing
  // a running battle.
  ASSERT_TRUE(Plays(ann, [&] { return ann.playing && bo.playing; }));
  std::string otherRules = token;
  // The token ends with the version of the rules, so this turns v7 into v8 and leaves the rest as
  // it was.
  otherRules.back() = '8';
  // Each case differs from ann's own credentials in one point, so a refusal can have just that
  // cause.
  const struct {
    const char* what;
    std::string token, profile, secret;
  } strangers[] = {{"another player", token, "eve", "secret0"},
                   {"another device", token, "ann", "guessed"},
                   {"no secret", token, "ann", ""},
                   {"another version of the rules", otherRules, "ann", "secret0"}};
  for (const auto& c : strangers) {
    RelayPlayer stranger(c.token, c.profile, c.secret);
    EXPECT_TRUE(Plays(stranger, [&] { return stranger.refused; })) << c.what;
  }
  EXPECT_EQ(ann.failures, 0);

  ann.actionId = 1;  // an id that belongs to the other player
  ann.Act();
  // The failure is counted for ann alone, and bo must go on playing.
  EXPECT_TRUE(Plays(ann, [&] { return ann.failures == 1; }));
  EXPECT_TRUE(bo.playing);
}

}  // namespace
