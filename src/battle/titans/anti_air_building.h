// The anti-air building: fires volleys at flyers, and closes while something else attacks it.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

struct AntiAirBuildingStat : TitanStat {
  using TitanStat::TitanStat;
  int damageTakenMultiplierDecrease = ReadWithin("damageTakenMultiplierDecrease", 0, 1000);  // while shut
  int missileCount = Read("missileCount");
  int64_t defenseCooldownDuration = Read("defenseCooldownDuration");  // without a hit, before it opens again
};

class AntiAirBuildingAttack final : public BaseAttack {
 public:
  enum AttackMode { Open, Shut, Reopening };  // each number is its notice and its place in the attack stats

  void Initialize(Unit& unit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;
  void HandleHealthChange(Unit& unit) override;

  int attackMode = Open;

 private:
  void StartAttackIfTargetsInRange(Unit& unit);
  void ChangeMode(Unit& unit, AttackMode mode);
  void AttackLaunched(Unit& unit) override;
  void LaunchMissiles(Unit& unit);
  void AttackFinished(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;

  FlagCheck isTargetFlying;
  const AntiAirBuildingStat* antiAirBuildingStat = nullptr;
  int64_t defenseCooldownRemaining = 0;
  OverlapCircle overlapCircle;
};

}  // namespace battle
