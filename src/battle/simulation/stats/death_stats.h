// What a unit does at its end.
#pragma once

#include "battle/simulation/stats/stat_record.h"

namespace battle {

struct DeathStat : StatRecord {
  using StatRecord::StatRecord;
};

struct DeathStatModifier : StatModifier {
  explicit DeathStatModifier(const DeathStat& stat) : stat(stat) {}
  const DeathStat& stat;
};

struct FearDeathStat : DeathStat {
  using DeathStat::DeathStat;
  int64_t fearEffectDuration = Read("fearEffectDuration");
  int64_t fearEffectRange = Read("fearEffectRange");
  bool canTargetAir = Is("fearTargetsAir");
};

struct FearDeathStatModifier : DeathStatModifier {
  explicit FearDeathStatModifier(const FearDeathStat& stat) : DeathStatModifier(stat), stat(stat) {}
  const FearDeathStat& stat;
  LongModifier fearEffectDuration{stat.fearEffectDuration};
  LongModifier fearEffectRange{stat.fearEffectRange};
};

struct ExplosionDeathStat : DeathStat {
  using DeathStat::DeathStat;
  int64_t explosionDamage = Read("explosionDamage");
  int64_t explosionTitanDamage = Read("explosionTitanDamage");
  int64_t explosionDamageVsBuilding = Read("explosionDamageVsBuilding");
  int64_t explosionRadius = Read("explosionRadius");
  int knockbackSpeed = Read("knockbackSpeed");
  int knockbackDuration = Read("knockbackDuration");
  bool canTargetAir = Is("effectTargetsAir");
  bool canTargetBuildings = Is("effectTargetsBuildings");
  bool canTargetTitans = Is("effectTargetsTitans");
  bool explosionIsSpell = Is("explosionIsSpell", false);
};

struct ExplosionDeathStatModifier : DeathStatModifier {
  explicit ExplosionDeathStatModifier(const ExplosionDeathStat& stat) : DeathStatModifier(stat), stat(stat) {}
  const ExplosionDeathStat& stat;
  LongModifier explosionDamage{stat.explosionDamage};
  LongModifier explosionTitanDamage{stat.explosionTitanDamage};
  LongModifier explosionDamageVsBuilding{stat.explosionDamageVsBuilding};
  LongModifier explosionRadius{stat.explosionRadius};
};

struct StoneExplosionDeathStat : ExplosionDeathStat {
  using ExplosionDeathStat::ExplosionDeathStat;
  int64_t stoneEffectDuration = Read("stoneEffectDuration");
};

struct StoneExplosionDeathStatModifier : ExplosionDeathStatModifier {
  explicit StoneExplosionDeathStatModifier(const StoneExplosionDeathStat& stat)
      : ExplosionDeathStatModifier(stat), stat(stat) {}
  const StoneExplosionDeathStat& stat;
  LongModifier stoneEffectDuration{stat.stoneEffectDuration};
};

struct TriggerDeathRadiusStat : ExplosionDeathStat {
  using ExplosionDeathStat::ExplosionDeathStat;
  int64_t triggerTimerDuration = Read("triggerTimerDuration");
  int64_t triggerTickDuration = Read("triggerTickDuration");
  int64_t triggerCountdownMin = Read("triggerCountdownMin");
  int64_t triggerCountdownMax = Read("triggerCountdownMax");
  int64_t triggerRadius = Read("triggerRadius");
  bool triggeredByFlying = Is("triggeredByFlying");
  bool triggeredByBuildings = Is("triggeredByBuildings");
};

struct TriggerDeathRadiusStatModifier : ExplosionDeathStatModifier {
  explicit TriggerDeathRadiusStatModifier(const TriggerDeathRadiusStat& stat)
      : ExplosionDeathStatModifier(stat), stat(stat) {}
  const TriggerDeathRadiusStat& stat;
  LongModifier triggerTimerDuration{stat.triggerTimerDuration};
  LongModifier triggerTickDuration{stat.triggerTickDuration};
  LongModifier triggerCountdownMin{stat.triggerCountdownMin};
  LongModifier triggerCountdownMax{stat.triggerCountdownMax};
  LongModifier triggerRadius{stat.triggerRadius};
};

}  // namespace battle
