// Turns a unit at its turn speed, once per frame before it moves.
#pragma once

#include "battle/simulation/names.h"
#include "lockstep/unit/game_unit.h"

namespace battle {

class IUnitFacing {
 public:
  virtual ~IUnitFacing() = default;
  virtual void Initialize(Unit& unit);  // sets the unit's turn speed
  virtual void DoFacing(Unit& unit, int64_t elapsedMilliseconds, GameUnit::SeekBehaviors seekBehavior,
                        Vector2Fixed velocity) = 0;
};

class NoFacing final : public IUnitFacing {
 public:
  void Initialize(Unit& unit) override;
  void DoFacing(Unit&, int64_t, GameUnit::SeekBehaviors, Vector2Fixed) override {}
};

// Faces the direction of movement while walking, and the target while standing.
class SimpleFacing : public IUnitFacing {
 public:
  void DoFacing(Unit& unit, int64_t elapsedMilliseconds, GameUnit::SeekBehaviors seekBehavior,
                Vector2Fixed velocity) override;

 protected:
  virtual bool FacesTargetWhileWalking() const { return false; }
};

class TargetAlwaysFacing final : public SimpleFacing {
 protected:
  bool FacesTargetWhileWalking() const override { return true; }
};

class SeekPointAlwaysFacing final : public IUnitFacing {
 public:
  void DoFacing(Unit& unit, int64_t elapsedMilliseconds, GameUnit::SeekBehaviors seekBehavior,
                Vector2Fixed velocity) override;
};

}  // namespace battle
