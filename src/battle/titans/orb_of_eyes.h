// The orb of eyes: three beams that deal damage for as long as they hold their targets. Losing an eye knocks it back.
#pragma once

#include "battle/titans/heads.h"

namespace battle {

struct OrbOfEyesStat : TitanStat {
  using TitanStat::TitanStat;
  int64_t attackBreakRange = Read("attackBreakRange");
  int rightEyeConeMinAngle = Read("rightEyeConeMinAngle");  // all angles are relative to the unit's facing
  int rightEyeConeMaxAngle = Read("rightEyeConeMaxAngle");
  int leftEyeConeMinAngle = Read("leftEyeConeMinAngle");
  int leftEyeConeMaxAngle = Read("leftEyeConeMaxAngle");
  int eyePopDuration = Read("eyePopDuration");
  int eyePopKnockbackVelocity = Read("eyePopKnockbackVelocity");
};

class OrbOfEyesAttack final : public HeadsAttack {
  bool StepMain(Unit& unit, AttackerStatus& beam, int64_t elapsedMilliseconds) override;
  bool StepSide(Unit& unit, int index, AttackerStatus& beam, int64_t elapsedMilliseconds) override;
  void SideLost(Unit& unit) override;
  void LandFirstHit(Unit& unit, int index, int64_t elapsedMilliseconds);
  void KeepHitting(Unit& unit, int index, int64_t elapsedMilliseconds);
  void ResetTimes(int index);
  void Hit(Unit& unit, int index);

  int64_t currentTickElapsedMilliseconds[3] = {};  // since the last hit of each beam
};

class OrbOfEyesFindNearestEnemy final : public IFindTarget {
 public:
  void Initialize(Unit& unit) override;
  Unit* Find(Unit& unit, int targetIndex) override;

 private:
  const ITargetVerification* verification = nullptr;
  ConeSearch coneSearch;
};

}  // namespace battle
