/*
 * Each frame is a fixed sequence: begin handlers, three simulant passes, end handlers, then the
 * hash, so the hash covers what the end handlers changed. Simulants that join or leave wait in two
 * side lists, which UpdateSimulants applies before and after its passes. Frame handlers and hash
 * contributors are added and removed at once, even in the middle of a loop over them.
 */
#include "lockstep/simulation/lockstep_simulation.h"

#include <algorithm>

#include "lockstep/math/arithmetic.h"

namespace lockstep {
namespace {

// Visits the list by index and reads its size again at each step. Elements added during the loop are visited; after a
// removal, the next element is skipped. Both devices must behave exactly alike, so this must not change.
template <class Participant, class Visit>
void ForEachLive(const std::vector<Participant*>& list, const Visit& visit) {
  for (size_t i = 0; i < list.size(); ++i) visit(list[i]);
}

template <class Participant>
void RemoveFirst(std::vector<Participant*>& list, const Participant* participant) {
  const auto found = std::find(list.begin(), list.end(), participant);
  if (found != list.end()) list.erase(found);
}

}  // namespace

void LockstepSimulation::SimulateOneFrame() {
  ++simulationFrame;
  ForEachLive(lockstepFrameHandlers, [](auto* handler) { handler->FrameBegin(); });
  UpdateSimulants();
  ForEachLive(lockstepFrameHandlers, [](auto* handler) { handler->FrameEnd(); });
  // The hash is not reset between frames, so it builds on the results of earlier frames.
  ForEachLive(hashContributors, [&](auto* contributor) { hash = contributor->ContributeToHash(hash); });
}

void LockstepSimulation::UpdateSimulants() {
  simulants.insert(simulants.end(), simulantsToAdd.begin(), simulantsToAdd.end());
  simulantsToAdd.clear();

  // For example, 50 frames per second give 20 milliseconds, the same for all three passes.
  const int64_t elapsed = Div(1000, framesPerSecond);
  ForEachLive(simulants, [=](auto* simulant) { simulant->SimulationPreUpdate(elapsed); });
  ForEachLive(simulants, [=](auto* simulant) { simulant->SimulationUpdate(elapsed); });
  ForEachLive(simulants, [=](auto* simulant) { simulant->SimulationPostUpdate(elapsed); });

  if (simulantsToRemove.empty()) return;
  // Runs while the leaving simulants are still in the list, so they get this call too, before
  // RemovedFromSimulation.
  ForEachLive(simulants, [&](auto* simulant) { simulant->CleanupReferences(simulantsToRemove); });
  ForEachLive(simulantsToRemove, [&](auto* simulant) {
    RemoveFirst(simulants, simulant);
    simulant->RemovedFromSimulation();
  });
  simulantsToRemove.clear();
}

void LockstepSimulation::RemoveFrameHandler(ILockstepFrameHandler* handler) {
  RemoveFirst(lockstepFrameHandlers, handler);
}

void LockstepSimulation::RemoveHashContributor(IHashContributor* contributor) {
  RemoveFirst(hashContributors, contributor);
}

void LockstepSimulation::Process(const std::function<void(ILockstepSimulant*)>& action) {
  ForEachLive(simulants, action);
}

// A simulant for which this is true can still be updated until the passes end.
bool LockstepSimulation::SimulantPendingRemoval(const ILockstepSimulant* simulant) const {
  return std::find(simulantsToRemove.begin(), simulantsToRemove.end(), simulant) != simulantsToRemove.end();
}

}  // namespace lockstep
