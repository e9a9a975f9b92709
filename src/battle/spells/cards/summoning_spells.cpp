/*
 * Creates units on the field, either as a group in a pattern or as a wall that grows segment by
 * segment. Initialize looks up the stats of the unit to spawn and keeps a pointer to them, which
 * the later updates rely on. SimulationUpdate then compares accumulatedMilliseconds with the
 * delays in the card's stats. Random offsets, rotations and bramble growth draw from the context's
 * shared random system, so adding, dropping or reordering a draw changes the results that follow.
 */
#include "battle/spells/cards/summoning_spells.h"

#include <algorithm>
#include <array>

#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/unit_factory.h"
#include "battle/simulation/units/unit_movement.h"
#include "battle/spells/effects/damage_effects.h"
#include "battle/spells/effects/movement_effects.h"
#include "battle/spells/field.h"

namespace battle {

void SpawnMultiUnitsCard::Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint,
                                     const CardStat& cardStat) {
  SpellOf::Initialize(context, playerIndex, castPoint, cardStat);
  // Splits the card's cost among its units in thousandths of mana: 5 mana for 4 units gives 5000 /
  // 4 = 1250 each.
  const int milliManaPerUnit = int(Div(stats().manaCost * 1000, stats().unitsPerSpawn));
  spawnedUnitStats = &context.unitFactory->GetUnitStatForSpawn(stats().unitId, playerIndex, stats().spawnedUnitLevel,
                                                               milliManaPerUnit);
}

// Both times count on the same clock: with a delay of 500 and a display duration of 2000, the
// spell ends in the first update past 2000, not 2500. Spawning and ending take separate updates,
// even if the display duration is 0.
void SpawnMultiUnitsCard::SimulationUpdate(int64_t) {
  if (spawned) {
    if (accumulatedMilliseconds > stats().effectDisplayDuration) End();
  } else if (accumulatedMilliseconds >= stats().spawnInMilliseconds) {
    spawned = true;
    if (stats().spawnPattern == BramblePattern)
      SpawnBrambles();
    else
      SpawnUnits();
  }
}

// The points of a pattern are relative to the spell's radius.
Vector2Fixed SpawnMultiUnitsCard::PatternOffset(size_t index) {
  const auto& pattern = GameConstants::spawnPointOffsets[stats().spawnPattern];
  // With more units than points the pattern starts over: of 5 points, index 6 uses point 1 again.
  const Vector2Fixed offset = pattern[index % pattern.size()] * stats().spellRadius;
  if (stats().spawnPositionOffset <= 0) return offset;
  return offset + RandomOffset(context->randomSystem, stats().spawnPositionOffset);
}

Unit& SpawnMultiUnitsCard::SpawnUnit(Vector2Fixed offset) {
  // Rotations are in thousandths of a degree. Without a random one, player 1's units are turned by
  // half a circle relative to the other side's.
  const int rotation = stats().spawnRandomRotation ? context->randomSystem.genrand_intToN(360000)
                       : ownerIndex == 1           ? 180000
                                                   : 0;
  return context->unitFactory->SpawnUnitOnField(ownerIndex, *spawnedUnitStats, position + offset, rotation);
}

void SpawnMultiUnitsCard::SpawnUnits() {
  for (int i = 0; i < stats().unitsPerSpawn; ++i) {
    Unit& unit = SpawnUnit(PatternOffset(i));
    // Units that cannot move get no marching order.
    if (dynamic_cast<NoMovement*>(unit.unitMovement)) continue;
    auto* march = context->Make<MoveToEnemyCastleEffect>();
    march->millisecondsTillEffectExpires = stats().noAvoidanceForMilliseconds;
    unit.AddIntrinsicEffect(march);
  }
}

// Once the pattern is full, further brambles grow from its last eight points, outwards and to the sides.
void SpawnMultiUnitsCard::SpawnBrambles() {
  std::array<Vector2Fixed, 8> tips;
  const int patternSize = int(GameConstants::spawnPointOffsets[BramblePattern].size());
  // Spawns at least eight brambles, even if unitsPerSpawn is lower. The pattern needs eight points
  // or more, so that every tip is set before growth starts from one.
  const int count = std::max(int(tips.size()), stats().unitsPerSpawn);
  const int64_t step = 2 * spawnedUnitStats->spatialStat->unitRadius;
  RandomSystem& random = context->randomSystem;
  for (int i = 0; i < count; ++i) {
    Vector2Fixed offset;
    if (i < patternSize) {
      // Overwrites the tips in turn, so the last eight points remain: with 12 points, index 8
      // replaces the tip of index 0.
      offset = tips[i % tips.size()] = PatternOffset(i);
    } else {
      Vector2Fixed& tip = tips[random.genrand_intToN(int(tips.size()))];
      // Turns at most 90 degrees away from the direction that leads out from the centre. Angles
      // are in thousandths until the division: a tip at 30000 and a draw of -45000 give -15
      // degrees.
      const int degrees = int((random.genrand_intOnInterval(-90000, 90000) + Trig::Atan2Deg(tip.Y, tip.X)) / 1000);
      // Moves the tip itself, so the next bramble from this slot continues from here. Trig results
      // are scaled by 1000: a step of 1000 at 60 degrees adds about 500 to X.
      offset = tip += Vector2Fixed(step * Trig::Cos(degrees) / 1000, step * Trig::Sin(degrees) / 1000);
    }
    if (auto* decay = SpawnUnit(offset).GetUnitEffect<DamageAndDecayEffect>()) {
      decay->distanceFromCenter = offset.Length();
      decay->spellRadius = stats().spellRadius;
    }
  }
}

// Always places the wall in the player's own area, regardless of the card's bounds.
void WallCard::Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint,
                          const CardStat& cardStat) {
  const Vector2Fixed place = context.unitFactory->RestrictSpawnPosition(playerIndex, castPoint, 0);
  SpellOf::Initialize(context, playerIndex, place, cardStat);
  spawnedUnitStats =
      &context.unitFactory->GetUnitStatForSpawn(stats().unitId, playerIndex, stats().spawnedUnitLevel, 0);
  // Segments are added in pairs around the one in the middle, so an even number is rounded down to an odd one.
  if (stats().unitsPerSpawn >= 1) wallGroupsTotal = (stats().unitsPerSpawn - 1) / 2 + 1;
}

// The gap is checked only while Standing, so a wall cannot be breached before it is complete. The
// display duration counts from the cast, so an old wall ends in the update after its breach.
void WallCard::SimulationUpdate(int64_t) {
  if (state == State::Rising) {
    Rise();
  } else if (state == State::Standing) {
    if (!EnoughSegmentsDestroyed()) return;
    // Starts from the flags in the stats, not the current ones, so flags gained since the spawn
    // are lost along with the team.
    for (Unit* segment : wallSegments)
      segment->gameUnitObjectFlags = segment->unitStats().spatialStat->unitObjectFlags & ~ObjectFlags::TeamMask;
    state = State::Breached;
  } else if (accumulatedMilliseconds > stats().effectDisplayDuration) {
    End();
  }
}

void WallCard::Rise() {
  // Raises at most one group per update. The first is due at 0, and with an interval of 200 the
  // next ones at 200 and 400. For a unit radius of 500 they stand at X 0, then 1000 and -1000,
  // then 2000 and -2000.
  if (accumulatedMilliseconds >= stats().spawnInMilliseconds * wallGroupsSpawned) {
    const int64_t x = 2 * spawnedUnitStats->spatialStat->unitRadius * wallGroupsSpawned;
    RaiseSegment(x);
    if (wallGroupsSpawned > 0) RaiseSegment(-x);
    ++wallGroupsSpawned;
    InterruptAttacksAcross();
  }
  if (wallGroupsSpawned < wallGroupsTotal) return;
  // Segments were added as middle, right, left and so on. EnoughSegmentsDestroyed needs neighbours
  // on the field to be neighbours in the list.
  std::stable_sort(wallSegments.begin(), wallSegments.end(),
                   [](const Unit* a, const Unit* b) { return a->Position.X < b->Position.X; });
  state = State::Standing;
}

// Here x is a field coordinate, not an offset from the cast point, of which only Y is used. The
// wall is therefore centred on X 0.
void WallCard::RaiseSegment(int64_t x) {
  wallSegments.push_back(
      &context->unitFactory->SpawnUnitOnFieldUnrestricted(ownerIndex, *spawnedUnitStats, Vector2Fixed(x, position.Y)));
}

// Makes units choose a new target if theirs is behind the wall.
void WallCard::InterruptAttacksAcross() {
  for (const std::vector<Unit*>& units : context->unitTracker->activePlayerUnits) {
    for (size_t i = 0; i < units.size(); ++i) {
      Unit& unit = *units[i];
      const Unit* target = unit.unitAttack->CurrentTarget();
      if (!target) continue;
      // The default target tells which way the unit is heading. If that lies at a negative Y and
      // the wall at Y 5, a target at Y 2 is behind the wall and one at Y 8 is not. This applies to
      // the units of the wall's owner too.
      const bool towardNegative = unit.GetDefaultTarget().Position.Y < 0;
      if (towardNegative ? target->Position.Y < position.Y : target->Position.Y > position.Y)
        unit.unitAttack->InterruptAttacks(unit);
    }
  }
}

bool WallCard::EnoughSegmentsDestroyed() const {
  // A gap size of 0 would match at the first intact segment and breach the wall at once, hence the
  // minimum of 1.
  const int needed = std::max(1, stats().minimumGapSize);
  int inRow = 0;
  for (const Unit* segment : wallSegments) {
    // A segment still entering play may not be Alive yet, but does not count as destroyed.
    const bool destroyed = !segment->Alive && segment->enteringPlayMillisecondsRemaining < 1;
    inRow = destroyed ? inRow + 1 : 0;
    if (inRow == needed) return true;
  }
  return false;
}

}  // namespace battle
