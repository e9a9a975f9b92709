// Several attacks of one unit that start and end together. The target of the first one is also the target of the unit.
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
  virtual int64_t Duration(const Unit& unit) const = 0;  // since the start of the attack

  // Searches for new targets for all attacks. The searches are answered in order, so each one can exclude the targets
  // already found.
  void Restart(Unit& unit);
  static void Start(AttackerStatus& status, int64_t elapsedMilliseconds);
};

}  // namespace battle
