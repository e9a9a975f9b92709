// The huntress: an archer that regularly dashes through nearby enemies in a series of spins.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

struct HuntressStat : TitanStat {
  using TitanStat::TitanStat;
  // Also has to pass once before the first spin, as Initialize sets the full cooldown. It restarts
  // after the last spin of a series.
  int64_t spinCoolDownDuration = Read("spinCoolDownDuration");
  int maxSpinAttacks = Read("maxSpinAttacks");  // per series
};

class HuntressAttack final : public SpecialAttack {
 public:
  enum class ActiveAttackType { Spin, Ranged };

  void Initialize(Unit& unit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;

  ActiveAttackType activeAttackType = ActiveAttackType::Ranged;

 private:
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackFinished(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;
  int64_t Range(const Unit& unit) const override;
  bool ReachedHit(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedEnd(Unit& unit, int64_t elapsedMilliseconds) override;
  void Spin(Unit& unit);
  void ChooseRandomTargetInSpinRange(Unit& unit);
  void DamageUnitsInLine(Unit& unit, Vector2Fixed from, Vector2Fixed to);
  void StopSpinAttack(Unit& unit);

  const HuntressStat* huntressStat = nullptr;
  // Zero or less means ready. It keeps falling below zero until a series ends.
  int64_t spinCooldownRemaining = 0;
  // Counted down when a spin starts, so it is already 0 during the last spin of a refilled series.
  int spinAttacksRemaining = 0;
  // Derived once in Initialize from the range and duration of the spin.
  int64_t spinAttackMoveSpeed = 0;
  OverlapCircle overlapCircle;
  RectangleSearch rectangleSearch;
};

}  // namespace battle
