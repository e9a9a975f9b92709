// How large a unit is, where it stands, and what it can take.
#pragma once

#include "battle/simulation/stats/stat_record.h"

namespace battle {

struct SpatialStat : StatRecord {
  using StatRecord::StatRecord;
  int64_t unitRadius = Read("radius");
  int avoidanceSearchFlags = Layer(Is("isFlying"), Is("isWisp", false));
  // A unit without a team cannot be searched for.
  int unitObjectFlags =
      avoidanceSearchFlags | (Is("isNotTargetable", false) ? ObjectFlags::None : ObjectFlags::Team(playerIndex));

 private:
  static constexpr int Layer(bool isFlying, bool isWisp) {
    return isWisp ? ObjectFlags::WispPhase : isFlying ? ObjectFlags::InAir : ObjectFlags::OnGround;
  }
};

struct SpatialStatModifier : StatModifier {
  explicit SpatialStatModifier(const SpatialStat& stat) : stat(stat) {}
  const SpatialStat& stat;
  LongModifier unitRadius{stat.unitRadius};
  ObjectFlagModifier unitObjectFlags{stat.unitObjectFlags};
  ObjectFlagModifier avoidanceSearchFlags{stat.avoidanceSearchFlags};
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
  int milliManaValue;  // what the unit is worth
};

struct LifeStatModifier : StatModifier {
  explicit LifeStatModifier(const LifeStat& stat) : stat(stat) {}
  const LifeStat& stat;
  LongModifier maxHealth{stat.maxHealth};
  BoolModifier isBuilding{stat.isBuilding};
  BoolModifier isTitan{stat.isTitan};
  StackableBoolModifier isSpellImmune{false};
};

struct DecayingLifeStat : LifeStat {
  using LifeStat::LifeStat;
  int64_t millihealthRemovedPerSecond = Read("millihealthRemovedPerSecond");
};

struct DecayingLifeStatModifier : LifeStatModifier {
  explicit DecayingLifeStatModifier(const DecayingLifeStat& stat) : LifeStatModifier(stat), stat(stat) {}
  const DecayingLifeStat& stat;
  LongModifier millihealthRemovedPerSecond{stat.millihealthRemovedPerSecond};
};

}  // namespace battle
