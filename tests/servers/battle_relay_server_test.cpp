// Players in processes of their own, who know each other through the relay only.
#include "servers/battle_relay_server.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <functional>
#include <thread>

#include "battle/relay/battle_relay_connector.h"
#include "core/log.h"
#include "lockstep/math/incremental_hash.h"

namespace {

constexpr int LastTurn = 60;
const BattleRelayServer::Match Duel{.bracket = "gold",
                                    .guid = "match-1",
                                    .rulesetVersion = "v7",
                                    .players = {{{"key0", "ann"}, {"key1", "bo"}}},
                                    .seed = 99};

struct OwnTime {
  Engine engine;
  OwnTime() { engine.clock.realSource = SecondsSinceStart; }
  bool RunUntil(const std::function<bool()>& done, double seconds = 20) {
    const double end = SecondsSinceStart() + seconds;
    while (!done() && SecondsSinceStart() < end) {
      engine.Frame(0.001);
      std::this_thread::sleep_for(std::chrono::microseconds(500));
    }
    return done();
  }
};

// Acts now and then, and keeps as the state of his battle a hash of everything that both have done.
struct Player final : OwnTime, IRelayConnectionEventHandler, ILog {
  Player(std::string token, std::string profile, std::string secret)
      : token(std::move(token)), profile(std::move(profile)), secret(std::move(secret)) {
    Connect();
  }

  BattleRelayConnector connector{engine, *this};
  std::string token, profile, secret;
  int nextTurn = 0, actions = 0, actionId = 0, actionsOfOther = 0, failures = 0;
  uint64_t state = FNVIncrementalHash::OffsetBasis;
  bool playing = false, awarded = false, refused = false;

  void Connect() { connector.StartConnectionProcess(token, profile, secret); }
  bool Plays(const std::function<bool()>& done) {
    return RunUntil([&] { return connector.Process(), done(); });
  }

  ILog& log() override { return *this; }
  void Log(std::string_view) override {}
  void LogWarning(std::string_view) override {}
  void LogError(std::string_view) override {}
  void MarkWaitForBattleStartTime() override {}
  void SetPlayerIds(std::array<std::string, 2>) override {}
  void InitializeGame(INetworkMessenger& relay, uint32_t seed, int) override {
    if (nextTurn == 0) state = FNVIncrementalHash::CalculateIncrementalHash(int64_t(seed), state);
    if (actionId == 0) actionId = relay.localPlayerIndex();
    connector.NotifyReadyForBattleStart(Duel.rulesetVersion, nextTurn);
  }
  void StartOpeningGates() override {}
  void ReallyStartBattle() override { playing = true; }
  void InvalidMatch() override { refused = true; }
  void CommandReceived(const std::shared_ptr<ComboCommand>& command, int, int turn, bool) override {
    if (turn != nextTurn) return;
    ++nextTurn;
    for (const GameAction& action : command->gameActions) {
      state = FNVIncrementalHash::CalculateIncrementalHash(int64_t(action.actionId), state);
      if (action.playerId != connector.localPlayerIndex()) ++actionsOfOther;
    }
    const auto hash = std::make_shared<HashValueCommand>();
    hash->simulationHashValue = state;
    connector.AskPlayersToConfirmCommand(nextTurn, hash);
    connector.NotifyPlayersOfConfirmation(turn);
    if (turn % 5 == 0) Act();
    if (nextTurn == LastTurn)
      connector.NotifyBattleCompleted({{}, WinningPlayer::Player1, {0, 3}, {false, true}}, 8 * LastTurn);
  }
  void Act() {
    const auto command = std::make_shared<PlayerActionCommand>();
    command->gameAction = {.playerId = connector.localPlayerIndex(), .actionId = actionId += 2, .actionNumber = 5};
    connector.AskPlayersToConfirmCommand(nextTurn, command);
  }
  void NotifyConfirmCommand(int, int) override {}
  void CatchUpToLockstepTurn(int) override {}
  void EmoteReceived(int, int, int) override {}
  void NotifyOpponentLeftGame() override {}
  void NotifyOpponentJoinedGame() override {}
  void AwardsAvailable() override { awarded = true; }
  void MarkMessageReceivedTime() override {}
  void UdpException() override {}
  void RelayConnectionFailed() override { ++failures; }
};

// Runs in a process of its own; gives its process.
pid_t Elsewhere(const std::function<bool()>& life) {
  const pid_t process = fork();
  if (process == 0) _exit(life() ? 0 : 1);
  return process;
}

bool EndsWell(pid_t process) {
  int status = 1;
  waitpid(process, &status, 0);
  return WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

TEST(BattleRelayServer, TwoProcessesPlayTheSameBattle) {
  OwnTime time;
  BattleRelayServer server(time.engine);
  server.turnMilliseconds = 10;
  server.gateMilliseconds = 50;
  server.Expect(Duel);
  const pid_t ann = Elsewhere([&] {
    Player player(server.TokenFor(Duel, 0), "ann", "secret0");
    return player.Plays([&] { return player.awarded; }) && player.failures == 0 && player.actionsOfOther >= 5;
  });
  const pid_t bo = Elsewhere([&] {
    Player player(server.TokenFor(Duel, 1), "bo", "secret1");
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
  EXPECT_GE(outcome.hashesCompared, LastTurn - 1);
  EXPECT_EQ(outcome.hashesDifferent, 0);
  ASSERT_EQ(outcome.results.size(), 2u);
  EXPECT_EQ(outcome.results[0].playerDestructionPoints, outcome.results[1].playerDestructionPoints);
}

TEST(BattleRelayServer, SendsAwayWhoIsNotExpected) {
  LogListener quiet([](const LogLine&) {});
  OwnTime time;
  BattleRelayServer server(time.engine);
  server.turnMilliseconds = 10, server.gateMilliseconds = 0;
  server.Expect(Duel);
  const std::string token = server.TokenFor(Duel, 0);
  Player ann(token, "ann", "secret0"), bo(server.TokenFor(Duel, 1), "bo", "secret1");
  const auto run = [&](Player& player, const std::function<bool()>& done) {
    return player.Plays([&] {
      for (Player* other : {&ann, &bo})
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
                   {"with another device", token, "ann", "guessed"},
                   {"without a secret", token, "ann", ""},
                   {"by other rules", otherRules, "ann", "secret0"}};
  for (const auto& c : strangers) {
    Player stranger(c.token, c.profile, c.secret);
    EXPECT_TRUE(run(stranger, [&] { return stranger.refused; })) << c.what;
  }
  EXPECT_EQ(ann.failures, 0);

  ann.actionId = 1;  // the other player's numbers
  ann.Act();
  EXPECT_TRUE(run(ann, [&] { return ann.failures == 1; }));
  EXPECT_TRUE(bo.playing);
}

}  // namespace
