// Several attacks of one unit that start and end together. The first one leads: its target is the unit's.
#pragma once

#include "battle/simulation/combat/attacks.h"
#include "battle/titans/special_unit.h"

namespace battle {

class VolleyAttack : public MultipleRangedAttacks {
 public:
  Unit* CurrentTarget() const override { return attackerStatuses[0].currentAttackTarget; }
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;

 protected:
  virtual void Approach(Unit& unit, int64_t elapsedMilliseconds) = 0;
  virtual void Launch(Unit& unit, int64_t elapsedMilliseconds) = 0;
  virtual int64_t Duration(const Unit& unit) const = 0;  // from the start

  // New targets for all attacks. The searches are answered in order, so a later one can exclude what an earlier one
  // found.
  void Restart(Unit& unit);
  static void Start(AttackerStatus& status, int64_t elapsedMilliseconds);
};

}  // namespace battle
