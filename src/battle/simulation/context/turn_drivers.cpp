/*
 * Collects elapsed time in accumulatedMilliseconds and spends it one frame at a time until the
 * current turn has all its frames. The subclasses decide what happens then: GameSimulationManager
 * needs a received command to go on, while SideBySideSimulationManager already holds its next one.
 * Both process the command, raise LockStepTurnID, report the state hash and start counting frames
 * from zero. InitializeSimulationManager must be called first and PlayersAreReady second; until
 * then, elapsed time is ignored.
 */
#include "battle/simulation/context/turn_drivers.h"

#include <stdexcept>

#include "battle/simulation/context/game_constants.h"
#include "lockstep/simulation/lockstep_simulation.h"

namespace battle {

void TurnDriver::InitializeSimulationManager(const SimulationManagerParameters& newParameters,
                                             SimulationContext& simulationContext, int players, int localPlayer) {
  parameters = newParameters;
  context = &simulationContext;
  numberOfPlayers = players;
  localPlayerIndex = localPlayer;
  context->lockstepSimulation->SetSimulationFramesPerSecond(parameters.GameFramesPerSecond);
  context->lockstepSimulation->SetNumberOfPlayers(players);
  state = SimulationState::WaitingForStart;
}

// Only valid once after initialization: a call in any other state, even Running, puts the driver
// into the bad state.
void TurnDriver::PlayersAreReady() {
  if (state == SimulationState::WaitingForStart) {
    state = SimulationState::Running;
    return;
  }
  // Indexed by the value of SimulationState, so the names must stay in the order of that enum.
  static constexpr const char* names[] = {"Uninitialized", "WaitingForStart", "Running", "BadState"};
  BadState(std::string("Trying to go from state ") + names[static_cast<int>(state)] + " to Running.");
}

void TurnDriver::BadState(std::string_view errorMessage) {
  state = SimulationState::BadState;
  badStateDetected = true;
  badStateMessage = errorMessage;
  context->log->LogError("Bad State: " + badStateMessage);
}

void TurnDriver::ProcessElapsedTime(int64_t elapsedMilliseconds) {
  // Time that passes while paused is not collected, so the battle does not run faster after it
  // resumes.
  if (!IsRunning()) return;
  accumulatedMilliseconds += elapsedMilliseconds;
  try {
    RunFramesAndTurns();
  } catch (const std::exception& fault) {
    BadState(fault.what());
    throw;
  }
}

void TurnDriver::RunFrame() {
  // Always through the context: code that measures or records frames replaces lockstepSimulation there.
  context->lockstepSimulation->SimulateOneFrame();
  ++simulationFramesCompleted;
  // Subtracts one frame instead of resetting to zero, so that the remainder counts towards the
  // next frame.
  accumulatedMilliseconds -= parameters.GameFrameTurnLength;
}

// Each queued command opens one more turn after the current one. With 4 frames per turn, 2 queued
// commands and 1 completed frame, 4 * 3 - 1 = 11 frames can run.
int GameSimulationManager::simulationFramesCompletable() const {
  return parameters.GameFramesPerLockstepTurn * (CommandQueueLength() + 1) - simulationFramesCompleted;
}

// Grants the time of the missing turns at once, so that the frame loop can run them without
// waiting for real time. Only turns beyond the previous goal are added: with 4 frames of 50 ms per
// turn, a goal of 10 adds 2000 ms, and a later goal of 12 adds 400 ms more.
void GameSimulationManager::CatchUpToLockstepTurn(int lockStepTurnID) {
  accumulatedMilliseconds +=
      parameters.GameFramesPerLockstepTurn * (lockStepTurnID - catchUpToLockstepTurn) * parameters.GameFrameTurnLength;
  catchUpToLockstepTurn = lockStepTurnID;
}

void GameSimulationManager::OtherPlayerSentCommand(const std::shared_ptr<LockstepCommand>& command, int, int) {
  simulationCommands.push(command);
}

void GameSimulationManager::RunFramesAndTurns() {
  while (accumulatedMilliseconds >= parameters.GameFrameTurnLength) {
    // The turn can already be over here if an earlier call found no command. No frame runs then
    // until AdvanceLockstepFrame succeeds.
    if (!TurnIsOver()) {
      RunFrame();
      simulationFrameHashes.push_back(context->lockstepSimulation->frameHashValue());
    }
    // The state or the pause flag may have changed during the frame, so both are checked before a
    // command is processed.
    if (!IsRunning()) return;
    if (TurnIsOver() && !AdvanceLockstepFrame()) return;
  }
}

bool GameSimulationManager::AdvanceLockstepFrame() {
  const bool caughtUp = LockStepTurnID >= catchUpToLockstepTurn;
  if (simulationCommands.empty()) {
    // Reaching the end of a turn is not yet a delay. The driver counts as blocked only when more
    // than one frame of time is left over and it is not catching up.
    if (caughtUp && accumulatedMilliseconds > GameConstants::GameFrameTurnLength) blockedOnLockstep = true;
    return false;
  }
  blockedOnLockstep = false;
  const std::shared_ptr<LockstepCommand> command = std::move(simulationCommands.front());
  simulationCommands.pop();
  command->Process(*context);
  ++LockStepTurnID;
  // The same HashValueCommand object is reused for every turn, so its value is overwritten here
  // each time.
  hashValue->simulationHashValue = context->lockstepSimulation->frameHashValue();
  context->networkMessenger->AskPlayersToConfirmCommand(LockStepTurnID, hashValue);
  simulationFramesCompleted = 0;
  // Time that piled up during a wait is dropped, or a late command would be followed by a burst of
  // frames. It is kept while catching up or while more commands are queued, so that several turns
  // can run in one call.
  if (LockStepTurnID >= catchUpToLockstepTurn && simulationCommands.empty()) accumulatedMilliseconds = 0;
  return true;
}

void SideBySideSimulationManager::InitializeSimulationManager(const SimulationManagerParameters& newParameters,
                                                              SimulationContext& simulationContext, int players,
                                                              int localPlayer) {
  if (players != 1)
    throw std::invalid_argument("SideBySideSimulationManager only supports 1 player, but " + std::to_string(players) +
                                " were requested.");
  TurnDriver::InitializeSimulationManager(newParameters, simulationContext, players, localPlayer);
  // AdvanceTurn processes a command before it fetches the next one, so the first turn needs one to
  // start with.
  nextLocalPlayerCommand = std::make_shared<LockstepCommand_None>();
}

// The command itself is not used, because commands come from the context's queue. Only its turn is
// confirmed.
void SideBySideSimulationManager::OtherPlayerSentCommand(const std::shared_ptr<LockstepCommand>&, int,
                                                         int lockStepTurn) {
  context->networkMessenger->NotifyPlayersOfConfirmation(lockStepTurn);
}

// Ends at most one turn per call. With 4 frames of 50 ms per turn and 500 ms at the start of a
// turn, 4 frames leave 300 ms; the turn advances, the rest is cut to 50 ms and one more frame
// runs.
void SideBySideSimulationManager::RunFramesAndTurns() {
  RunFramesOfTurn();
  if (!IsRunning() || !TurnIsOver()) return;
  AdvanceTurn();
  if (accumulatedMilliseconds <= parameters.GameFrameTurnLength) return;
  accumulatedMilliseconds = parameters.GameFrameTurnLength;  // time left over from the last turn runs at most one frame
  RunFramesOfTurn();
}

void SideBySideSimulationManager::RunFramesOfTurn() {
  while (IsRunning() && !TurnIsOver() && accumulatedMilliseconds >= parameters.GameFrameTurnLength) RunFrame();
}

void SideBySideSimulationManager::AdvanceTurn() {
  nextLocalPlayerCommand->Process(*context);
  ++LockStepTurnID;
  // Fetched at the end of this turn but processed at the end of the next, after the players have
  // been asked to confirm it.
  nextLocalPlayerCommand = context->commandQueue->GetCommandForFrame(*context->lockstepSimulation);
  nextLocalPlayerCommand->simulationHashValue = context->lockstepSimulation->frameHashValue();
  context->networkMessenger->AskPlayersToConfirmCommand(LockStepTurnID, nextLocalPlayerCommand);
  simulationFramesCompleted = 0;
}

}  // namespace battle
