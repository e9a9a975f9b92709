// The titan killer: throws its heavy weapon at titans, and fights with a light one until the heavy one has regenerated.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

struct TitanKillerStat : TitanStat {
  using TitanStat::TitanStat;
  int64_t weaponCooldownDuration = Read("weaponCooldownDuration");
  int64_t weaponAppearDuration = Read("weaponAppearDuration");
  int64_t weaponRegenDuration = Read("weaponRegenDuration");
};

class TitanKillerAttack final : public SpecialAttack {
 public:
  // The values are also the attack indices for the visual.
  enum class ActiveAttackType { Melee_Light, Melee_Heavy, Ranged, RegenWeapon };

  void Initialize(Unit& unit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;

  ActiveAttackType activeAttackType = ActiveAttackType::Melee_Light;
  bool hasRangedWeapon = true;

 private:
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackFinished(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;
  void Approach(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedHit(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedEnd(Unit& unit, int64_t elapsedMilliseconds) override;
  bool SearchForTitan(Unit& unit);

  const TitanKillerStat* titanKillerStat = nullptr;
  int64_t weaponCooldownTime = 0;  // since the last throw
  OverlapCircle overlapCircle;
};

}  // namespace battle
