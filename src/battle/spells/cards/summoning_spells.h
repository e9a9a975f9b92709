// Spells that put units on the field: a group around the cast point, or a wall across the lane.
#pragma once

#include "battle/spells/cards/spell.h"

namespace battle {

constexpr int BramblePattern = 7;

struct SpawnMultiUnitsCardStat : SpawnUnitCardStat {
  using SpawnUnitCardStat::SpawnUnitCardStat;
  int64_t spawnInMilliseconds = Read("spawnInMilliseconds");  // after the cast
  int unitsPerSpawn = Read("unitsPerSpawn");
  int spellRadius = Read("spellRadius");  // which the pattern is scaled to
  int spawnPattern = ReadWithin("spawnPattern", 0, int(GameConstants::spawnPointOffsets.size()) - 1);
  int spawnPositionOffset = Read("spawnPositionOffset");  // up to which each point is shifted at random
  int spawnedUnitLevel = Read("spawnedUnitLevel") - 1;    // rules count levels from 1
  int effectDisplayDuration = Read("effectDisplayDuration", 0);
  bool spawnRandomRotation = Is("spawnRandomRotation", false);
};

class SpawnMultiUnitsCard final : public SpellOf<SpawnMultiUnitsCardStat> {
 public:
  void Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint,
                  const CardStat& stats) override;
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

 protected:
  void CardStart() override { ShowField(position); }

 private:
  void SpawnUnits();
  void SpawnBrambles();
  Vector2Fixed PatternOffset(size_t index);
  Unit& SpawnUnit(Vector2Fixed offset);

  UnitStats* spawnedUnitStats = nullptr;
  bool spawned = false;
};

struct WallCardStat : SpawnMultiUnitsCardStat {
  using SpawnMultiUnitsCardStat::SpawnMultiUnitsCardStat;
  int minimumGapSize = Read("minimumGapSize");  // neighbouring segments that must fall to breach it
};

// Rises from the middle outward. A breached wall has no owner; one that stands keeps its spell until the end.
class WallCard final : public SpellOf<WallCardStat> {
 public:
  void Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint,
                  const CardStat& stats) override;
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

 protected:
  void CardStart() override { ShowField(position); }

 private:
  enum class State { Rising, Standing, Breached };

  void Rise();
  void RaiseSegment(int64_t x);
  void InterruptAttacksAcross();
  bool EnoughSegmentsDestroyed() const;

  State state = State::Rising;
  UnitStats* spawnedUnitStats = nullptr;
  int wallGroupsTotal = 1;
  int wallGroupsSpawned = 0;
  std::vector<Unit*> wallSegments;  // once it stands, from side to side
};

}  // namespace battle
