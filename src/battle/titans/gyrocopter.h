// The gyrocopter: fires a volley of missiles, each with its own target and launch position.
#pragma once

#include "battle/titans/volley_attack.h"

namespace battle {

struct GyrocopterStat : TitanStat {
  using TitanStat::TitanStat;
  int individualMissileDelay = Read("individualMissileDelay");
};

// The missiles are launched in reverse order.
class GyrocopterAttacks final : public VolleyAttack {
 public:
  void TargetFound(Unit& unit, int targetIndex, Unit* targetUnit) override;

  // Each troop is targeted by at most one missile. In the second pass, several missiles may target the same titan.
  bool VerifyTargetObject(ISpatialObject* spatialObject) const override;
  bool VerifyTargetObjectSecondPass(Unit& unit) const;

 private:
  void Approach(Unit& unit, int64_t elapsedMilliseconds) override;
  void Launch(Unit& unit, int64_t elapsedMilliseconds) override;
  int64_t Duration(const Unit& unit) const override { return unit.numbers.attack.duration; }
};

class GyrocopterFindNearestEnemy final : public IFindTarget {
 public:
  void Initialize(Unit& unit) override;
  Unit* Find(Unit& unit, int targetIndex) override;

 private:
  const GyrocopterAttacks* attacks = nullptr;
};

}  // namespace battle
