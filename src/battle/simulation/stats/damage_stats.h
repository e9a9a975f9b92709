// How much a unit's hits take, from whom, and over how wide a place. Damage is in thousandths of a hit point.
#pragma once

#include "battle/simulation/stats/stat_record.h"

namespace battle {

struct DamageStat : StatRecord {
  using StatRecord::StatRecord;
  DamageStat(int64_t damage, int64_t damageVsBuilding, int64_t damageVsTitan, int64_t splashRadius)
      : damage(damage), damageVsBuilding(damageVsBuilding), damageVsTitan(damageVsTitan), splashRadius(splashRadius) {}
  int64_t damage = Read("damage");
  int64_t damageVsBuilding = Read("damageVsBuilding");
  int64_t damageVsTitan = Read("damageVsTitan");
  int64_t splashRadius = Read("splashRadius");
};

struct DamageStatModifier : StatModifier {
  explicit DamageStatModifier(const DamageStat& stat) : stat(stat) {}
  const DamageStat& stat;
  LongModifier damage{stat.damage};
  LongModifier damageVsBuilding{stat.damageVsBuilding};
  LongModifier damageVsTitan{stat.damageVsTitan};
  LongModifier splashRadius{stat.splashRadius};
};

struct ArcSplashDamageStat : DamageStat {
  using DamageStat::DamageStat;
  int arcSplashMillidegrees = Read("arcSplashMillidegrees");
};

struct ArcSplashDamageStatModifier : DamageStatModifier {
  explicit ArcSplashDamageStatModifier(const ArcSplashDamageStat& stat) : DamageStatModifier(stat), stat(stat) {}
  const ArcSplashDamageStat& stat;
  IntModifier arcSplashMillidegrees{stat.arcSplashMillidegrees};
};

struct LineDamageStat : DamageStat {
  using DamageStat::DamageStat;
  int64_t lineLength = Read("lineLength");
  int64_t lineWidth = Read("lineWidth");
};

struct LineDamageStatModifier : DamageStatModifier {
  explicit LineDamageStatModifier(const LineDamageStat& stat) : DamageStatModifier(stat), stat(stat) {}
  const LineDamageStat& stat;
  LongModifier lineLength{stat.lineLength};
  LongModifier lineWidth{stat.lineWidth};
};

struct SplashLineDamageStat : DamageStat {
  using DamageStat::DamageStat;
  int64_t lineLength = Read("lineLength");
  int64_t lineWidth = Read("lineWidth");
};

struct SplashLineDamageStatModifier : DamageStatModifier {
  explicit SplashLineDamageStatModifier(const SplashLineDamageStat& stat) : DamageStatModifier(stat), stat(stat) {}
  const SplashLineDamageStat& stat;
  LongModifier lineLength{stat.lineLength};
  LongModifier lineWidth{stat.lineWidth};
};

struct MultiDamageStat : DamageStat {
  using DamageStat::DamageStat;
  int64_t secondaryDamage = Read("secondaryDamage");
  int64_t secondaryDamageVsBuilding = Read("secondaryDamageVsBuilding");
  int64_t secondaryDamageVsTitan = Read("secondaryDamageVsTitan");
  int64_t secondarySplashRadius = Read("secondarySplashRadius");
};

struct MultiDamageStatModifier : DamageStatModifier {
  explicit MultiDamageStatModifier(const MultiDamageStat& stat) : DamageStatModifier(stat), stat(stat) {}
  const MultiDamageStat& stat;
  LongModifier secondaryDamage{stat.secondaryDamage};
  LongModifier secondaryDamageVsBuilding{stat.secondaryDamageVsBuilding};
  LongModifier secondaryDamageVsTitan{stat.secondaryDamageVsTitan};
  LongModifier secondarySplashRadius{stat.secondarySplashRadius};
};

struct LineMultiDamageStat : MultiDamageStat {
  using MultiDamageStat::MultiDamageStat;
  int64_t lineLength = Read("lineLength");
  int64_t lineWidth = Read("lineWidth");
};

struct LineMultiDamageStatModifier : MultiDamageStatModifier {
  explicit LineMultiDamageStatModifier(const LineMultiDamageStat& stat) : MultiDamageStatModifier(stat), stat(stat) {}
  const LineMultiDamageStat& stat;
  LongModifier lineLength{stat.lineLength};
  LongModifier lineWidth{stat.lineWidth};
};

struct ExtraSplashDamageStat : MultiDamageStat {
  using MultiDamageStat::MultiDamageStat;
  int64_t extraSplashDamage = Read("extraSplashDamage");
  int64_t extraSplashDamageVsBuilding = Read("extraSplashDamageVsBuilding");
  int64_t extraSplashDamageVsTitan = Read("extraSplashDamageVsTitan");
  int64_t extraSplashRadius = Read("extraSplashRadius");
};

struct ExtraSplashDamageStatModifier : MultiDamageStatModifier {
  explicit ExtraSplashDamageStatModifier(const ExtraSplashDamageStat& stat)
      : MultiDamageStatModifier(stat), stat(stat) {}
  const ExtraSplashDamageStat& stat;
  LongModifier extraSplashDamage{stat.extraSplashDamage};
  LongModifier extraSplashDamageVsBuilding{stat.extraSplashDamageVsBuilding};
  LongModifier extraSplashDamageVsTitan{stat.extraSplashDamageVsTitan};
  LongModifier extraSplashRadius{stat.extraSplashRadius};
};

struct LineExtraSplashDamageStat : ExtraSplashDamageStat {
  using ExtraSplashDamageStat::ExtraSplashDamageStat;
  int64_t lineLength = Read("lineLength");
  int64_t lineWidth = Read("lineWidth");
};

struct LineExtraSplashDamageStatModifier : ExtraSplashDamageStatModifier {
  explicit LineExtraSplashDamageStatModifier(const LineExtraSplashDamageStat& stat)
      : ExtraSplashDamageStatModifier(stat), stat(stat) {}
  const LineExtraSplashDamageStat& stat;
  LongModifier lineLength{stat.lineLength};
  LongModifier lineWidth{stat.lineWidth};
};

// A unit with this kind frightens others, and is never frightened itself.
struct FearDamageStat : DamageStat {
  using DamageStat::DamageStat;
  int64_t fearEffectDuration = Read("fearEffectDuration");
};

struct FearDamageStatModifier : DamageStatModifier {
  explicit FearDamageStatModifier(const FearDamageStat& stat) : DamageStatModifier(stat), stat(stat) {}
  const FearDamageStat& stat;
  LongModifier fearEffectDuration{stat.fearEffectDuration};
};

struct CorruptedDamageStat : DamageStat {
  using DamageStat::DamageStat;
  int64_t corruptedEffectDuration = Read("corruptedEffectDuration");
  int64_t corruptedTickDuration = Read("corruptedTickDuration");
  int64_t corruptedDamagePerTick = Read("corruptedDamagePerTick");
  int64_t corruptedDamageRadius = Read("corruptedDamageRadius");
  int64_t corruptedHealingReduced = Read("corruptedHealingReduced");
};

struct CorruptedDamageStatModifier : DamageStatModifier {
  explicit CorruptedDamageStatModifier(const CorruptedDamageStat& stat) : DamageStatModifier(stat), stat(stat) {}
  const CorruptedDamageStat& stat;
  LongModifier corruptedEffectDuration{stat.corruptedEffectDuration};
  LongModifier corruptedTickDuration{stat.corruptedTickDuration};
  LongModifier corruptedDamagePerTick{stat.corruptedDamagePerTick};
  LongModifier corruptedDamageRadius{stat.corruptedDamageRadius};
};

struct DamageAndDecayStat : DamageStat {
  using DamageStat::DamageStat;
  int64_t tickDuration = Read("tickDuration");
  int64_t decayPerTick = Read("decayPerTick");
  int64_t decayPerTickTitan = Read("decayPerTickTitan");
  int64_t slowDuration = Read("slowDuration");
  int moveSpeedMultiplierDecrease = Read("moveSpeedMultiplierDecrease");
};

struct DamageAndDecayStatModifier : DamageStatModifier {
  explicit DamageAndDecayStatModifier(const DamageAndDecayStat& stat) : DamageStatModifier(stat), stat(stat) {}
  const DamageAndDecayStat& stat;
  LongModifier tickDuration{stat.tickDuration};
  LongModifier decayPerTick{stat.decayPerTick};
  LongModifier decayPerTickTitan{stat.decayPerTickTitan};
  LongModifier slowDuration{stat.slowDuration};
  IntModifier moveSpeedMultiplierDecrease{stat.moveSpeedMultiplierDecrease};
};

struct HealDamageStat : DamageStat {
  using DamageStat::DamageStat;
  int64_t healDamage = Read("healDamage");
  int64_t healDamageVsBuilding = Read("healDamageVsBuilding");
  int64_t healDamageVsTitan = Read("healDamageVsTitan");
  int64_t addArmorPercent = Read("addArmorPercent", 0);
};

struct HealDamageStatModifier : DamageStatModifier {
  explicit HealDamageStatModifier(const HealDamageStat& stat) : DamageStatModifier(stat), stat(stat) {}
  const HealDamageStat& stat;
  LongModifier healDamage{stat.healDamage};
  LongModifier healDamageVsBuilding{stat.healDamageVsBuilding};
  LongModifier healDamageVsTitan{stat.healDamageVsTitan};
  LongModifier addArmorPercent{stat.addArmorPercent};
};

struct ScalingDamageStat : DamageStat {
  using DamageStat::DamageStat;
  int64_t maxDamage = Read("maxDamage");
  int64_t maxDamageVsTitan = Read("maxDamageVsTitan");
  int64_t maxDamageVsBuilding = Read("maxDamageVsBuilding");
  int64_t damageMultiplierPerTick = Read("damageMultiplierPerTick");
};

struct ScalingDamageStatModifier : DamageStatModifier {
  explicit ScalingDamageStatModifier(const ScalingDamageStat& stat) : DamageStatModifier(stat), stat(stat) {}
  const ScalingDamageStat& stat;
  LongModifier maxDamage{stat.maxDamage};
  LongModifier maxDamageVsTitan{stat.maxDamageVsTitan};
  LongModifier maxDamageVsBuilding{stat.maxDamageVsBuilding};
  LongModifier damageMultiplierPerTick{stat.damageMultiplierPerTick};
};

}  // namespace battle
