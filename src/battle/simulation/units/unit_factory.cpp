/*
 * Builds unit stats and units for both players and works out where a new unit may stand.
 * Initialize resets the state kept per player, so it has to run before stats are added or
 * formations placed. Stats are generated recursively along the chain of spawned units, and the
 * calls that take a unit id look up the registered ones. The spawn calls correct the position as
 * far as their variant asks and end in CreateUnit, which raises OnUnitSpawned. Castle formations
 * take their points from a rotating index instead, or gather around a portal.
 */
#include "battle/simulation/units/unit_factory.h"

#include <algorithm>
#include <stdexcept>
#include <string>

#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/unit.h"
#include "battle/simulation/units/unit_builder.h"
#include "lockstep/spatial/spatial_partition.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {
namespace {

// Angles are in thousandths of a degree, so 180000 is half a turn.
int64_t FacingEnemy(int playerIndex) { return playerIndex == GameConstants::player1Index ? 180000 : 0; }

}  // namespace

// Clears the registered stats, so units added with AddUnitStat before this call are lost. It also
// sizes the spawn indexes, one per pattern, which GetNextUnitSpawnPosition relies on.
void UnitFactory::Initialize() {
  const MatchRuleset& rules = context.ruleset->MatchRuleset;
  MarkUnitRequired(rules.CastleUnit);
  MarkUnitRequired(rules.TowerUnit);
  for (int player = 0; player < GameConstants::playerCount; ++player) {
    playerUnitStats[player].clear();
    currentSpawnCycleIndexes[player].assign(GameConstants::spawnPointOffsets.size(), 0);
    // Only forgets the portal; unlike RemoveSpawnPortal, this does not call RemovePortal on it.
    unitSpawnPortals[player] = nullptr;
    const int level = context.playerProfiles[player].Level;
    AddUnitStat(rules.CastleUnit, player, level, 0);
    AddUnitStat(rules.TowerUnit, player, level, 0);
  }
}

// Covers the ids marked so far, each once because they are kept in a set. AddUnitStat marks only
// the units that its unit spawns, so the caller has to mark the unit itself.
void UnitFactory::LoadRequiredUnits() {
  for (const int unitId : requiredUnitVisualizers) context.unitVisualizerFactory->LoadUnitResources(unitId);
}

// The new stats are generated first, so if that throws, the old entry stays. Replacing an entry
// only drops the pointer from the list; units created from the old stats still refer to them.
void UnitFactory::AddUnitStat(int unitId, int playerIndex, int level, int milliManaPerUnit) {
  UnitStats& stats = GetUnitStatForSpawn(unitId, playerIndex, level, milliManaPerUnit);
  auto& registered = playerUnitStats.at(playerIndex);
  std::erase_if(registered, [&](const UnitStats* other) { return other->unitId == unitId; });
  registered.push_back(&stats);
}

// Makes new stats on each call, even for the same unit and level.
UnitStats& UnitFactory::GetUnitStatForSpawn(int unitId, int playerIndex, int unitLevel, int milliManaPerUnit) {
  std::vector<int> spawners;
  return GenerateUnitStats(unitId, playerIndex, unitLevel, milliManaPerUnit, spawners);
}

// Also creates the stats of all units that this one spawns, directly or indirectly. `spawners` are the units on the way
// here; a unit that spawns itself would never end, so it is an error.
UnitStats& UnitFactory::GenerateUnitStats(int unitId, int playerIndex, int level, int milliManaValue,
                                          std::vector<int>& spawners) {
  // The list holds only the path to this unit. If unit 5 spawns 7 and 7 spawns 5, the third call
  // sees {5, 7}, finds 5 and throws.
  if (std::ranges::count(spawners, unitId))
    throw std::runtime_error("Unit " + std::to_string(unitId) + " spawns itself, directly or through others");
  const UnitRule* rule = context.ruleset->GetUnitRule(unitId);
  if (!rule) throw std::runtime_error("Unit " + std::to_string(unitId) + " has no rule");
  // A value of 0 means that the unit spawns nothing. The spawned unit needs its visuals loaded
  // although it is never registered for the player.
  if (rule->SpawnsUnit != 0) MarkUnitRequired(rule->SpawnsUnit);
  // Lists and spawn stats keep the address of this object, so it must not move or be freed while
  // they are in use.
  auto& stats =
      *context.Make<UnitStats>(UnitStats{.unitId = unitId, .playerIndex = playerIndex, .level = level, .rule = rule});
  // Has to come before the check of spawnStat, which is not among the fields set above.
  UnitBuilder::CreateStats(context, stats, milliManaValue);
  if (SpawnUnitStat* spawn = stats.spawnStat) {
    spawners.push_back(unitId);
    // The spawned unit has its own level and mana value, taken from the spawn stat and not from
    // its spawner.
    spawn->spawnedUnitStats = &GenerateUnitStats(spawn->spawnUnitId, playerIndex, spawn->spawnedUnitLevel,
                                                 spawn->spawnMilliManaPerUnit, spawners);
    spawners.pop_back();
  }
  return stats;
}

// A linear search is enough, as AddUnitStat keeps at most one entry per unit id and player.
UnitStats& UnitFactory::GetUnitStats(int unitIdentifier, int playerIndex) const {
  for (UnitStats* stats : playerUnitStats.at(playerIndex))
    if (stats->unitId == unitIdentifier) return *stats;
  throw std::logic_error("Player " + std::to_string(playerIndex) +
                         " does not have stats for unit Id: " + std::to_string(unitIdentifier));
}

// The order matters: the position is set before the behaviours are created, and listeners of
// OnUnitSpawned get a unit that is already initialised.
Unit& UnitFactory::CreateUnit(UnitStats& unitStats, int playerIndex, Vector2Fixed position, int64_t rotation) {
  // The number is raised before use, so the first unit gets 1. Both players share the same count.
  Unit& unit = *context.Make<Unit>(context, unitStats, playerIndex, ++nextUnitIndexNumber);
  // Current and last values start out equal, so the unit does not appear to have moved here from
  // somewhere else.
  unit.Position = unit.lastSimulationPosition = position;
  unit.Rotation = unit.lastSimulationRotation = rotation;
  UnitBuilder::CreateBehaviours(unit);
  unit.Initialize();
  OnUnitSpawned.Raise(unit);
  return unit;
}

// Unlike the overloads that take stats, this one keeps to the player's own area. It also passes
// the unit's radius, so the position is moved off buildings and other obstacles.
Unit& UnitFactory::SpawnUnitOnField(int playerIndex, int unitIdentifier, Vector2Fixed spawnPosition) {
  UnitStats& stats = GetUnitStats(unitIdentifier, playerIndex);
  const Vector2Fixed position = RestrictSpawnPosition(playerIndex, spawnPosition, stats.spatialStat->unitRadius);
  return Spawn(stats, playerIndex, MoveOffOtherUnits(position), FacingEnemy(playerIndex));
}

Unit& UnitFactory::SpawnUnitOnFullField(int playerIndex, int unitIdentifier, Vector2Fixed spawnPosition) {
  // Passing stats instead of the id selects the overload that allows the whole field.
  return SpawnUnitOnField(playerIndex, GetUnitStats(unitIdentifier, playerIndex), spawnPosition);
}

Unit& UnitFactory::SpawnUnitOnField(int playerIndex, UnitStats& unitStats, Vector2Fixed spawnPosition) {
  return SpawnUnitOnField(playerIndex, unitStats, spawnPosition, FacingEnemy(playerIndex));
}

Unit& UnitFactory::SpawnUnitOnField(int playerIndex, UnitStats& unitStats, Vector2Fixed spawnPosition,
                                    int64_t spawnRotation) {
  const Vector2Fixed position = RestrictSpawnPositionFullField(spawnPosition);
  return Spawn(unitStats, playerIndex, MoveOffOtherUnits(position), spawnRotation);
}

Unit& UnitFactory::SpawnUnitOnFieldUnrestricted(int playerIndex, int unitIdentifier, Vector2Fixed spawnPosition) {
  return SpawnUnitOnFieldUnrestricted(playerIndex, GetUnitStats(unitIdentifier, playerIndex), spawnPosition);
}

Unit& UnitFactory::SpawnUnitOnFieldUnrestricted(int playerIndex, UnitStats& unitStats, Vector2Fixed spawnPosition) {
  // Field limits, towers and other units are all ignored here, so the caller's position is used
  // unchanged.
  return Spawn(unitStats, playerIndex, spawnPosition, FacingEnemy(playerIndex));
}

// The delay is set after CreateUnit, so listeners of OnUnitSpawned run before it. Castle
// formations call CreateUnit directly and get no delay from here.
Unit& UnitFactory::Spawn(UnitStats& unitStats, int playerIndex, Vector2Fixed position, int64_t rotation) {
  Unit& unit = CreateUnit(unitStats, playerIndex, position, rotation);
  unit.SetEnteringPlayDelay();
  return unit;
}

void UnitFactory::SpawnUnitsAtCastle(int playerIndex, UnitStats& unitStats, int unitsToSpawn, int spawnPattern) {
  for (int i = 0; i < unitsToSpawn; ++i) {
    const Vector2Fixed position = GetNextUnitSpawnPosition(playerIndex, spawnPattern);
    Unit& unit = CreateUnit(unitStats, playerIndex, position, FacingEnemy(playerIndex));
    // The portal receives the unit after OnUnitSpawned was raised, and also for pattern 0, whose
    // positions ignore the portal.
    if (ISpawnPortal* portal = unitSpawnPortals[playerIndex]) portal->AddSpawnedUnit(unit);
  }
}

Vector2Fixed UnitFactory::GetNextUnitSpawnPosition(int playerIndex, int spawnPattern) {
  // An unknown pattern throws here, before it is used as an unchecked index in the next line.
  const auto& points = GameConstants::spawnPointOffsets.at(spawnPattern);
  int& next = currentSpawnCycleIndexes.at(playerIndex)[spawnPattern];
  // The second player's formation is turned by half a turn: an offset of (3, 5) becomes (-3, -5).
  const Vector2Fixed offset = playerIndex == 0 ? points[next] : -points[next];
  // The index outlives the call, so a formation continues where the last one ended. With 3 points,
  // 4 units take points 0, 1, 2, 0 and the next unit takes 1. A pattern needs at least one point.
  next = (next + 1) % static_cast<int>(points.size());
  const ISpawnPortal* portal = unitSpawnPortals[playerIndex];
  // A portal can be near the edge or a tower, so its points are corrected. Points at the castle
  // are used as they are.
  if (portal && spawnPattern != 0) return RestrictSpawnPositionFullField(portal->PortalPosition() + offset);
  return (playerIndex == 0 ? GameConstants::redCastlePosition : GameConstants::blueCastlePosition) + offset;
}

Vector2Fixed UnitFactory::RestrictSpawnPosition(int playerIndex, Vector2Fixed position, int64_t spawnRadius) const {
  return MovePositionOutOfTowers(RestrictToSpawnArea(playerIndex, position), spawnRadius);
}

Vector2Fixed UnitFactory::RestrictToSpawnArea(int playerIndex, Vector2Fixed position) const {
  const MatchRuleset& rules = context.ruleset->MatchRuleset;
  constexpr int64_t behind = GameConstants::enableAvoidanceY;
  // The limit ahead depends on how many towers the enemy has; the table must have an entry for
  // that count.
  const int enemyTowers = playerIndex == 0 ? context.blueTowerCount : context.redTowerCount;
  const int64_t ahead = rules.FieldSpawnMaximumZByTowerCount.at(enemyTowers);
  position.X = Max(Min(position.X, rules.FieldSpawnMaximumX), -rules.FieldSpawnMaximumX);
  // The area is mirrored between the players. With 2000 ahead and 15000 behind, player 0 may use Y
  // from -15000 to 2000 and the other player from -2000 to 15000.
  position.Y = playerIndex == 0 ? Max(Min(position.Y, ahead), -behind) : Min(Max(position.Y, -ahead), behind);
  return position;
}

Vector2Fixed UnitFactory::RestrictSpawnPositionFullField(Vector2Fixed position) const {
  const int64_t widest = context.ruleset->MatchRuleset.FieldSpawnMaximumX;
  constexpr int64_t deepest = GameConstants::enableAvoidanceY;
  position.X = Max(Min(position.X, widest), -widest);
  position.Y = Max(Min(position.Y, deepest), -deepest);
  // A radius of 0 skips the search for obstacles, so only the towers move the position.
  return MovePositionOutOfTowers(position, 0);
}

Vector2Fixed UnitFactory::MovePositionOutOfTowers(Vector2Fixed position, int64_t spawnRadius) const {
  // Beside a tower, only the side towards the middle of the field is free. The first tower at this height decides.
  const struct {
    const Unit* tower;
    bool isLeft;
  } towers[] = {{context.redBackTowerUnit, true},
                {context.redForeTowerUnit, false},
                {context.blueBackTowerUnit, false},
                {context.blueForeTowerUnit, true}};
  for (const auto& [tower, isLeft] : towers) {
    // Only the distance in Y counts, so the tower blocks a whole strip from itself to the outer
    // edge, not just its circle.
    if (Abs(position.Y - tower->Position.Y) >= tower->spRadius()) continue;
    // For a left tower at X -5000 with radius 1000 the edge is -4000: X -4500 and X -6000 both
    // become -4000, while -3900 stays.
    const int64_t edge = tower->Position.X + (isLeft ? tower->spRadius() : -tower->spRadius());
    if (isLeft ? position.X >= edge : position.X <= edge) continue;
    position.X = edge;
    break;
  }
  return spawnRadius < 1 ? position : MoveOffObstacles(position, spawnRadius);
}

// Moves the position towards the middle of the field, one radius at a time.
Vector2Fixed UnitFactory::MoveOffObstacles(Vector2Fixed position, int64_t radius) const {
  // The circle is both the search shape and the result: isBlocked reads it again after each step.
  OverlapCircle circle;
  circle.centerPoint = position;
  circle.shapeRadius = radius;
  const auto isOnGround = [](int flags) {
    return GameConstants::DoesTargetObjectMatchPhysicalSearchFlags(flags, ObjectFlags::OnGround);
  };
  const auto isBlocked = [&] {
    // Ordinary units do not block, only buildings and objects that are not units.
    for (ISpatialObject* object : context.spatialPartition->ListOverlappedObjects(circle, isOnGround))
      if (const Unit* unit = AsUnit(object); !unit || IsBuilding(*unit)) return true;
    return false;
  };
  const Vector2Fixed step = position.Normalized() * radius;
  // From 3500 away with radius 1000 there are three tries, at 3500, 2500 and 1500, before the
  // middle of the field is returned untested. Closer than one radius there is no try at all. The
  // caller ensures that the radius is at least 1, as it is a divisor.
  for (int64_t steps = position.Length() / radius; steps > 0; --steps) {
    if (!isBlocked()) return circle.centerPoint;
    circle.centerPoint -= step;
  }
  return Vector2Fixed::Zero;
}

// Two units at exactly the same position could never separate.
Vector2Fixed UnitFactory::MoveOffOtherUnits(Vector2Fixed position) const {
  // The smallest step in X is enough, because only an exactly equal position is a problem.
  context.lockstepSimulation->Process([&](ILockstepSimulant* simulant) {
    if (const Unit* unit = AsUnit(simulant); unit && unit->Position == position) ++position.X;
  });
  return position;
}

void UnitFactory::AddSpawnPortal(ISpawnPortal* newPortal, int playerIndex) {
  // A portal that is replaced is told so through RemovePortal. This call also checks the player
  // index for the next line.
  RemoveSpawnPortal(playerIndex);
  unitSpawnPortals[playerIndex] = newPortal;
}

void UnitFactory::RemoveSpawnPortal(int playerIndex) {
  // The slot is emptied before the call, so if RemovePortal leads back here, it finds no portal
  // and the call is not repeated.
  if (ISpawnPortal* portal = std::exchange(unitSpawnPortals.at(playerIndex), nullptr)) portal->RemovePortal();
}

}  // namespace battle
