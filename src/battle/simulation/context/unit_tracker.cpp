/*
 * Keeps the counts and lists of each player's units in step as units appear, die or change teams,
 * and tells the death watchers about deaths.
 */
#include "battle/simulation/context/unit_tracker.h"

#include "battle/simulation/combat/unit_attack.h"
#include "battle/simulation/units/unit.h"

namespace battle {

void UnitTracker::UnitCreated(Unit& unit) {
  const int player = unit.playerIndex();
  ++activePlayerUnitCount[player];
  if (IsTitan(unit)) ++activePlayerTitanCount[player];
  activePlayerUnits[player].push_back(&unit);
}

void UnitTracker::UnitDestroyed(Unit& unit) {
  // Removed first, so that a dying watcher is not notified of its own death.
  if (const auto watcher = std::ranges::find(deathWatcherUnits, &unit); watcher != deathWatcherUnits.end())
    deathWatcherUnits.erase(watcher);
  for (size_t i = 0; i < deathWatcherUnits.size(); ++i)  // the list may change during the loop
    deathWatcherUnits[i]->unitAttack->UnitDied(*deathWatcherUnits[i], unit);
  // Comes last, so the watchers still find the dead unit in the counts and lists.
  UnitRemovedForTeamChange(unit);
}

// Must run before the unit's player changes, because playerIndex selects the counts and list to
// update. Death watchers stay registered.
void UnitTracker::UnitRemovedForTeamChange(Unit& unit) {
  const int player = unit.playerIndex();
  --activePlayerUnitCount[player];
  if (IsTitan(unit)) --activePlayerTitanCount[player];
  std::erase(activePlayerUnits[player], &unit);
}

}  // namespace battle
