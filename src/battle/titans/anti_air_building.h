// The anti-air building: fires volleys at flyers, and closes while it is attacked by anything else.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

struct AntiAirBuildingStat : TitanStat {
  using TitanStat::TitanStat;
  int damageTakenMultiplierDecrease = ReadWithin("damageTakenMultiplierDecrease", 0, 1000);  // while closed
  int missileCount = Read("missileCount");
  int64_t defenseCooldownDuration = Read("defenseCooldownDuration");  // time without a hit before it opens again
};

class AntiAirBuildingAttack final : public BaseAttack {
 public:
  // The values are also the visual's animation modes and the indices of the attack stats.
  enum AttackMode { Open, Shut, Reopening };

  void Initialize(Unit& unit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;
  void HandleHealthChange(Unit& unit) override;

  int attackMode = Open;

 private:
  void StartAttackIfTargetsInRange(Unit& unit);
  void ChangeMode(Unit& unit, AttackMode mode);
  void AttackLaunched(Unit& unit) override;
  void LaunchMissiles(Unit& unit);
  void ChangeDamageTaken(Unit& unit);
  void AttackFinished(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;

  FlagCheck isTargetFlying;
  const AntiAirBuildingStat* antiAirBuildingStat = nullptr;
  int64_t defenseCooldownRemaining = 0;
  OverlapCircle overlapCircle;
};

}  // namespace battle
