// The services available to all objects of a battle, and the interfaces for what is plugged into it: a turn driver, a
// command source, a messenger and a log.
#pragma once

#include <cstdint>
#include <memory>
#include <queue>
#include <string>
#include <string_view>

namespace lockstep {

class ILockstepSimulation;
class SpatialPartition;
struct SimulationContext;

class ILog {
 public:
  virtual ~ILog() = default;
  virtual void Log(std::string_view message) = 0;
  virtual void LogWarning(std::string_view warningMessage) = 0;
  virtual void LogError(std::string_view errorMessage) = 0;
};

// Everything that happens in one lockstep turn. Held by shared pointers, because turn drivers, messengers and battle
// logs all keep it.
class LockstepCommand {
 public:
  int NetworkAverage = 0, RuntimeAverage = 0;  // the sender's latency and frame time, in milliseconds
  uint64_t simulationHashValue = 0;            // the sender's state hash at the time of sending

  virtual ~LockstepCommand() = default;
  virtual void Process(SimulationContext& simulationContext) = 0;
};

class LockstepCommand_None final : public LockstepCommand {
 public:
  void Process(SimulationContext&) override {}
};

class ICommandQueue {
 public:
  virtual ~ICommandQueue() = default;
  virtual std::shared_ptr<LockstepCommand> GetCommandForFrame(ILockstepSimulation& simulation) = 0;  // never null
};

class SimpleCommandQueue final : public ICommandQueue {
 public:
  std::queue<std::shared_ptr<LockstepCommand>> queuedCommands;

  std::shared_ptr<LockstepCommand> GetCommandForFrame(ILockstepSimulation&) override {
    if (queuedCommands.empty()) return std::make_shared<LockstepCommand_None>();
    auto command = std::move(queuedCommands.front());
    queuedCommands.pop();
    return command;
  }
};

// Sends messages to the other player.
class INetworkMessenger {
 public:
  virtual ~INetworkMessenger() = default;
  virtual int localPlayerIndex() const = 0;
  virtual void SendGamePreparedMessage() {}  // only needed if the other side waits for it
  virtual void AskPlayersToConfirmCommand(int lockstepTurnID, const std::shared_ptr<LockstepCommand>& command) = 0;
  virtual void NotifyPlayersOfConfirmation(int lockStepTurnID) = 0;
  virtual void SendEmoteMessage(int lockstepTurnID, int emoteID) = 0;
};

struct SimulationManagerParameters {
  int LockstepTurnLength = 0, GameFrameTurnLength = 0;  // in milliseconds
  int GameFramesPerLockstepTurn = 0, LockstepsPerSecond = 0, GameFramesPerSecond = 0;
  bool adjustFrameRate = false;
};

// The turn driver: decides when the next frame runs.
class ISimulationManager {
 public:
  int LockStepTurnID = 0;
  bool badStateDetected = false;
  std::string badStateMessage;
  int numberOfPlayers = 0, localPlayerIndex = 0;
  bool paused = false;

  virtual ~ISimulationManager() = default;
  virtual void InitializeSimulationManager(const SimulationManagerParameters& parameters,
                                           SimulationContext& simulationContext, int numberOfPlayers,
                                           int localPlayerIndex) = 0;
  virtual void PlayersAreReady() = 0;
  virtual void PauseGame() = 0;
  virtual void UnPauseGame() = 0;
  virtual void ProcessElapsedTime(int64_t elapsedMilliseconds) = 0;
  virtual void OtherPlayerSentCommand(const std::shared_ptr<LockstepCommand>& command, int otherPlayerIndex,
                                      int lockStepTurn) = 0;
  virtual void OtherPlayerConfirmedCommand(int otherPlayerIndex, int lockStepTurn) = 0;
  virtual void BadState(std::string_view errorMessage) = 0;
};

struct SimulationContext {
  ILog* log = nullptr;
  ILockstepSimulation* lockstepSimulation = nullptr;
  ICommandQueue* commandQueue = nullptr;
  ISimulationManager* simulationManager = nullptr;
  INetworkMessenger* networkMessenger = nullptr;
  SpatialPartition* spatialPartition = nullptr;
};

}  // namespace lockstep
