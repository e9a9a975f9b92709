// The gorgon: a melee fighter that starts with a petrifying gaze whenever it is available.
#pragma once

#include "battle/titans/special_attack.h"

namespace battle {

struct GorgonStat : TitanStat {
  using TitanStat::TitanStat;
  int64_t stoneEffectDuration = Read("stoneEffectDuration");
  int64_t stoneCooldownDuration = Read("stoneCooldownDuration");  // between two hits of the gaze
  int64_t stoneRange = Read("stoneRange");
  int stoneConeMinAngle = Read("stoneConeMinAngle");  // relative to the unit's facing
  int stoneConeMaxAngle = Read("stoneConeMaxAngle");
  int64_t explosionDamage = Read("explosionDamage");  // damage dealt by the gaze
  int64_t explosionTitanDamage = Read("explosionTitanDamage");
  int64_t explosionDamageVsBuilding = Read("explosionDamageVsBuilding");
  bool canTargetAir = Is("effectTargetsAir");
  bool canTargetBuildings = Is("effectTargetsBuildings");
  bool canTargetTitans = Is("effectTargetsTitans");
};

class GorgonAttack final : public BaseAttack {
 public:
  enum class ActiveAttackType { Melee, Petrify };

  void Initialize(Unit& unit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;

  // Stays at Petrify after an interruption, so that the gaze is used next.
  ActiveAttackType activeAttackType = ActiveAttackType::Melee;

 private:
  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;
  bool TargetIsValidForStoneEffect(const Unit& target) const;
  void PetrifyUnitsInCone(Unit& unit);

  const GorgonStat* gorgonStat = nullptr;
  int64_t stoneCooldownRemaining = 0;
  FlagCheck isStoneTarget;
  ConeSearch coneSearch;
};

}  // namespace battle
