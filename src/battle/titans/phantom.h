// The phantom: attacks buildings and titans from afar, and everything else at close range.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

class PhantomAttack final : public SpecialAttack {
 public:
  void TargetFound(Unit& unit, int targetIndex, Unit* targetUnit) override;

 private:
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;
  enum AttackIndex { Ranged, Melee };

  int64_t Range(const Unit& unit) const override;
  bool ReachedHit(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedEnd(Unit& unit, int64_t elapsedMilliseconds) override;

  int currentAttackIndex = Ranged;
};

}  // namespace battle
