// The sapper: lights its fuse, takes off, flies more or less straight to its target, and explodes there.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

struct SapperStat : TitanStat {
  using TitanStat::TitanStat;
  int64_t flyingDuration = Read("flyingDuration");  // maximum flight time
  // Every flight swerves at first, for this long after the fuse was lit.
  int64_t flyingWildDuration = Read("flyingWildDuration");
  int64_t flyingWallX = Read("flyingWallX");  // distance of the side walls that limit the swerving
  int flyingAvoidancePriority = Read("flyingAvoidancePriority");
  int flyingMoveSpeed = Read("flyingMoveSpeed");
  int flyingHitRadius = Read("flyingHitRadius");
  int flyingMinTurnDuration = Read("flyingMinTurnDuration");
  int flyingMaxTurnDuration = Read("flyingMaxTurnDuration");
  int flyingMinTurnSpeed = Read("flyingMinTurnSpeed");
  int flyingMaxTurnSpeed = Read("flyingMaxTurnSpeed");
  int flyingBaseTurnSpeed = Read("flyingBaseTurnSpeed");  // when turning towards the target
  int chanceToGoWild = Read("chanceToGoWild");            // probability of swerving all the way, in thousandths
};

class SapperAttack final : public SpecialAttack {
 public:
  void Initialize(Unit& unit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;
  void InterruptAttacks(Unit& unit) override;

  bool wildFlight = false;

 private:
  bool MaySearch(const Unit& unit) const override { return !IsHeldNow(unit); }
  void Approach(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedHit(Unit& unit, int64_t elapsedMilliseconds) override;
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;

  void Fly(Unit& unit, int64_t elapsedMilliseconds);
  int64_t TurnWildly(Unit& unit, int64_t elapsedMilliseconds);
  int64_t TurnToTarget(const Unit& unit, int64_t elapsedMilliseconds) const;
  void Steer(Unit& unit, Vector2Fixed direction);
  bool HasArrived(const Unit& unit) const;
  void SetTurnParameters(Unit& unit, bool toggleDirection);

  const SapperStat* sapperStat = nullptr;
  int64_t flightTurnDuration = 0;
  int64_t flightTurnElapsedMilliseconds = 0;
  int flightTurnDirection = 1;
  int flightTurnSpeed = 0;
  SeekPointAlwaysFacing seekPointFacing;
};

}  // namespace battle
