// The base class of most special attacks: the five phases of an attack on one target, with steps that each unit can
// override.
#pragma once

#include "battle/simulation/combat/unit_attack.h"
#include "battle/titans/special_unit.h"

namespace battle {

class SpecialAttack : public BaseAttack {
 public:
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;

 protected:
  virtual bool MaySearch(const Unit& unit) const { return !IsHeld(unit); }
  virtual void Approach(Unit& unit, int64_t elapsedMilliseconds);
  virtual int64_t Range(const Unit& unit) const { return unit.numbers.attack.range; }

  // Called in each frame of an attack, after its time has been updated. The phase changes only after the hooks of the
  // base class have run, so it also overrides any interruption that they cause.
  virtual bool ReachedHit(Unit& unit, int64_t elapsedMilliseconds);
  virtual bool ReachedEnd(Unit& unit, int64_t elapsedMilliseconds);
  virtual void EndAttack(Unit& unit);
};

}  // namespace battle
