// The sniper: chooses a new target before each shot, and returns to a fixed position while there is none.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

// The positions are as seen by player 1.
struct SniperStat : TitanStat {
  using TitanStat::TitanStat;
  int64_t frontRetreatPointX = Read("frontRetreatPointX");  // used while its own front tower stands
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
