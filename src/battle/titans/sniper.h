// The sniper: chooses a target before each shot, and returns to a fixed place while there is none.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

// The places are as player 1 sees them.
struct SniperStat : TitanStat {
  using TitanStat::TitanStat;
  int64_t frontRetreatPointX = Read("frontRetreatPointX");  // while his own fore tower stands
  int64_t frontRetreatPointY = Read("frontRetreatPointY");
  int64_t rearRetreatPointX = Read("rearRetreatPointX");
  int64_t rearRetreatPointY = Read("rearRetreatPointY");
  int64_t retreatStopDistance = Read("retreatStopDistance");
};

class SniperAttack final : public SpecialAttack {
 public:
  void Initialize(Unit& unit) override;
  void TargetFound(Unit& unit, int targetIndex, Unit* targetUnit) override;
  void OptionalTargetFound(Unit& unit, int targetIndex, Unit* targetUnit) override;

 private:
  void Approach(Unit& unit, int64_t elapsedMilliseconds) override;
  void EndAttack(Unit& unit) override;
  void AttackStarted(Unit& unit) override { ShowAttackStarted(unit, 0, currentTarget); }
  void AttackLaunched(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override { ShowAttackInterrupted(unit, 0); }
  bool IsAtRetreat(const Unit& unit) const;

  Vector2Fixed frontRetreatPosition, rearRetreatPosition, currentRetreatPosition;
  const Unit* frontTowerUnit = nullptr;
  int64_t retreatStopDistance = 0;  // squared
};

}  // namespace battle
