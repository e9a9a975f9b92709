// The wind elemental: fires projectiles at its target, and turns into a whirlwind when enough enemies surround it.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

// The whirlwind's limits and timings, each read under a key equal to its field name when the stats
// are built. The attack duration and the knock-in windup both count from the start of the attack,
// while the damage windup is added after the pull.
struct WindElementalStat : TitanStat {
  using TitanStat::TitanStat;
  int whirlwindUnitCountRequired = Read("whirlwindUnitCountRequired");
  int64_t whirlwindTriggerRadius = Read("whirlwindTriggerRadius");
  int64_t whirlwindAttackDuration = Read("whirlwindAttackDuration");
  int64_t whirlwindKnockinWindupDuration = Read("whirlwindKnockinWindupDuration");
  int64_t whirlwindKnockinRadius = Read("whirlwindKnockinRadius");
  int64_t whirlwindDamageRadius = Read("whirlwindDamageRadius");
  int64_t whirlwindDamageWindupDuration = Read("whirlwindDamageWindupDuration");  // since the end of the pull
};

class WindElementalAttack final : public SpecialAttack {
 public:
  void Initialize(Unit& unit) override;

 private:
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackFinished(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;
  // The values are also passed on as visual indices, so their order matters. WhirlwindAfterPull is
  // the second half of the same whirlwind, not a separate attack.
  enum AttackIndex { Projectile, Whirlwind, WhirlwindAfterPull };

  void Approach(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedHit(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedEnd(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ShouldWhirlwindTrigger(Unit& unit);
  void ApplyWhirlwindKnockin(Unit& unit);

  // Set by Initialize, which must run before any other method here, as they use it without a
  // check.
  const WindElementalStat* windElementalStat = nullptr;
  int currentAttackIndex = Projectile;
  OverlapCircle overlapCircle;
};

}  // namespace battle
