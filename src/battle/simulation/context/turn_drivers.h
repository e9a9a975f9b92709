// Turn drivers convert real time into frames and lockstep turns. At the end of each turn, a driver processes one
// command and reports the state hash. An error in a frame or command is passed on to the caller and puts the driver
// into a bad state, in which no more frames run.
#pragma once

#include <queue>
#include <vector>

#include "battle/simulation/context/game_action.h"
#include "battle/simulation/names.h"

namespace battle {

class TurnDriver : public ISimulationManager {
 public:
  enum class SimulationState { Uninitialized, WaitingForStart, Running, BadState };

  void InitializeSimulationManager(const SimulationManagerParameters& parameters, SimulationContext& simulationContext,
                                   int numberOfPlayers, int localPlayerIndex) override;
  void PlayersAreReady() override;
  void PauseGame() override { paused = true; }
  void UnPauseGame() override { paused = false; }
  void ProcessElapsedTime(int64_t elapsedMilliseconds) final;
  void OtherPlayerConfirmedCommand(int, int) override {}
  void BadState(std::string_view errorMessage) override;

 protected:
  virtual void RunFramesAndTurns() = 0;
  bool IsRunning() const { return state == SimulationState::Running && !paused; }
  bool TurnIsOver() const { return simulationFramesCompleted >= parameters.GameFramesPerLockstepTurn; }
  void RunFrame();

  SimulationManagerParameters parameters;
  SimulationContext* context = nullptr;
  SimulationState state = SimulationState::Uninitialized;
  int64_t accumulatedMilliseconds = 0;  // not converted into frames yet
  int simulationFramesCompleted = 0;    // in the current turn
};

// For two players: each turn waits for its command.
class GameSimulationManager final : public TurnDriver {
 public:
  bool blockedOnLockstep = false;               // waiting for a late command
  std::vector<uint64_t> simulationFrameHashes;  // the state hash after each frame

  int CommandQueueLength() const { return static_cast<int>(simulationCommands.size()); }
  int simulationFramesCompletable() const;         // how many frames can run with the commands received so far
  void CatchUpToLockstepTurn(int lockStepTurnID);  // after a reconnect: runs as fast as the commands allow

  void OtherPlayerSentCommand(const std::shared_ptr<LockstepCommand>& command, int otherPlayerIndex,
                              int lockStepTurn) override;

 private:
  void RunFramesAndTurns() override;
  bool AdvanceLockstepFrame();  // false if no command has arrived yet

  int catchUpToLockstepTurn = 0;
  std::shared_ptr<HashValueCommand> hashValue = std::make_shared<HashValueCommand>();
  std::queue<std::shared_ptr<LockstepCommand>> simulationCommands;
};

// For two players on one device: takes each command from the context's queue and never waits.
class SideBySideSimulationManager final : public TurnDriver {
 public:
  void InitializeSimulationManager(const SimulationManagerParameters& parameters, SimulationContext& simulationContext,
                                   int numberOfPlayers, int localPlayerIndex) override;
  void OtherPlayerSentCommand(const std::shared_ptr<LockstepCommand>& command, int otherPlayerIndex,
                              int lockStepTurn) override;

 private:
  void RunFramesAndTurns() override;
  void RunFramesOfTurn();
  void AdvanceTurn();

  std::shared_ptr<LockstepCommand> nextLocalPlayerCommand;
};

}  // namespace battle
