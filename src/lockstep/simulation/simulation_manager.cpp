/*
 * Runs frames from elapsed time and, before the first frame of each turn, checks whether the turn
 * may begin. LockStepTurn then shifts the command and confirmation sets by one turn, sends the
 * local command and processes the commands sent two turns earlier. What other players send enters
 * through OtherPlayerSentCommand and OtherPlayerConfirmedCommand, which fill the same sets between
 * frames. Measured times travel inside the commands, and UpdateGameFrameRate derives new lengths
 * from them. An error recorded by BadState stops further frames.
 */
#include "lockstep/simulation/simulation_manager.h"

#include <algorithm>
#include <limits>

#include "lockstep/math/arithmetic.h"
#include "lockstep/simulation/lockstep_simulation.h"

namespace lockstep {
namespace {

constexpr int First = LockstepSimulation::FirstLockStepTurnID;

// Returns the indices of empty places. It serves both lists of commands, where null is empty, and
// lists of confirmations, where false is empty.
template <class List>
std::vector<int> Missing(const List& list) {
  std::vector<int> players;
  for (size_t i = 0; i < list.size(); ++i)
    if (!list[i]) players.push_back(static_cast<int>(i));
  return players;
}

int MillisecondsSince(std::chrono::steady_clock::time_point start) {
  const auto taken = std::chrono::steady_clock::now() - start;
  return static_cast<int>(std::chrono::duration_cast<std::chrono::milliseconds>(taken).count());
}

}  // namespace

// Reads the number of players from the manager, which must therefore be set before this object is
// created.
LockstepPendingCommands::LockstepPendingCommands(SimulationManager& simulationManager)
    : simulationManager(simulationManager) {
  for (Commands* commands : {&CurrentCommands, &NextCommands, &NextNextCommands, &NextNextNextCommands})
    commands->resize(simulationManager.numberOfPlayers);
}

void LockstepPendingCommands::AddCommand(const std::shared_ptr<LockstepCommand>& command, int playerID,
                                         int currentLockStepTurn, int commandLockStepTurn) {
  Commands* const sets[] = {&NextNextNextCommands, &NextNextCommands, &NextCommands};
  // In turn 5, a command sent for turn 6 gives 0, one for turn 5 gives 1 and one for turn 4 gives
  // 2. A sender can thus be one turn ahead or behind. The subtraction uses 64 bits because the
  // received turn can be any int.
  const int64_t set = int64_t{currentLockStepTurn} + 1 - commandLockStepTurn;
  if (set < 0 || set > 2) {
    simulationManager.BadState("Unexpected lockstepID received: " + std::to_string(commandLockStepTurn));
    return;
  }
  std::shared_ptr<LockstepCommand>& place = (*sets[set])[playerID];
  if (place)
    simulationManager.BadState("(" + std::to_string(set + 1) + ") Received multiple commands for player " +
                               std::to_string(playerID) + " for turn " + std::to_string(commandLockStepTurn));
  place = command;
}

// The order of the swaps matters: the cleared set moves down the chain and ends as the empty
// NextNextNextCommands, while each other set moves up one place. A command stored in
// NextNextCommands in turn 5 reaches CurrentCommands in turn 7.
void LockstepPendingCommands::NextTurn() {
  std::fill(CurrentCommands.begin(), CurrentCommands.end(), nullptr);
  CurrentCommands.swap(NextCommands);
  NextCommands.swap(NextNextCommands);
  NextNextCommands.swap(NextNextNextCommands);
}

bool LockstepPendingCommands::ReadyForNextTurn(int currentLockStepTurn) const {
  return WhosNotReady(currentLockStepTurn).empty();
}

// Before the first turn there is nothing to wait for. In the first turn only that turn's own
// commands can exist; later, those of the turn before are needed as well. If both sets have gaps,
// only the players missing from the newer one are returned.
std::vector<int> LockstepPendingCommands::WhosNotReady(int currentLockStepTurn) const {
  if (currentLockStepTurn == First) return {};
  const std::vector<int> missing = Missing(NextNextCommands);
  return missing.empty() && currentLockStepTurn != First + 1 ? Missing(NextCommands) : missing;
}

int LockstepPendingCommands::GetCurrentCommandCount() const {
  return static_cast<int>(CurrentCommands.size() - Missing(CurrentCommands).size());
}

LockstepConfirmedCommands::LockstepConfirmedCommands(SimulationManager& simulationManager)
    : simulationManager(simulationManager) {
  current.confirmed.resize(simulationManager.numberOfPlayers);
  prior.confirmed.resize(simulationManager.numberOfPlayers);
}

void LockstepConfirmedCommands::ConfirmCommand(int confirmingPlayerID, int currentLockStepTurn,
                                               int confirmedCommandLockStepTurn) {
  const int64_t age = int64_t{currentLockStepTurn} - confirmedCommandLockStepTurn;
  if (age != 0 && age != 1) {
    simulationManager.BadState("Unexpected lockstepID Confirmed : " + std::to_string(confirmedCommandLockStepTurn) +
                               " from player: " + std::to_string(confirmingPlayerID));
    return;
  }
  Turn& turn = age == 0 ? current : prior;
  // A repeated confirmation is ignored, so it cannot overwrite the time measured when the last
  // player confirmed.
  if (turn.confirmed[confirmingPlayerID]) return;
  turn.confirmed[confirmingPlayerID] = true;
  if (Missing(turn.confirmed).empty()) turn.milliseconds = MillisecondsSince(turn.since);
}

// The new current turn has no start time yet, so StartTimer must follow before anything is
// confirmed for it.
void LockstepConfirmedCommands::NextTurn() {
  std::swap(current, prior);
  current = {std::vector<bool>(current.confirmed.size()), {}, 0};
}

std::vector<int> LockstepConfirmedCommands::WhosNotConfirmed(int currentLockStepTurn) const {
  if (currentLockStepTurn == First) return {};
  // The first turn has no earlier command to confirm, so its own is checked. From the second turn
  // on, the command of the turn before must be confirmed by all players.
  return Missing(currentLockStepTurn == First + 1 ? current.confirmed : prior.confirmed);
}

int LockstepConfirmedCommands::GetPriorTime() const {
  return Missing(prior.confirmed).empty() ? prior.milliseconds : MillisecondsSince(prior.since);
}

void RollingAverage::Add(int newValue, int playerID) {
  int& average = playerAverages[playerID];
  // With an average of 100, a new value of 150 gives 150, while a new value of 50 gives (50 + 900)
  // / 10 = 95.
  average = average < newValue ? newValue : (newValue + 9 * average) / 10;
}

int RollingAverage::GetMax() const {
  return playerAverages.empty() ? std::numeric_limits<int>::min() : *std::ranges::max_element(playerAverages);
}

void SimulationManager::InitializeSimulationManager(const SimulationManagerParameters& parameters,
                                                    SimulationContext& context, int players, int localPlayer) {
  lengths = parameters;
  initialLockStepTurnLength = parameters.LockstepTurnLength;
  simulationContext = &context;
  numberOfPlayers = players;
  localPlayerIndex = localPlayer;
  context.lockstepSimulation->SetSimulationFramesPerSecond(parameters.GameFramesPerSecond);
  context.lockstepSimulation->SetNumberOfPlayers(players);
  // Both objects size their lists from numberOfPlayers, so they are created after it is assigned.
  pendingCommands = std::make_unique<LockstepPendingCommands>(*this);
  confirmedCommands = std::make_unique<LockstepConfirmedCommands>(*this);
  networkAverage = RollingAverage(players, parameters.LockstepTurnLength);
  runtimeAverage = RollingAverage(players, parameters.GameFrameTurnLength);
  currentGameFrameRuntime = 0;
}

void SimulationManager::ProcessElapsedTime(int64_t elapsedMilliseconds) {
  if (!runSimulation || badStateDetected) return;
  AccumulatedTime += elapsedMilliseconds;
  try {
    // Time beyond two frames is kept for later calls: with frames of 20 milliseconds, 70
    // milliseconds run two frames and leave 30. A frame's time is also used up when its turn is
    // not ready, so waiting does not build up a backlog.
    for (int i = 0; i < 2 && AccumulatedTime >= lengths.GameFrameTurnLength; ++i) {
      GameFrameTurn(elapsedMilliseconds);
      AccumulatedTime -= lengths.GameFrameTurnLength;
    }
  } catch (const std::exception& error) {
    simulationContext->log->LogError(error.what());
    BadState(error.what());
    throw;
  }
}

void SimulationManager::GameFrameTurn(int64_t elapsedMilliseconds) {
  // While the turn is not ready, GameFrame stays 0 and the check is repeated at the next attempt.
  if (GameFrame == 0 && !LockStepTurn()) return;
  const auto start = std::chrono::steady_clock::now();
  simulationContext->lockstepSimulation->SetSimulationFramesPerSecond(lengths.GameFramesPerSecond);
  simulationContext->lockstepSimulation->SimulateOneFrame();
  GameFrame = static_cast<int>(Remainder(GameFrame + 1, lengths.GameFramesPerLockstepTurn));
  // Keeps the longest value since the last command was sent; SendCommand reports it and starts
  // again from 0.
  currentGameFrameRuntime = Max(currentGameFrameRuntime, elapsedMilliseconds + MillisecondsSince(start));
}

bool SimulationManager::LockStepTurn() {
  const bool ready = !paused && confirmedCommands->ReadyForNextTurn(LockStepTurnID) &&
                     pendingCommands->ReadyForNextTurn(LockStepTurnID);
  if (ready) {
    ++LockStepTurnID;
    simulationContext->lockstepSimulation->SetLockStepTurnID(LockStepTurnID);
    // Both sets must shift before SendCommand, which stores the new command and its confirmation
    // under the new turn.
    confirmedCommands->NextTurn();
    pendingCommands->NextTurn();
    SendCommand();
    // The commands sent in turn 1 become current in turn 3. Before that, the current places are
    // null and must not be processed.
    if (LockStepTurnID >= First + 3) ProcessCommands();
  }
  if (lengths.adjustFrameRate) UpdateGameFrameRate();
  return ready;
}

void SimulationManager::SendCommand() {
  ILockstepSimulation& simulation = *simulationContext->lockstepSimulation;
  const auto command = simulationContext->commandQueue->GetCommandForFrame(simulation);
  command->simulationHashValue = simulation.frameHashValue();
  // When the first command is sent, the prior turn never had its timer started, so the configured
  // turn length stands in for a measurement.
  command->NetworkAverage = LockStepTurnID > First + 1 ? priorElapsedMilliseconds() : initialLockStepTurnLength;
  command->RuntimeAverage = static_cast<int>(currentGameFrameRuntime);
  currentGameFrameRuntime = 0;
  pendingCommands->AddCommand(command, localPlayerIndex, LockStepTurnID, LockStepTurnID);
  // The timer must start before the local confirmation, which already completes the set if there
  // is only one player.
  confirmedCommands->StartTimer();
  confirmedCommands->ConfirmCommand(localPlayerIndex, LockStepTurnID, LockStepTurnID);
  simulationContext->networkMessenger->AskPlayersToConfirmCommand(LockStepTurnID, command);
}

void SimulationManager::ProcessCommands() {
  const Commands& commands = pendingCommands->CurrentCommands;
  const uint64_t expected = commands[0]->simulationHashValue;
  for (int i = 1; i < numberOfPlayers; ++i)
    if (const uint64_t hash = commands[i]->simulationHashValue; hash != expected)
      BadState("Simulation Hash Out Of Sync! Player 0: hash=" + std::to_string(expected) + " Player" +
               std::to_string(i) + ": hash=" + std::to_string(hash));
  for (int i = 0; i < numberOfPlayers; ++i) {
    // The starting player moves on by one each time: two players run in the order 0, 1 and then 1,
    // 0. The order affects the state, so it must be the same on all devices.
    const int player = (playerIDToProcessFirst + i) % numberOfPlayers;
    commands[player]->Process(*simulationContext);
    runtimeAverage.Add(commands[player]->RuntimeAverage, player);
    networkAverage.Add(commands[player]->NetworkAverage, player);
  }
  playerIDToProcessFirst = (playerIDToProcessFirst + 1) % numberOfPlayers;
}

// Uses only averages of values carried by processed commands, so devices that began with equal
// parameters arrive at equal lengths. Local measurements must not be used here directly.
void SimulationManager::UpdateGameFrameRate() {
  int frame = std::max(runtimeAverage.GetMax(), 1);
  int turn = std::max(2 * networkAverage.GetMax() + 1, frame);
  const int frames = turn / frame;
  // Makes the turn a whole number of frames. With a frame time of 30 and a latency of 50, turn
  // starts at 101 and frames is 3; the remainder raises frame to 31 and turn becomes 93.
  if (turn % frame != 0) turn = frames * ++frame;
  lengths.LockstepTurnLength = turn;
  lengths.GameFrameTurnLength = frame;
  lengths.GameFramesPerLockstepTurn = frames;
  // A turn longer than a second would give 0 here, and with it a frame rate of 0.
  lengths.LockstepsPerSecond = std::max(1000 / turn, 1);
  lengths.GameFramesPerSecond = frames * lengths.LockstepsPerSecond;
}

// Player indices and turns come from other devices, so they are checked.
void SimulationManager::OtherPlayerSentCommand(const std::shared_ptr<LockstepCommand>& command, int otherPlayerIndex,
                                               int lockStepTurn) {
  if (otherPlayerIndex < 0 || otherPlayerIndex >= numberOfPlayers || !command)
    return BadState("Unexpected command from player: " + std::to_string(otherPlayerIndex));
  pendingCommands->AddCommand(command, otherPlayerIndex, LockStepTurnID, lockStepTurn);
  simulationContext->networkMessenger->NotifyPlayersOfConfirmation(lockStepTurn);
}

void SimulationManager::OtherPlayerConfirmedCommand(int otherPlayerIndex, int lockStepTurn) {
  if (otherPlayerIndex < 0 || otherPlayerIndex >= numberOfPlayers)
    return BadState("Unexpected confirmation from player: " + std::to_string(otherPlayerIndex));
  confirmedCommands->ConfirmCommand(otherPlayerIndex, LockStepTurnID, lockStepTurn);
}

// Does not interrupt the caller: the flag takes effect at the next ProcessElapsedTime. A later
// error replaces the message, but each one is logged.
void SimulationManager::BadState(std::string_view errorMessage) {
  badStateDetected = true;
  badStateMessage = errorMessage;
  simulationContext->log->LogError("Bad State: " + badStateMessage);
}

}  // namespace lockstep
