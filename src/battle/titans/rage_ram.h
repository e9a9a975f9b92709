// The rage ram: winds up, charges, and dies when it hits something.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

class RamAttack final : public SpecialAttack {
 public:
  void Initialize(Unit& unit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;

 private:
  bool MaySearch(const Unit& unit) const override { return !IsHeldNow(unit); }
  void Approach(Unit& unit, int64_t elapsedMilliseconds) override;
  // The distance at which the wind-up starts, not the one at which it hits.
  int64_t Range(const Unit& unit) const override;
  bool ReachedHit(Unit& unit, int64_t elapsedMilliseconds) override;
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackFinished(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;
  // Replaces the base attack's update for as long as the phase is FinishingAttack.
  void Charge(Unit& unit, int64_t elapsedMilliseconds);

  // The unit's movement record, set by Initialize. Range reads it, so it is needed before the
  // first approach.
  const ChargeMovementStat* chargeStat = nullptr;
};

}  // namespace battle
