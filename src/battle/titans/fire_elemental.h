// The fire elemental: throws fireballs that leave lava on the ground, and erupts from time to time. Each eruption makes
// it stronger.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

struct FireElementalStat : TitanStat {
  using TitanStat::TitanStat;
  int64_t lavaSplashLifetime = Read("lavaSplashLifetime");
  int64_t lavaSplashBurnDuration = Read("lavaSplashBurnDuration");
  int64_t lavaSplashBurnTickDuration = Read("lavaSplashBurnTickDuration");
  int64_t lavaSplashRadius = Read("lavaSplashRadius");
  int64_t empowerCooldown = Read("empowerCooldown");
  int maximumEmpowerSteps = Read("maximumEmpowerSteps");
  int64_t empowerMultiplier = Read("empowerMultiplier");
  int64_t eruptAttackDuration = Read("eruptAttackDuration");
  int64_t eruptTimeTillDamage = Read("eruptTimeTillDamage");
};

class FireElementalAttack final : public SpecialAttack {
 public:
  void Initialize(Unit& unit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;

  LongModifier lavaSplashLifetime{0};  // grows with each eruption, like the damage

 private:
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackFinished(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;
  enum AttackIndex { Fireball, Eruption };

  void Approach(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedHit(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedEnd(Unit& unit, int64_t elapsedMilliseconds) override;
  void EmpowerStats(Unit& unit);
  void ChooseRandomTargetInRange(Unit& unit);

  const FireElementalStat* fireElementalStat = nullptr;
  int currentAttackIndex = Fireball;
  int currentEmpowerLevel = 0;
  int64_t empowerCooldownRemaining = 0;
  OverlapCircle overlapCircle;
};

// The fireball itself deals no damage, but leaves lava on the ground.
class FireElementalDamage final : public IUnitDamage {
 public:
  void Initialize(Unit&) override {}
  void SetDamageEffect(int, IDamageEffect*) override {}
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

  const FireElementalAttack* attack = nullptr;
};

// Lava on the ground, which burns all enemies of the elemental that touch it. Its damage is fixed when the fireball
// hits.
class LavaSplashFrameHandler final : public ILockstepFrameHandler {
 public:
  LavaSplashFrameHandler(Unit& elemental, const Unit& target, int64_t lifetime);
  void FrameBegin() override {}
  void FrameEnd() override;

 private:
  void Burn(Unit& enemy);

  Unit& elemental;
  const FireElementalStat& fireElementalStat;
  int64_t lavaSplashDurationRemaining;
  int64_t burnDamagePerSecond, burnDamagePerSecondVsBuilding, burnDamagePerSecondVsTitan;
  OverlapCircle circle;
};

}  // namespace battle
