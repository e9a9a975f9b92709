// A unit's size, layer and health.
#pragma once

#include "battle/simulation/stats/stat_record.h"

namespace battle {

struct SpatialStat : StatRecord {
  using StatRecord::StatRecord;
  int64_t unitRadius = Read("radius");
  int avoidanceSearchFlags = Layer(Is("isFlying"), Is("isWisp", false));
  // Units without a team are never found by searches.
  int unitObjectFlags =
      avoidanceSearchFlags | (Is("isNotTargetable", false) ? ObjectFlags::None : ObjectFlags::Team(playerIndex));

 private:
  static constexpr int Layer(bool isFlying, bool isWisp) {
    return isWisp ? ObjectFlags::WispPhase : isFlying ? ObjectFlags::InAir : ObjectFlags::OnGround;
  }
};

struct LifeStat : StatRecord {
  LifeStat(const UnitRule& rule, const UnitStats& stats, int milliManaValue)
      : StatRecord(rule, stats), milliManaValue(milliManaValue) {}
  int64_t maxHealth = Read("maxHealth");
  bool isBuilding = Is("isBuilding");
  bool isTitan = Is("isTitan");
  int64_t enterPlayfieldMilliseconds = Read("enterPlayfieldMilliseconds", 0);
  int64_t enterPlayfieldMaxOffset = Read("enterPlayfieldMaxOffset", 0);
  bool noAvoidanceOnSpawn = Is("noAvoidanceOnSpawn", false);
  bool isCastle = Is("isCastle", false);
  bool isTower = Is("isTower", false);
  bool isManaTower = Is("isManaTower", false);
  int milliManaValue;  // the mana value of the unit
};

struct DecayingLifeStat : LifeStat {
  using LifeStat::LifeStat;
  int64_t millihealthRemovedPerSecond = Read("millihealthRemovedPerSecond");
};

// A wall that decays faster the more allies hide behind it.
struct WallDecayLifeStat : DecayingLifeStat {
  using DecayingLifeStat::DecayingLifeStat;
  int64_t friendlyDecayRadius = Read("friendlyDecayRadius");
  int64_t friendlyDecayMultiplier = Read("friendlyDecayMultiplier");  // added per ally, relative to normal decay
};

struct LimitedLifeStat : LifeStat {
  using LifeStat::LifeStat;
  int64_t lifeDuration = Read("lifeDuration");
};

}  // namespace battle
