// The frame loop of a battle. It advances all participants one fixed frame at a time and folds their state into a
// running hash, which the devices compare. The hash depends on the order of registration.
//
// The loop does not own its participants: whatever registers an object must keep it alive until the battle ends.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "lockstep/math/incremental_hash.h"

namespace lockstep {

class GameUnit;

// Updated in three passes per frame: all simulants finish one pass before the next begins.
class ILockstepSimulant {
 public:
  explicit ILockstepSimulant(GameUnit* unit = nullptr) : unit(unit) {}
  virtual ~ILockstepSimulant() = default;
  virtual void SimulationPreUpdate(int64_t elapsedMilliseconds) = 0;
  virtual void SimulationUpdate(int64_t elapsedMilliseconds) = 0;
  virtual void SimulationPostUpdate(int64_t elapsedMilliseconds) = 0;
  virtual void CleanupReferences(const std::vector<ILockstepSimulant*>& others) = 0;  // `others` are about to leave
  virtual void RemovedFromSimulation() = 0;
  GameUnit* AsGameUnit() const { return unit; }  // null if this is not a unit

 private:
  GameUnit* unit;
};

// Called before and after the three passes. If a handler removes itself during a call, the next handler is skipped
// once.
class ILockstepFrameHandler {
 public:
  virtual ~ILockstepFrameHandler() = default;
  virtual void FrameBegin() = 0;
  virtual void FrameEnd() = 0;
};

class IHashContributor {
 public:
  virtual ~IHashContributor() = default;
  virtual uint64_t ContributeToHash(uint64_t hashValue) = 0;  // must fold its fields in a fixed order
};

class ILockstepSimulation {
 public:
  virtual ~ILockstepSimulation() = default;

  virtual int SimulationFramesPerSecond() const = 0;
  virtual void SetSimulationFramesPerSecond(int value) = 0;
  virtual int NumberOfPlayers() const = 0;
  virtual void SetNumberOfPlayers(int value) = 0;
  virtual int LockStepTurnID() const = 0;
  virtual void SetLockStepTurnID(int value) = 0;
  virtual int64_t SimulationFrame() const = 0;  // frames run so far

  virtual void SimulateOneFrame() = 0;

  // A simulant joins before the next pre-update pass. It leaves at the end of the current frame's passes, or of the
  // next frame's.
  virtual void AddSimulant(ILockstepSimulant* simulant) = 0;
  virtual void RemoveSimulant(ILockstepSimulant* simulant) = 0;
  virtual void AddFrameHandler(ILockstepFrameHandler* handler) = 0;
  virtual void RemoveFrameHandler(ILockstepFrameHandler* handler) = 0;
  virtual void Process(const std::function<void(ILockstepSimulant*)>& action) = 0;  // all active simulants, in order

  virtual uint64_t frameHashValue() const = 0;
  virtual void ApplyHashContribution(IHashContributor* contributor) = 0;  // adds to the hash once, immediately
  virtual void AddHashContributor(IHashContributor* contributor) = 0;
  virtual void RemoveHashContributor(IHashContributor* contributor) = 0;
  virtual bool SimulantPendingRemoval(const ILockstepSimulant* simulant) const = 0;
};

class LockstepSimulation final : public ILockstepSimulation {
 public:
  static constexpr int FirstLockStepTurnID = 0;  // the turn before the first real one

  int SimulationFramesPerSecond() const override { return framesPerSecond; }
  void SetSimulationFramesPerSecond(int value) override { framesPerSecond = value; }
  int NumberOfPlayers() const override { return players; }
  void SetNumberOfPlayers(int value) override { players = value; }
  int LockStepTurnID() const override { return turn; }
  void SetLockStepTurnID(int value) override { turn = value; }
  int64_t SimulationFrame() const override { return simulationFrame; }

  void SimulateOneFrame() override;

  void AddSimulant(ILockstepSimulant* simulant) override { simulantsToAdd.push_back(simulant); }
  void RemoveSimulant(ILockstepSimulant* simulant) override { simulantsToRemove.push_back(simulant); }
  void AddFrameHandler(ILockstepFrameHandler* handler) override { lockstepFrameHandlers.push_back(handler); }
  void RemoveFrameHandler(ILockstepFrameHandler* handler) override;
  void Process(const std::function<void(ILockstepSimulant*)>& action) override;

  uint64_t frameHashValue() const override { return hash; }
  void ApplyHashContribution(IHashContributor* contributor) override { hash = contributor->ContributeToHash(hash); }
  void AddHashContributor(IHashContributor* contributor) override { hashContributors.push_back(contributor); }
  void RemoveHashContributor(IHashContributor* contributor) override;
  bool SimulantPendingRemoval(const ILockstepSimulant* simulant) const override;

 private:
  void UpdateSimulants();

  int framesPerSecond = 0, players = 0, turn = FirstLockStepTurnID;
  int64_t simulationFrame = 0;
  uint64_t hash = FNVIncrementalHash::OffsetBasis;
  std::vector<IHashContributor*> hashContributors;
  std::vector<ILockstepSimulant*> simulants, simulantsToRemove, simulantsToAdd;
  std::vector<ILockstepFrameHandler*> lockstepFrameHandlers;
};

}  // namespace lockstep
