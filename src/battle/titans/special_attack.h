// The base of most special attacks: the five phases of an attack on one target, with the choices left to each unit.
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

  // Asked each frame of an attack, whose time has been counted already. The phase follows the hooks of the base, and so
  // wins over an interruption that they bring about.
  virtual bool ReachedHit(Unit& unit, int64_t elapsedMilliseconds);
  virtual bool ReachedEnd(Unit& unit, int64_t elapsedMilliseconds);
  virtual void EndAttack(Unit& unit);
};

}  // namespace battle
