// A turn driver for players who exchange their commands directly. No battle uses it: they all go through a relay, or
// stay on one device (src/battle/simulation/README.md).
//
// In each turn every player sends one command for the turn after next. A turn begins once all its commands have arrived
// and every player has confirmed ours. All commands of a turn must carry the same state hash. The lengths of frames and
// turns can adapt to the measured latency and frame time.
#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "lockstep/simulation/simulation_context.h"

namespace lockstep {

class SimulationManager;

using Commands = std::vector<std::shared_ptr<LockstepCommand>>;  // one place per player

class LockstepPendingCommands {
 public:
  explicit LockstepPendingCommands(SimulationManager& simulationManager);

  void AddCommand(const std::shared_ptr<LockstepCommand>& command, int playerID, int currentLockStepTurn,
                  int commandLockStepTurn);
  void NextTurn();
  bool ReadyForNextTurn(int currentLockStepTurn) const;
  std::vector<int> WhosNotReady(int currentLockStepTurn) const;
  int GetCurrentCommandCount() const;

  Commands CurrentCommands, NextCommands, NextNextCommands, NextNextNextCommands;

 private:
  SimulationManager& simulationManager;
};

class LockstepConfirmedCommands {
 public:
  explicit LockstepConfirmedCommands(SimulationManager& simulationManager);

  void StartTimer() { current.since = std::chrono::steady_clock::now(); }
  void ConfirmCommand(int confirmingPlayerID, int currentLockStepTurn, int confirmedCommandLockStepTurn);
  void NextTurn();
  bool ReadyForNextTurn(int currentLockStepTurn) const { return WhosNotConfirmed(currentLockStepTurn).empty(); }
  std::vector<int> WhosNotConfirmed(int currentLockStepTurn) const;
  int GetPriorTime() const;  // until all players had confirmed, or until now

 private:
  struct Turn {
    std::vector<bool> confirmed;
    std::chrono::steady_clock::time_point since;
    int milliseconds = 0;
  };
  Turn current, prior;
  SimulationManager& simulationManager;
};

// Rises immediately and falls slowly.
class RollingAverage {
 public:
  RollingAverage(int numofPlayers, int initValue) : playerAverages(numofPlayers, initValue) {}
  void Add(int newValue, int playerID);
  int GetMax() const;

 private:
  std::vector<int> playerAverages;
};

class SimulationManager final : public ISimulationManager {
 public:
  void InitializeSimulationManager(const SimulationManagerParameters& parameters, SimulationContext& simulationContext,
                                   int numberOfPlayers, int localPlayerIndex) override;
  void PlayersAreReady() override { runSimulation = true; }
  void PauseGame() override { paused = true; }
  void UnPauseGame() override { paused = false; }
  void ProcessElapsedTime(int64_t elapsedMilliseconds) override;  // runs at most two frames
  void OtherPlayerSentCommand(const std::shared_ptr<LockstepCommand>& command, int otherPlayerIndex,
                              int lockStepTurn) override;
  void OtherPlayerConfirmedCommand(int otherPlayerIndex, int lockStepTurn) override;
  void BadState(std::string_view errorMessage) override;

  int priorElapsedMilliseconds() const { return confirmedCommands->GetPriorTime(); }

  SimulationManagerParameters lengths{200, 20, 10, 5, 50, false};  // the current values

 private:
  void GameFrameTurn(int64_t elapsedMilliseconds);
  bool LockStepTurn();
  void SendCommand();
  void ProcessCommands();
  void UpdateGameFrameRate();

  SimulationContext* simulationContext = nullptr;
  std::unique_ptr<LockstepPendingCommands> pendingCommands;
  std::unique_ptr<LockstepConfirmedCommands> confirmedCommands;
  RollingAverage networkAverage{0, 0}, runtimeAverage{0, 0};
  int initialLockStepTurnLength = 200;
  int playerIDToProcessFirst = 0;  // rotates with each turn
  int GameFrame = 0;               // within the current turn
  int64_t AccumulatedTime = 0, currentGameFrameRuntime = 0;
  bool runSimulation = false;
};

}  // namespace lockstep
