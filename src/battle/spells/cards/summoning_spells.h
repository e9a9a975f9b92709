// Spells that create units: a group around the cast point, or a wall across the lane.
#pragma once

#include "battle/spells/cards/spell.h"

namespace battle {

constexpr int BramblePattern = 7;

struct SpawnMultiUnitsCardStat : SpawnUnitCardStat {
  using SpawnUnitCardStat::SpawnUnitCardStat;
  int64_t spawnInMilliseconds = Read("spawnInMilliseconds");  // delay after the cast
  int unitsPerSpawn = ReadWithin("unitsPerSpawn", 0, MostAtOnce);
  int spellRadius = Read("spellRadius");  // the pattern is scaled to this radius
  int spawnPattern = ReadWithin("spawnPattern", 0, int(GameConstants::spawnPointOffsets.size()) - 1);
  int spawnPositionOffset = Read("spawnPositionOffset");  // maximum random offset of each point
  int spawnedUnitLevel = Read("spawnedUnitLevel") - 1;    // in rules, levels start at 1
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
  int minimumGapSize = Read("minimumGapSize");  // how many neighbouring segments must fall to breach the wall
};

// Rises from the middle outwards. Once the wall is breached, its remaining segments belong to no team. The spell itself
// lasts until then.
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
  std::vector<Unit*> wallSegments;  // from side to side, once the wall is complete
};

}  // namespace battle
