/*
 * Drives battles by feeding elapsed milliseconds to the simulation manager and checks how many
 * frames and lockstep turns result. A frame takes 50 ms and a turn has 8 frames; the first turn
 * needs no command, and each command received allows 8 frames more. Most tests start a
 * SmallBattle, queue commands with Send, pass time through Driver and then read the frame counter
 * and the turn ID. The last test skips commands and gives actions directly to the executor.
 */
#include "battle/simulation/context/game_action_executor.h"
#include "tests/battle/simulation/small_battle.h"

namespace battle {
namespace {

// The cast is unchecked, so use this only where the battle's manager is a GameSimulationManager.
// The test with two players on one device goes through ISimulationManager instead.
GameSimulationManager& Driver(SmallBattle& battle) {
  return static_cast<GameSimulationManager&>(*battle.context.simulationManager);
}

void Send(SmallBattle& battle, int turns) {
  for (int i = 0; i < turns; ++i) Driver(battle).OtherPlayerSentCommand(std::make_shared<ComboCommand>(), 0, 0);
}

TEST(TurnDriver, RunsOnlyFramesWithCommands) {
  struct {
    const char* what;
    int commands;
    // Each entry is one ProcessElapsedTime call. With 460 ms and no command, 60 ms remain after 8
    // frames, more than one frame, so the driver is blocked; with 450 ms exactly 50 remain, which
    // is still accepted.
    std::vector<int> elapsed;
    int frames, turns;
    bool blocked;
  } cases[] = {
      {"a turn before the first command", 0, {400}, 8, 0, false},
      {"a late command", 0, {460}, 8, 0, true},
      {"one frame of waiting is not late yet", 0, {450}, 8, 0, false},
      {"enough time for two and a half turns", 3, {1000}, 20, 2, false},
      {"remaining time is dropped after the last command", 1, {580, 400}, 16, 1, false},
      {"frames wait until enough time has passed", 1, {30, 30, 30, 30}, 2, 0, false},
  };
  for (const auto& c : cases) {
    SmallBattle battle;
    battle.Start();
    Send(battle, c.commands);
    EXPECT_EQ(Driver(battle).simulationFramesCompletable(), 8 * (c.commands + 1)) << c.what;
    for (const int elapsed : c.elapsed) Driver(battle).ProcessElapsedTime(elapsed);
    EXPECT_EQ(battle.context.lockstepSimulation->SimulationFrame(), c.frames) << c.what;
    EXPECT_EQ(Driver(battle).LockStepTurnID, c.turns) << c.what;
    EXPECT_EQ(Driver(battle).blockedOnLockstep, c.blocked) << c.what;
    // One state hash is sent for each turn counted.
    EXPECT_EQ(battle.standIns.sentHashes.size(), c.turns) << c.what;
  }
}

TEST(TurnDriver, CatchesUpAfterAReconnect) {
  SmallBattle battle;
  battle.Start();
  Send(battle, 5);
  // Five turns are 40 frames, and they run although the next call passes no time. The 8 further
  // frames that the fifth command allows are left alone.
  Driver(battle).CatchUpToLockstepTurn(5);
  Driver(battle).ProcessElapsedTime(0);
  EXPECT_EQ(battle.context.lockstepSimulation->SimulationFrame(), 40);
  EXPECT_EQ(Driver(battle).LockStepTurnID, 5);
  EXPECT_FALSE(Driver(battle).blockedOnLockstep);
}

TEST(TurnDriver, TwoPlayersOnOneDeviceNeverWait) {
  // Declared before the battle so that it is destroyed after it, since the battle's context keeps
  // a pointer to it.
  SimpleCommandQueue commands;
  SmallBattle battle;
  battle.Start(1).context.commandQueue = &commands;
  ISimulationManager& driver = *battle.context.simulationManager;
  for (int i = 0; i < 10; ++i) driver.ProcessElapsedTime(30);
  EXPECT_EQ(battle.context.lockstepSimulation->SimulationFrame(), 6);
  EXPECT_EQ(driver.LockStepTurnID, 1);
  driver.ProcessElapsedTime(5000);  // after a long pause, only the rest of this turn and one frame run
  EXPECT_EQ(battle.context.lockstepSimulation->SimulationFrame(), 9);
  EXPECT_EQ(driver.LockStepTurnID, 2);
  // Three destruction points end the battle, so the first call below runs one frame and the second
  // none.
  battle.context.playerDestructionPoints = {3, 0};
  driver.ProcessElapsedTime(5000);
  driver.ProcessElapsedTime(5000);
  EXPECT_EQ(battle.context.lockstepSimulation->SimulationFrame(), 10);  // the battle only ends once
  EXPECT_EQ(battle.completions, 1);
}

TEST(TurnDriver, ErrorsStopTheBattleAndReachTheCaller) {
  SmallBattle battle;
  battle.Start();
  auto command = std::make_shared<ComboCommand>();
  // Frame 9 is the first one after the opening turn, so the ninth step of 50 ms throws. The frame
  // still counts, and later time no longer advances the simulation.
  command->gameActions = {{.playerId = 0, .targetSimulationFrame = 9, .actionNumber = 72}};
  Driver(battle).OtherPlayerSentCommand(command, 0, 0);
  EXPECT_THROW(for (int i = 0; i < 9; ++i) Driver(battle).ProcessElapsedTime(50), std::exception);
  EXPECT_TRUE(Driver(battle).badStateDetected);
  EXPECT_EQ(Driver(battle).badStateMessage, "Player 0 has no card 72");
  Driver(battle).ProcessElapsedTime(50);
  EXPECT_EQ(battle.context.lockstepSimulation->SimulationFrame(), 9);
}

TEST(TurnDriver, StartsOnce) {
  SmallBattle battle;
  battle.Start().context.StartGame();
  EXPECT_EQ(Driver(battle).badStateMessage, "Trying to go from state Running to Running.");
}

TEST(GameActions, RunAtTheEndOfTheirFrameInOrderOfArrival) {
  SmallBattle battle;
  battle.Start();
  const auto add = [&](int player, int frame, int x) {
    battle.context.gameActionExecutor->AddGameAction(
        {.playerId = player, .actionPositionX = x, .targetSimulationFrame = frame, .actionNumber = SmallBattle::Spell});
  };
  // Added out of frame order on purpose. In frame 2 player 0's action comes first because it
  // arrived first, and the third number in the log is its x.
  add(1, 3, 1);
  add(0, 2, 2);
  add(1, 2, 3);
  battle.Run(1);
  EXPECT_EQ(battle.standIns.TakeCalls(), "");
  battle.Run(1);
  EXPECT_EQ(battle.standIns.TakeCalls(), "cast 14 0 2 0;cast 14 1 3 0;");
  add(0, 1, 4);  // late, and too expensive
  battle.Run(1);
  EXPECT_EQ(battle.standIns.TakeCalls(), "");
}

}  // namespace
}  // namespace battle
