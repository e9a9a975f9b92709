// The mortar: sets up to fire from a distance, packs up to move on, and retreats from enemies that come close.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

struct MortarStat : TitanStat {
  using TitanStat::TitanStat;
  int64_t retreatTickDuration = Read("retreatTickDuration");
  int64_t retreatStartRadius = Read("retreatStartRadius");
  int64_t retreatStopRadius = Read("retreatStopRadius");
  int64_t retreatMaxY = Read("retreatMaxY");  // it does not retreat beyond this line
  int64_t takedownBufferDuration = Read("takedownBufferDuration");
  int64_t setupBufferDuration = Read("setupBufferDuration");
  int64_t attackRangeWhileSetup = Read("attackRangeWhileSetup");
  int attackSpeedOffset = Read("attackSpeedOffset");  // upper limit of a random speed increase for each mortar
};

class MortarAttack final : public SpecialAttack {
 public:
  enum class ActiveAttackType {
    Attack,
    Setup,
    Takedown
  };  // the values are also the attack indices for the visual and the indices of the attack stats

  void Initialize(Unit& unit) override;
  void TargetFound(Unit& unit, int targetIndex, Unit* targetUnit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;

  ActiveAttackType activeAttackType = ActiveAttackType::Attack;
  bool isSetUp = false;

 private:
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackFinished(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;
  bool MaySearch(const Unit& unit) const override { return !IsHeldNow(unit); }
  void Approach(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedHit(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedEnd(Unit& unit, int64_t elapsedMilliseconds) override;
  void UpdateRetreat(Unit& unit, int64_t elapsedMilliseconds);
  void OffsetAttackSpeed(Unit& unit);

  const MortarStat* mortarStat = nullptr;
  bool enemiesInRetreatRadius = false;
  bool attackSpeedSet = false;
  int64_t retreatTickMilliseconds = 0;
  int64_t setupBufferRemaining = 0;
  int64_t takedownBufferRemaining = 0;
  OverlapCircle overlapCircle;
};

}  // namespace battle
