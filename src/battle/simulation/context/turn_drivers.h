// Turn real time into frames and lockstep turns. At the end of each turn a driver processes one command and reports the
// state hash. An error in a frame or command puts it into a bad state, in which no more frames run, and is passed on to
// the caller.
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
  int64_t accumulatedMilliseconds = 0;  // not yet turned into frames
  int simulationFramesCompleted = 0;    // of this turn
};

// For two players: a turn waits until its command arrives.
class GameSimulationManager final : public TurnDriver {
 public:
  bool blockedOnLockstep = false;               // a command is late
  std::vector<uint64_t> simulationFrameHashes;  // after each frame

  int CommandQueueLength() const { return static_cast<int>(simulationCommands.size()); }
  int simulationFramesCompletable() const;         // with the commands at hand
  void CatchUpToLockstepTurn(int lockStepTurnID);  // after rejoining: as fast as the commands allow

  void OtherPlayerSentCommand(const std::shared_ptr<LockstepCommand>& command, int otherPlayerIndex,
                              int lockStepTurn) override;

 private:
  void RunFramesAndTurns() override;
  bool AdvanceLockstepFrame();  // false: no command yet

  int catchUpToLockstepTurn = 0;
  std::shared_ptr<HashValueCommand> hashValue = std::make_shared<HashValueCommand>();
  std::queue<std::shared_ptr<LockstepCommand>> simulationCommands;
};

// For two players on one device: takes each command from the context's queue, and never waits.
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
