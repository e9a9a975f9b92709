// A spell at work. It joins the battle when it is cast, starts in its first frame, and takes itself out again.
#pragma once

#include "battle/simulation/cards/card_stat.h"
#include "battle/simulation/names.h"
#include "lockstep/math/vectors.h"
#include "lockstep/simulation/lockstep_simulation.h"

namespace battle {

class Spell : public ILockstepSimulant {
 public:
  GameSimulationContext* context = nullptr;
  int ownerIndex = 0;
  const CardStat* cardStats = nullptr;    // shared by all casts of the card by this player
  int64_t accumulatedMilliseconds = 0;    // since the first frame
  Vector2Fixed position;                  // where it was cast
  ISpellVisualizer* visualization = nullptr;

  virtual void Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed position,
                          const CardStat& cardStats);
  void DestroyCard();  // out of the battle, at the end of these or the next passes

  void SimulationPreUpdate(int64_t elapsedMilliseconds) override;
  void SimulationUpdate(int64_t /*elapsedMilliseconds*/) override {}
  void SimulationPostUpdate(int64_t elapsedMilliseconds) override { accumulatedMilliseconds += elapsedMilliseconds; }
  void CleanupReferences(const std::vector<ILockstepSimulant*>&) override {}
  void RemovedFromSimulation() override { visualization = nullptr; }

 protected:
  virtual void CardStart() {}  // in the first frame, before the first update
};

}  // namespace battle
