// Forwards everything to another frame loop: a base class for observing the frames of a battle.
#pragma once

#include "lockstep/simulation/lockstep_simulation.h"

namespace lockstep {

// Holds no battle state of its own, so a subclass overrides just the methods it wants to observe
// and calls the base version to keep the battle running. Calls that the wrapped loop makes on
// itself, or that others make on it directly, do not pass through here.
class WrappedSimulation : public ILockstepSimulation {
 public:
  explicit WrappedSimulation(ILockstepSimulation& wrapped) : wrapped(wrapped) {}

  // One call runs one whole frame, so an override can compare the state before and after it, such
  // as the frame number or the hash.
  void SimulateOneFrame() override { wrapped.SimulateOneFrame(); }

  int SimulationFramesPerSecond() const override { return wrapped.SimulationFramesPerSecond(); }
  void SetSimulationFramesPerSecond(int value) override { wrapped.SetSimulationFramesPerSecond(value); }
  int NumberOfPlayers() const override { return wrapped.NumberOfPlayers(); }
  void SetNumberOfPlayers(int value) override { wrapped.SetNumberOfPlayers(value); }
  int LockStepTurnID() const override { return wrapped.LockStepTurnID(); }
  void SetLockStepTurnID(int value) override { wrapped.SetLockStepTurnID(value); }
  int64_t SimulationFrame() const override { return wrapped.SimulationFrame(); }
  // Participants are registered with the wrapped loop in the order of the calls, so the wrapper
  // does not change the order on which the hash depends.
  void AddSimulant(ILockstepSimulant* simulant) override { wrapped.AddSimulant(simulant); }
  void RemoveSimulant(ILockstepSimulant* simulant) override { wrapped.RemoveSimulant(simulant); }
  void AddFrameHandler(ILockstepFrameHandler* handler) override { wrapped.AddFrameHandler(handler); }
  void RemoveFrameHandler(ILockstepFrameHandler* handler) override { wrapped.RemoveFrameHandler(handler); }
  void Process(const std::function<void(ILockstepSimulant*)>& action) override { wrapped.Process(action); }
  uint64_t frameHashValue() const override { return wrapped.frameHashValue(); }
  void ApplyHashContribution(IHashContributor* contributor) override { wrapped.ApplyHashContribution(contributor); }
  void AddHashContributor(IHashContributor* contributor) override { wrapped.AddHashContributor(contributor); }
  void RemoveHashContributor(IHashContributor* contributor) override { wrapped.RemoveHashContributor(contributor); }
  bool SimulantPendingRemoval(const ILockstepSimulant* s) const override { return wrapped.SimulantPendingRemoval(s); }

 private:
  // Not owned; it must outlive this object.
  ILockstepSimulation& wrapped;
};

}  // namespace lockstep
