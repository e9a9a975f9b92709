// How much damage a unit's hits deal, to which targets, and over which area. Damage is in thousandths of a hit point.
#pragma once

#include "battle/simulation/stats/stat_record.h"

namespace battle {

// Reads a unit's damage values from its rule while the struct is being constructed: each member's
// initializer looks up one key. Derived structs inherit the constructor and add their own keys,
// and base members are read first. AlongLine adds the size of a line to whichever damage struct it
// is given. Code that only needs the basic values can use any of these structs as a DamageStat.
struct DamageStat : StatRecord {
  using StatRecord::StatRecord;
  int64_t damage = Read("damage");
  int64_t damageVsBuilding = Read("damageVsBuilding");
  int64_t damageVsTitan = Read("damageVsTitan");
  int64_t splashRadius = Read("splashRadius");
  int64_t lineLength = 0;  // only for damage along a line
  int64_t lineWidth = 0;
};

// Derives from its parameter, so the same two keys can extend plain, multiple and extra splash
// damage. The base is complete before the constructor body runs, so the assignments replace the
// zeros set in DamageStat.
template <class Damage>
struct AlongLine : Damage {
  AlongLine(const UnitRule& rule, const UnitStats& stats) : Damage(rule, stats) {
    // The base depends on the template parameter, so its members are only found through this->.
    this->lineLength = this->Read("lineLength");
    this->lineWidth = this->Read("lineWidth");
  }
};

struct ArcSplashDamageStat : DamageStat {
  using DamageStat::DamageStat;
  // In thousandths of a degree: 90000 is a right angle.
  int arcSplashMillidegrees = Read("arcSplashMillidegrees");
};

struct LineDamageStat : AlongLine<DamageStat> {
  using AlongLine::AlongLine;
};

// Reads the same keys as LineDamageStat but is a distinct type, so that code can tell the two
// apart by type.
struct SplashLineDamageStat : AlongLine<DamageStat> {
  using AlongLine::AlongLine;
};

// Holds a second set of values beside the inherited one. Neither replaces the other.
struct MultiDamageStat : DamageStat {
  using DamageStat::DamageStat;
  int64_t secondaryDamage = Read("secondaryDamage");
  int64_t secondaryDamageVsBuilding = Read("secondaryDamageVsBuilding");
  int64_t secondaryDamageVsTitan = Read("secondaryDamageVsTitan");
  int64_t secondarySplashRadius = Read("secondarySplashRadius");
};

using LineMultiDamageStat = AlongLine<MultiDamageStat>;

// Adds a third set, which makes twelve keys in all: four from DamageStat, four secondary and four
// extra. The variant along a line reads two more, fourteen in total.
struct ExtraSplashDamageStat : MultiDamageStat {
  using MultiDamageStat::MultiDamageStat;
  int64_t extraSplashDamage = Read("extraSplashDamage");
  int64_t extraSplashDamageVsBuilding = Read("extraSplashDamageVsBuilding");
  int64_t extraSplashDamageVsTitan = Read("extraSplashDamageVsTitan");
  int64_t extraSplashRadius = Read("extraSplashRadius");
};

using LineExtraSplashDamageStat = AlongLine<ExtraSplashDamageStat>;

// Units with this damage frighten others and cannot be frightened themselves.
struct FearDamageStat : DamageStat {
  using DamageStat::DamageStat;
  int64_t fearEffectDuration = Read("fearEffectDuration");
};

// The values of the lasting effect are separate from those of the hit, which are still read by
// DamageStat.
struct CorruptedDamageStat : DamageStat {
  using DamageStat::DamageStat;
  int64_t corruptedEffectDuration = Read("corruptedEffectDuration");
  int64_t corruptedTickDuration = Read("corruptedTickDuration");
  int64_t corruptedDamagePerTick = Read("corruptedDamagePerTick");
  int64_t corruptedDamageRadius = Read("corruptedDamageRadius");
  int64_t corruptedHealingReduced = Read("corruptedHealingReduced");
};

struct DamageAndDecayStat : DamageStat {
  using DamageStat::DamageStat;
  int64_t tickDuration = Read("tickDuration");
  int64_t decayPerTick = Read("decayPerTick");
  // Titans have a decay value of their own; there is none for buildings.
  int64_t decayPerTickTitan = Read("decayPerTickTitan");
  int64_t slowDuration = Read("slowDuration");
  int moveSpeedMultiplierDecrease = Read("moveSpeedMultiplierDecrease");
};

struct HealDamageStat : DamageStat {
  using DamageStat::DamageStat;
  int64_t healDamage = Read("healDamage");
  int64_t healDamageVsBuilding = Read("healDamageVsBuilding");
  int64_t healDamageVsTitan = Read("healDamageVsTitan");
  // Optional, unlike the healing values: a rule without this key gets 0.
  int64_t addArmorPercent = Read("addArmorPercent", 0);
};

struct ScalingDamageStat : DamageStat {
  using DamageStat::DamageStat;
  int64_t maxDamage = Read("maxDamage");
  // Values are matched by key and not by position, so the different order of titan and building
  // here has no effect.
  int64_t maxDamageVsTitan = Read("maxDamageVsTitan");
  int64_t maxDamageVsBuilding = Read("maxDamageVsBuilding");
  int64_t damageMultiplierPerTick = Read("damageMultiplierPerTick");
};

}  // namespace battle
