/*
 * Decides which of the units found in a spell's shape are really affected, by unit kind and spell
 * immunity.
 */
#include "battle/spells/cards/spell_stats.h"

#include "battle/simulation/units/life_handler.h"
#include "battle/spells/effects/buff_effects.h"

namespace battle {

bool RadiusSpellCardStat::IsTargetUnitValid(const Unit& unit) const {
  // Units that are still spawning are not Alive but already have health, which tells them from
  // dead ones.
  if (!unit.Alive && !(canTargetSpawningUnits && unit.unitLife->currentLife() != 0)) return false;
  if (!canTargetBuildings && IsBuilding(unit)) return false;
  if (!canTargetTitans && IsTitan(unit)) return false;
  // Titans that are not buildings count as troops here, so they need both flags.
  if (!canTargetTroops && !IsBuilding(unit)) return false;
  return !IsSpellImmune(unit);
}

bool RectSpellCardStat::IsTargetUnitValid(const Unit& unit) const {
  if (!(canTargetBuildings && canTargetTroops) && IsBuilding(unit)) return false;
  if (!canTargetTitans && IsTitan(unit)) return false;
  return !IsSpellImmune(unit);
}

}  // namespace battle
