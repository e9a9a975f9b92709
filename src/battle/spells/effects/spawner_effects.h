// Effects that spawn other units: at fixed intervals, faster and faster until the spawner dies, at random intervals
// while it has enough health, or once, in place of the spawner.
#pragma once

#include "battle/spells/effects/timed_effect.h"

namespace battle {

class SpawnUnitEffect : public IUnitEffect {
 public:
  explicit SpawnUnitEffect(const SpawnUnitStat& stat) : stat(stat) {}
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit&) override {}
  void EffectRemoved(Unit&) override {}

 protected:
  void SpawnUnits(Unit& unit);

  const SpawnUnitStat& stat;
  int64_t accumulatedMilliseconds = 0;

 private:
  void SpawnUnit(Unit& unit);
};

class AccelerateSpawnUnitEffect : public SpawnUnitEffect {
 public:
  explicit AccelerateSpawnUnitEffect(const AccelSpawnUnitStat& stat);
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;

 private:
  const AccelSpawnUnitStat& accelStat;
  int64_t millisecondsTillEffectExpires;
  int64_t spawnDuration;
};

class RandomTimeSpawnUnitEffect : public SpawnUnitEffect {
 public:
  explicit RandomTimeSpawnUnitEffect(const RandomSpawnUnitStat& stat) : SpawnUnitEffect(stat), randomStat(stat) {}
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit& unit) override { SetDurationOffset(unit); }
  void EffectRemoved(Unit&) override { picture.Close(); }

 private:
  void SetDurationOffset(Unit& unit);

  const RandomSpawnUnitStat& randomStat;
  int64_t currentSpawnDuration = 0;
  int64_t prevDurationOffset = 0;
  bool minHealthEffectTriggered = false;
  EffectPicture picture;
};

struct TitanUnitSpawnStat : TitanStat {
  TitanUnitSpawnStat(const UnitRule& rule, const UnitStats& stats);

  int64_t spawnInMilliseconds = Read("spawnInMilliseconds");
  int spawnUnitId;
};

// Used by the grave: after a while, it frightens the enemies around it and is replaced by another unit.
class GraveSpawnAndDieEffect : public IUnitEffect {
 public:
  // fearStat may be null. In that case no unit is frightened.
  GraveSpawnAndDieEffect(const TitanUnitSpawnStat& stat, const FearDamageStat* fearStat)
      : stat(stat), fearStat(fearStat) {}
  bool UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) override;
  void EffectAdded(Unit&) override {}
  void EffectRemoved(Unit&) override { picture.Close(); }

 private:
  void FearUnitsInRadius(Unit& unit);

  const TitanUnitSpawnStat& stat;
  const FearDamageStat* fearStat;
  int64_t accumulatedMilliseconds = 0;
  EffectPicture picture;
};

}  // namespace battle
