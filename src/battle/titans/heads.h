// Attacks of a unit with three heads. The unit follows the target of the main head. The two side heads are lost and
// regained depending on its health.
#pragma once

#include <array>

#include "battle/simulation/combat/attacks.h"
#include "battle/titans/special_unit.h"

namespace battle {

class HeadsAttack : public MultipleRangedAttacks {
 public:
  AttackPhase CurrentAttackPhase() const override { return attackerStatuses[0].currentAttackPhase; }
  Unit* CurrentTarget() const override { return attackerStatuses[0].currentAttackTarget; }
  void TargetFound(Unit& unit, int targetIndex, Unit* targetUnit) override;
  void OptionalTargetFound(Unit& unit, int targetIndex, Unit* targetUnit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;
  void OnAttackSuspended(Unit& unit) override;

 protected:
  // StepMain runs one frame of an attack that the main head has started, StepSide one frame of anything a side head
  // does. If they return false, the remaining heads are skipped in this frame.
  virtual bool StepMain(Unit& unit, AttackerStatus& head, int64_t elapsedMilliseconds) = 0;
  virtual bool StepSide(Unit& unit, int index, AttackerStatus& head, int64_t elapsedMilliseconds) = 0;
  virtual void SideLost(Unit& /*unit*/) {}

  void Search(Unit& unit, int index);
  void SearchOptionally(Unit& unit, int index);
  void Start(Unit& unit, int index, int64_t elapsedMilliseconds);

  ConeSearch coneSearch;

 private:
  void UpdateSideHeads(Unit& unit);
  bool Approach(Unit& unit, int64_t elapsedMilliseconds);

  std::array<bool, 2> sideActive{true, true};
  std::array<bool, 3> optionalTargetSearchScheduled{};
};

}  // namespace battle
