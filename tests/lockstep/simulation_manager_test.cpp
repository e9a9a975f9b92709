/*
 * Two simulated devices run the lockstep code in one process, without a network or a clock. Each
 * step of 50 ms goes to a and then to b, and whatever one sends during its step calls the other's
 * manager at once. The tests compare the text that commands append, the number of the turn and the
 * count of frames while messages are delivered, lost or invalid, or while the states differ. Two
 * more tests check the rolling average and how the frame length adapts.
 */
#include "lockstep/simulation/simulation_manager.h"

#include <gtest/gtest.h>

#include "lockstep/simulation/lockstep_simulation.h"

namespace lockstep {
namespace {

// Both devices process the same shared object, and its reference stays bound to the text of the
// device that queued it. A command therefore appears twice in that text.
struct Command final : LockstepCommand {
  std::string text;
  std::string& processed;
  Command(std::string text, std::string& processed) : text(std::move(text)), processed(processed) {}
  void Process(SimulationContext&) override { processed += text + " "; }
};

// One of two players. Its messages go directly to the other one.
struct Device final : INetworkMessenger, ILog {
  LockstepSimulation simulation;
  SimpleCommandQueue queue;
  SimulationManager manager;
  // Holds addresses of this device's own members, so a device must stay where it was constructed
  // and not be copied.
  SimulationContext context{this, &simulation, &queue, &manager, this, nullptr};
  // Messages are dropped while this is null, which is how a test loses them.
  Device* other = nullptr;
  int index;
  std::string processed, errors;

  explicit Device(int index) : index(index) {
    manager.InitializeSimulationManager({100, 50, 2, 10, 20, false}, context, 2, index);
    manager.PlayersAreReady();
  }
  int localPlayerIndex() const override { return index; }
  void AskPlayersToConfirmCommand(int turn, const std::shared_ptr<LockstepCommand>& command) override {
    if (other) other->manager.OtherPlayerSentCommand(command, index, turn);
  }
  void NotifyPlayersOfConfirmation(int turn) override {
    if (other) other->manager.OtherPlayerConfirmedCommand(index, turn);
  }
  void SendEmoteMessage(int, int) override {}
  void Log(std::string_view) override {}
  void LogWarning(std::string_view) override {}
  void LogError(std::string_view message) override { errors += message; }
};

struct TwoDevices : testing::Test {
  Device a{0}, b{1};
  void Frames(int count) {
    for (int i = 0; i < count; ++i)
      for (Device* device : {&a, &b}) device->manager.ProcessElapsedTime(50);
  }
};

TEST_F(TwoDevices, ProcessTheSameCommandsInTheSameTurn) {
  a.other = &b;
  b.other = &a;
  for (const char* text : {"a1", "a2"}) a.queue.queuedCommands.push(std::make_shared<Command>(text, a.processed));
  // Two turns of 2 frames pass before a command takes effect. By then each device must have it and
  // know that the other has it too.
  Frames(4);
  EXPECT_EQ(a.processed, "");
  Frames(4);
  EXPECT_EQ(a.processed, "a1 a1 a2 a2 ");  // one command from each device
  EXPECT_EQ(a.manager.LockStepTurnID, 4);
  EXPECT_EQ(a.simulation.SimulationFrame(), 8);
  EXPECT_EQ(a.errors + b.errors, "");
}

TEST_F(TwoDevices, WaitForEachOther) {
  Frames(10);  // the messages are lost
  EXPECT_EQ(a.manager.LockStepTurnID, 1);
  EXPECT_EQ(a.simulation.SimulationFrame(), 2);
  // 0 is a's own index, so the confirmation of player 1 is still missing and turn 1 cannot end.
  a.manager.OtherPlayerConfirmedCommand(0, 1);  // a player only counts once
  Frames(1);
  EXPECT_EQ(a.manager.LockStepTurnID, 1);
}

TEST_F(TwoDevices, StopWhenTheirStatesDiffer) {
  a.other = &b;
  b.other = &a;
  struct Difference final : IHashContributor {
    uint64_t ContributeToHash(uint64_t hash) override { return hash + 1; }
  } difference;
  // Only b gets the contributor, so the hashes differ although both devices process the same
  // commands.
  b.simulation.AddHashContributor(&difference);
  Frames(20);
  EXPECT_TRUE(a.manager.badStateDetected);
  EXPECT_TRUE(a.errors.starts_with("Bad State: Simulation Hash Out Of Sync! Player 0: hash=")) << a.errors;
  const int64_t frames = a.simulation.SimulationFrame();
  Frames(5);
  EXPECT_EQ(a.simulation.SimulationFrame(), frames);
}

TEST_F(TwoDevices, RejectInvalidPlayersAndTurns) {
  const auto command = std::make_shared<LockstepCommand_None>();
  a.manager.OtherPlayerSentCommand(command, 2, 0);
  EXPECT_EQ(a.errors, "Bad State: Unexpected command from player: 2");
  a.errors.clear();
  a.manager.OtherPlayerConfirmedCommand(-1, 0);
  EXPECT_EQ(a.errors, "Bad State: Unexpected confirmation from player: -1");
  a.errors.clear();
  a.manager.OtherPlayerSentCommand(command, 1, 7);
  EXPECT_EQ(a.errors, "Bad State: Unexpected lockstepID received: 7");
  a.errors.clear();
  // The first command for turn 1 is accepted, and the second causes the message.
  for (int i = 0; i < 2; ++i) a.manager.OtherPlayerSentCommand(command, 1, 1);
  EXPECT_EQ(a.errors, "Bad State: (1) Received multiple commands for player 1 for turn 1");
}

TEST(RollingAverage, RisesImmediatelyAndFallsSlowly) {
  RollingAverage average(2, 100);
  average.Add(50, 0);
  average.Add(0, 1);
  // A tenth of the way from 100 to 50 is 95, and from 100 to 0 it is 90. The greater one counts.
  EXPECT_EQ(average.GetMax(), 95);
  average.Add(150, 1);
  EXPECT_EQ(average.GetMax(), 150);
}

TEST(SimulationManager, AdaptsFramesToMeasuredTimes) {
  Device alone(0);
  alone.manager.InitializeSimulationManager({100, 30, 2, 10, 20, true}, alone.context, 1, 0);
  alone.manager.ProcessElapsedTime(30);
  EXPECT_EQ(alone.manager.lengths.GameFramesPerLockstepTurn, 6);  // 201 ms at 30 ms per frame, stretched to fit
  EXPECT_EQ(alone.manager.lengths.GameFrameTurnLength, 31);
  EXPECT_EQ(alone.manager.lengths.LockstepTurnLength, 186);
  EXPECT_EQ(alone.manager.lengths.GameFramesPerSecond, 30);
  // Steps without elapsed time must not shrink the frame length to 0.
  for (int i = 0; i < 2000; ++i) alone.manager.ProcessElapsedTime(0);
  EXPECT_GE(alone.manager.lengths.GameFrameTurnLength, 1);
}

}  // namespace
}  // namespace lockstep
