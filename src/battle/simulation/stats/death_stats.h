// What a unit does when it dies.
#pragma once

#include "battle/simulation/stats/stat_record.h"

namespace battle {

// Reads what happens at a unit's death from its rule, one key per member, during construction.
// DeathStat adds no keys and serves as the common base. Fear and explosion extend it separately,
// and the stone and trigger variants build on the explosion, so they need all of its required keys
// too.
struct DeathStat : StatRecord {
  using StatRecord::StatRecord;
};

struct FearDeathStat : DeathStat {
  using DeathStat::DeathStat;
  int64_t fearEffectDuration = Read("fearEffectDuration");
  int64_t fearEffectRange = Read("fearEffectRange");
  // The key differs from the member's name, and also from the key that ExplosionDeathStat uses for
  // its own canTargetAir.
  bool canTargetAir = Is("fearTargetsAir");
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
  // The only optional key of the explosion; without it the explosion does not count as a spell.
  bool explosionIsSpell = Is("explosionIsSpell", false);
};

struct StoneExplosionDeathStat : ExplosionDeathStat {
  using ExplosionDeathStat::ExplosionDeathStat;
  int64_t stoneEffectDuration = Read("stoneEffectDuration");
};

struct TriggerDeathRadiusStat : ExplosionDeathStat {
  using ExplosionDeathStat::ExplosionDeathStat;
  int64_t triggerTimerDuration = Read("triggerTimerDuration");
  int64_t triggerTickDuration = Read("triggerTickDuration");
  int64_t triggerCountdownMin = Read("triggerCountdownMin");
  int64_t triggerCountdownMax = Read("triggerCountdownMax");
  int64_t triggerRadius = Read("triggerRadius");
  // These two flags are independent of the inherited canTargetAir and canTargetBuildings, so what
  // sets off the trigger can differ from what the explosion hits.
  bool triggeredByFlying = Is("triggeredByFlying");
  bool triggeredByBuildings = Is("triggeredByBuildings");
};

}  // namespace battle
