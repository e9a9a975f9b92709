// The martyr: rises now and then to heal those on her side, and then to hurt the others, before she fights on.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

struct MartyrStat : TitanStat {
  using TitanStat::TitanStat;
  int64_t healCooldownDuration = Read("healCooldownDuration");
  int64_t healTotalDuration = Read("healTotalDuration");  // until she lands
  int64_t healRadius = Read("healRadius");
  int64_t healMultiplier = Read("healMultiplier");  // of the most health a unit can have, in thousandths
  int64_t maxMillihealthHealed = Read("maxMillihealthHealed");
  int64_t healWindupDuration = Read("healWindupDuration");
  int64_t healDamageWindupDuration = Read("healDamageWindupDuration");  // from the heal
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
  enum AttackIndex { StrikeTroop, StrikeGreat, Heal, Pulse };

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
