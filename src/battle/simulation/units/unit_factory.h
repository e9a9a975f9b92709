// Creates units. It holds the stats of every unit that each player can field, keeps new units away from towers and each
// other, and places formations at the castles.
#pragma once

#include <array>
#include <set>
#include <vector>

#include "battle/simulation/names.h"
#include "core/event.h"
#include "lockstep/math/vectors.h"

namespace battle {

class UnitFactory {
 public:
  core::Event<Unit&> OnUnitSpawned;  // raised for every new unit

  explicit UnitFactory(GameSimulationContext& context) : context(context) {}
  void Initialize();

  // The units that each player can field. Adding the same unit id again replaces its entry.
  void AddUnitStat(int unitId, int playerIndex, int level, int milliManaPerUnit);
  UnitStats& GetUnitStats(int unitIdentifier, int playerIndex) const;  // raises an error if the player has no such unit
  // For units that other units spawn. They are not added to the entries above.
  UnitStats& GetUnitStatForSpawn(int unitId, int playerIndex, int unitLevel, int milliManaPerUnit);

  void MarkUnitRequired(int unitId) { requiredUnitVisualizers.insert(unitId); }
  void LoadRequiredUnits();  // notifies the visuals of all units that may appear in the battle

  // Units face the enemy, or `spawnRotation` if given. Some take a while to enter play.
  Unit& SpawnUnitOnField(int playerIndex, int unitIdentifier, Vector2Fixed spawnPosition);  // in the player's own area
  Unit& SpawnUnitOnField(int playerIndex, UnitStats& unitStats, Vector2Fixed spawnPosition);  // anywhere on the field
  Unit& SpawnUnitOnField(int playerIndex, UnitStats& unitStats, Vector2Fixed spawnPosition, int64_t spawnRotation);
  Unit& SpawnUnitOnFullField(int playerIndex, int unitIdentifier, Vector2Fixed spawnPosition);
  Unit& SpawnUnitOnFieldUnrestricted(int playerIndex, int unitIdentifier, Vector2Fixed spawnPosition);  // exactly there
  Unit& SpawnUnitOnFieldUnrestricted(int playerIndex, UnitStats& unitStats, Vector2Fixed spawnPosition);
  void SpawnUnitsAtCastle(int playerIndex, UnitStats& unitStats, int unitsToSpawn, int spawnPattern);

  Vector2Fixed RestrictSpawnPosition(int playerIndex, Vector2Fixed spawnPosition, int64_t spawnRadius) const;
  Vector2Fixed RestrictSpawnPositionFullField(Vector2Fixed spawnPosition) const;
  Vector2Fixed RestrictToSpawnArea(int playerIndex, Vector2Fixed position) const;  // the result may be inside a tower
  Vector2Fixed GetNextUnitSpawnPosition(int playerIndex, int spawnPattern);        // the next point of a formation

  // While a portal is active, the player's formations enter through it.
  void AddSpawnPortal(ISpawnPortal* newPortal, int playerIndex);
  void RemoveSpawnPortal(int playerIndex);

 private:
  UnitStats& GenerateUnitStats(int unitId, int playerIndex, int level, int milliManaValue, std::vector<int>& spawners);
  Unit& CreateUnit(UnitStats& unitStats, int playerIndex, Vector2Fixed position, int64_t rotation);
  Unit& Spawn(UnitStats& unitStats, int playerIndex, Vector2Fixed position, int64_t rotation);
  Vector2Fixed MovePositionOutOfTowers(Vector2Fixed spawnPosition, int64_t spawnRadius) const;
  Vector2Fixed MoveOffObstacles(Vector2Fixed position, int64_t radius) const;
  Vector2Fixed MoveOffOtherUnits(Vector2Fixed position) const;

  GameSimulationContext& context;
  int nextUnitIndexNumber = 0;
  std::array<std::vector<UnitStats*>, 2> playerUnitStats;
  std::array<std::vector<int>, 2> currentSpawnCycleIndexes;  // indexed by spawn pattern
  std::set<int> requiredUnitVisualizers;
  std::array<ISpawnPortal*, 2> unitSpawnPortals{};
};

}  // namespace battle
