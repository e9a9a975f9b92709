// Keeps all units within the field, at the end of every frame.
#pragma once

#include "battle/simulation/context/game_constants.h"
#include "lockstep/simulation/lockstep_simulation.h"

namespace battle {

class UnitBounds final : public ILockstepFrameHandler {
 public:
  explicit UnitBounds(ILockstepSimulation& lockstepSimulation);
  bool PositionInBounds(Vector2Fixed position) const {
    return position.WithinRangeInclusive(-GameConstants::unitBounds, GameConstants::unitBounds);
  }
  void FrameBegin() override {}
  void FrameEnd() override;

 private:
  ILockstepSimulation& lockstepSimulation;
};

}  // namespace battle
