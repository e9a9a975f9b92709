// The hydra: one head spits at its target, one freezes and one burns everything in front of it.
#pragma once

#include <array>

#include "battle/titans/heads.h"

namespace battle {

struct HydraStat : TitanStat {
  using TitanStat::TitanStat;
  int64_t millihealthRegeneratedPerSecond = Read("millihealthRegeneratedPerSecond");
  int freezeConeMinAngle = Read("freezeConeMinAngle");  // all angles are relative to the unit's facing
  int freezeConeMaxAngle = Read("freezeConeMaxAngle");
  int64_t freezeEffectDuration = Read("freezeEffectDuration");
  int64_t freezeDamage = Read("freezeDamage");
  int64_t freezeDamageVsTitans = Read("freezeDamageVsTitans");
  int64_t freezeDamageVsBuildings = Read("freezeDamageVsBuildings");
  int burnConeMinAngle = Read("burnConeMinAngle");
  int burnConeMaxAngle = Read("burnConeMaxAngle");
  int64_t burnEffectDuration = Read("burnEffectDuration");
  int64_t burnTickDuration = Read("burnTickDuration");
  int64_t burnDamagePerTick = Read("burnDamagePerTick");
  int64_t burnDamagePerTickVsTitans = Read("burnDamagePerTickVsTitans");
  int64_t burnDamagePerTickVsBuildings = Read("burnDamagePerTickVsBuildings");
  int64_t burnDamage = Read("burnDamage");  // dealt immediately with each hit
  int64_t burnDamageVsTitans = Read("burnDamageVsTitans");
  int64_t burnDamageVsBuildings = Read("burnDamageVsBuildings");
};

class HydraAttack final : public HeadsAttack {
 private:
  bool StepMain(Unit& unit, AttackerStatus& head, int64_t elapsedMilliseconds) override;
  bool StepSide(Unit& unit, int index, AttackerStatus& head, int64_t elapsedMilliseconds) override;
  static void Rest(AttackerStatus& head, int64_t attackDuration);
};

class HydraDamage final : public IUnitDamage {
 public:
  void Initialize(Unit&) override {}
  void SetDamageEffect(int damageIndex, IDamageEffect* effect) override { damageEffects.at(damageIndex) = effect; }
  void ApplyDamage(int damageIndex, Unit& unit, Unit* toUnit) override;

 private:
  std::array<IDamageEffect*, 3> damageEffects = {};  // one for each head
};

}  // namespace battle
