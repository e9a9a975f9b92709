// A battle that is replayed from its log is identical to the original, bit for bit.
#include "battle/coordinators/replay_game_coordinator.h"
#include "battle/session/game_replayer.h"
#include "core/texts.h"
#include "tests/app/offline_client.h"
#include "tests/battle/coordinators/test_screen.h"

namespace {

// A client together with a finished battle to show in it. The constructor lets two bots fight
// without a screen and keeps the log and the original's results; Play then replays that log from
// one player's side.
struct Cinema : OfflineClient {
  BattleLog log;
  GameReplayer original;
  // Taken from the session, which exists here because the base class is constructed first.
  BattleRuleset rules = *Session::Now()->battleRuleset;

  Cinema() {
    engine.Use<UIFactory>().gameplayUI = BuildTestScreen;
    log.header.players = std::array{Session().GetPlayerProfile(), Session().GetPlayerProfile()};
    original.PlayBotVsBotGame(log, rules, 7);
    log.lastSimulationFrame = original.lastSimulationFrame;
    // Added by hand after the battle: player 1 leaves and returns, and player 0 leaves for good,
    // so each viewpoint has different notices to give.
    log.playerConnectionEvents = {{10, 1, true}, {20, 1, false}, {30, 0, true}};
    log.playerEmoteEvents = {{5, 1, 3}};
  }
  ReplayGameCoordinator& Play(int viewpoint) {
    ReplayGameCoordinator::SetupReplay(log, viewpoint);
    Ref<ReplayGameCoordinator> replay =
        engine.scenes.Open("Replay").Make([](Site at) { return at.AddComponent<ReplayGameCoordinator>(); });
    Run(5);  // until the gates are open
    return *replay;
  }
  TestScreen& Screen() { return *static_cast<TestScreen*>(IGameplayUI::Now()); }
};

TEST(Replay, IsIdenticalToTheBattle) {
  Cinema cinema;
  ReplayGameCoordinator& replay = cinema.Play(0);
  ASSERT_TRUE(replay.Context() && replay.Context()->gameRunning);
  std::string notices;
  const Subscription left = replay.onOpponentDisconnect.Subscribe([&] { notices += "left "; });
  const Subscription back = replay.onOpponentReconnect.Subscribe([&] { notices += "back "; });
  // The bound of 2000 turns stops a replay that never ends.
  for (int turn = 0; turn < 2000 && !cinema.Screen().ended; ++turn) cinema.engine.Frame(0.4);
  const int64_t frame = replay.Context()->lockstepSimulation->SimulationFrame();
  ASSERT_LE(size_t(frame), cinema.original.frameHashes.size());
  // Entry n - 1 belongs to frame n, hence the bound checked before.
  EXPECT_EQ(replay.Context()->lockstepSimulation->frameHashValue(), cinema.original.frameHashes[size_t(frame) - 1]);
  EXPECT_EQ(replay.Context()->winner, cinema.original.completionInfo.winner);
  EXPECT_EQ(cinema.Screen().won, replay.Context()->winner == WinningPlayer::Player0);
  EXPECT_EQ(notices, "left back ");
  EXPECT_EQ(cinema.Screen().emotes, "their3 ");
}

TEST(Replay, CanBeWatchedFromEitherSide) {
  Cinema cinema;
  ReplayGameCoordinator& replay = cinema.Play(1);
  EXPECT_EQ(replay.teamMaterialIndex, (std::array{0, 1}));
  std::string notices;
  const Subscription left = replay.onOpponentDisconnect.Subscribe([&] { notices += "left "; });
  for (int turn = 0; turn < 40; ++turn) cinema.engine.Frame(0.4);
  EXPECT_EQ(notices, "left ");  // player 0
  replay.ChangeViewpointPlayer();
  // Player 1 has already returned, so the view from player 0's side adds no notice. Player 0 is
  // still away, so switching back reports the loss again.
  EXPECT_FALSE(replay.ViewpointOpponentIsDisconnected());
  replay.ChangeViewpointPlayer();
  EXPECT_EQ(notices, "left left ");
  EXPECT_EQ(cinema.Screen().forwarder->commandPlayerId(), 1);
}

TEST(Replay, LeavesIfTheBattleCannotBeShown) {
  Cinema cinema;
  // Without players no battle can be built. Play still returns the coordinator, but its Context
  // stays null, and the notice, sent during Play, needs the subscription beforehand.
  cinema.log.header.players = {};
  std::string notice;
  const Subscription subscription = cinema.Session().notices.Subscribe([&](const std::string& text) { notice = text; });
  ReplayGameCoordinator& replay = cinema.Play(0);
  EXPECT_EQ(replay.Context(), nullptr);
  EXPECT_EQ(notice, Localised("ReplayUnavailable"));
}

}  // namespace
