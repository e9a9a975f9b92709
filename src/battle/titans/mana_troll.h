// The mana troll: a fighter with two special abilities, a growing storm that leaves patches of mana on the ground, and
// crystallisation, which protects its allies.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

struct ManaTrollStat : TitanStat {
  using TitanStat::TitanStat;
  int64_t stormCooldownDuration = Read("stormCooldownDuration");
  int64_t stormDamageDuration = Read("stormDamageDuration");  // how long it grows
  int64_t stormTotalDuration = Read("stormTotalDuration");
  int64_t stormStartRadius = Read("stormStartRadius");
  int64_t stormRadiusPerTick = Read("stormRadiusPerTick");
  int64_t stormTickDuration = Read("stormTickDuration");
  int64_t manaPatchRadius = Read("manaPatchRadius");
  int64_t manaPatchDuration = Read("manaPatchDuration");
  int64_t manaPatchTickDuration = Read("manaPatchTickDuration");
  int64_t manaPatchSlowDuration = Read("manaPatchSlowDuration");
  int64_t manaPatchMoveSpeedDecrease = Read("manaPatchMoveSpeedDecrease");
  int manaPatchCount = Read("manaPatchCount");
  int64_t crystallizeCooldownDuration = Read("crystallizeCooldownDuration");
  int64_t crystallizeWarmupDuration = Read("crystallizeWarmupDuration");
  int64_t crystallizeAttackDuration = Read("crystallizeAttackDuration");
  int64_t crystallizeEffectDuration = Read("crystallizeEffectDuration");
  int crystallizeMinManaValue = Read("crystallizeMinManaValue");
  int damageTakenMultiplierDecrease = ReadWithin("damageTakenMultiplierDecrease", 0, 1000);
  int damageTakenByBuildingsMultiplierDecrease = ReadWithin("damageTakenByBuildingsMultiplierDecrease", 0, 1000);
  int damageTakenByTitansMultiplierDecrease = ReadWithin("damageTakenByTitansMultiplierDecrease", 0, 1000);
};

class ManaTrollAttack final : public SpecialAttack {
 public:
  enum class ActiveAttackType { Ranged, Storm, Crystallize };  // the values are also the attack indices for the visual

  void Initialize(Unit& unit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;

  ActiveAttackType activeAttackType = ActiveAttackType::Ranged;

 private:
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackFinished(Unit& unit) override;
  bool ReachedHit(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedEnd(Unit& unit, int64_t elapsedMilliseconds) override;
  ActiveAttackType ChooseAttack(Unit& unit);
  bool EnoughAlliesToCrystallize(Unit& unit);
  void DamageUnitsInRadius(Unit& unit, int64_t radius, bool doKnockback, bool hitAir);
  void PlaceManaPatches(Unit& unit);
  void CrystallizeUnitsInRadius(Unit& unit);
  int64_t ReachAround(const Unit& unit) const;

  const ManaTrollStat* manaTrollStat = nullptr;
  bool spawnAttackPending = true;
  int64_t stormCooldownRemaining = 0;
  int64_t currentStormWaveMilliseconds = 0;
  int64_t currentStormRadius = 0;
  int64_t crystallizeCooldownRemaining = 0;
  OverlapCircle overlapCircle;
};

// A patch of mana on the ground that damages and slows the troll's enemies, even after the troll has died.
class ManaPatchFrameHandler final : public ILockstepFrameHandler {
 public:
  ManaPatchFrameHandler(Unit& troll, Vector2Fixed position);
  void FrameBegin() override {}
  void FrameEnd() override;

 private:
  bool Tick();

  Unit& troll;
  const ManaTrollStat& manaTrollStat;
  int64_t durationRemaining;
  int64_t currentTickProgress = 0;
  OverlapCircle circle;
};

}  // namespace battle
