// The units on the field, by player and in order of creation, including castles and towers.
#pragma once

#include <array>
#include <vector>

#include "battle/simulation/names.h"

namespace battle {

class UnitTracker {
 public:
  std::array<int, 2> activePlayerUnitCount{};
  std::array<int, 2> activePlayerTitanCount{};
  std::array<std::vector<Unit*>, 2> activePlayerUnits;
  std::vector<Unit*> deathWatcherUnits;  // their attacks are notified of every death

  void AddDeathWatcher(Unit& unit) { deathWatcherUnits.push_back(&unit); }
  void UnitCreated(Unit& unit);
  void UnitDestroyed(Unit& unit);
  void UnitRemovedForTeamChange(Unit& unit);
  void UnitAddedForTeamChange(Unit& unit) { UnitCreated(unit); }
};

}  // namespace battle
