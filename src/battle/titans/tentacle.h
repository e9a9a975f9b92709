// The tentacle: damages everything around it when it emerges, and then strikes in straight lines, sometimes in a random
// direction.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

struct TentacleStat : TitanStat {
  using TitanStat::TitanStat;
  int chanceForRandDirection = Read("chanceForRandDirection");  // in thousandths
};

class TentacleAttack final : public SpecialAttack {
 public:
  void Initialize(Unit& unit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;

 private:
  bool MaySearch(const Unit& unit) const override { return !IsHeldNow(unit); }
  void Approach(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ChooseRandomTargetInRange(Unit& unit, int64_t radius);
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;
  void DamageUnitsInLine(Unit& unit);
  void DamageUnitsInRadius(Unit& unit, int64_t radius);

  const TentacleStat* tentacleStat = nullptr;
  bool spawnDamagePending = true;
  SeekPointAlwaysFacing seekPointFacing;
  OverlapCircle overlapCircle;
  RectangleSearch rectangleSearch;
};

}  // namespace battle
