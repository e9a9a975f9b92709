// The martyr: regularly rises to heal all nearby allies and then damage nearby enemies, before it continues to fight.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

struct MartyrStat : TitanStat {
  using TitanStat::TitanStat;
  int64_t healCooldownDuration = Read("healCooldownDuration");
  int64_t healTotalDuration = Read("healTotalDuration");  // until it lands
  int64_t healRadius = Read("healRadius");
  int64_t healMultiplier = Read("healMultiplier");  // of the unit's maximum health, in thousandths
  int64_t maxMillihealthHealed = Read("maxMillihealthHealed");
  int64_t healWindupDuration = Read("healWindupDuration");
  int64_t healDamageWindupDuration = Read("healDamageWindupDuration");  // since the heal
};

class MartyrAttack final : public SpecialAttack {
 public:
  void Initialize(Unit& unit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;
  void InterruptAttacks(Unit& unit) override;

 private:
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackFinished(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;
  enum AttackIndex { StrikeTroop, StrikeBuildingOrTitan, Heal, Pulse };

  void Approach(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedHit(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedEnd(Unit& unit, int64_t elapsedMilliseconds) override;
  void HealUnitsInRadius(Unit& unit);
  void Land(Unit& unit);

  const MartyrStat* martyrStat = nullptr;
  int currentAttackIndex = StrikeTroop;
  int64_t healCooldownRemaining = 0;
  OverlapCircle overlapCircle;
};

}  // namespace battle
