// The values of a player's spell cards, read once from the card's rule and shared by all casts. Raises an error if a
// key is missing or a value is out of range.
#pragma once

#include "battle/simulation/cards/card_stat.h"
#include "battle/simulation/units/units_in.h"

namespace battle {

// The values shared by all spells that search for units.
struct SpellCardStat : CardStat {
  using CardStat::CardStat;
  int effectDuration = Read("effectDuration");
  bool canTargetBuildings = Is("canTargetBuildings");
  bool canTargetTroops = Is("canTargetTroops");
  bool canTargetTitans = Is("canTargetTitans");
  int targetSearchFlags = (Is("canTargetAllies") ? ObjectFlags::Team(playerIndex) : 0) |
                          (Is("canTargetEnemies") ? ObjectFlags::Enemy(playerIndex) : 0) | ObjectFlags::OnGround |
                          (Is("affectsFlyingUnits") ? ObjectFlags::InAir : 0);

  virtual bool IsTargetUnitValid(const Unit& unit) const = 0;
};

struct RadiusSpellCardStat : SpellCardStat {
  using SpellCardStat::SpellCardStat;
  int spellRadius = Read("spellRadius");
  bool requireUnitCenter = Is("requireUnitCenter", false);  // ignores units that only overlap the circle
  // Units that are still entering play have no team, so if they are valid targets, teams and layers are not checked.
  bool canTargetSpawningUnits = Is("canTargetSpawningUnits", false);
  FlagCheck FlagValidityCheck{targetSearchFlags | (Is("affectsWispUnits", false) ? ObjectFlags::WispPhase : 0),
                              canTargetSpawningUnits};
  int effectDisplayDuration = Read("effectDisplayDuration", 0);

  bool IsTargetUnitValid(const Unit& unit) const override;
};

struct RectSpellCardStat : SpellCardStat {
  using SpellCardStat::SpellCardStat;
  int height = Read("rectHeight");
  int width = Read("rectWidth");
  int shapeRadius = int(ISqrtFixed(height * height / 4000 + width * width / 4000));  // half the diagonal
  FlagCheck FlagValidityCheck{targetSearchFlags};

  // Accepts dead units, and rejects buildings if canTargetTroops is false.
  bool IsTargetUnitValid(const Unit& unit) const override;
};

// The valid targets of a spell in a shape. Each one is searched for when the loop reaches it.
template <class Shape, class Stat>
class SpellTargets {
 public:
  SpellTargets(const GameSimulationContext& context, const Shape& shape, const Stat& stats)
      : shape(shape), stats(stats), units(context, this->shape, stats.FlagValidityCheck) {}
  SpellTargets(const SpellTargets&) = delete;

  struct Iterator {
    typename UnitsIn<FlagCheck>::Iterator unit;
    const Stat& stats;

    Iterator(typename UnitsIn<FlagCheck>::Iterator unit, const Stat& stats) : unit(unit), stats(stats) { SkipOthers(); }
    Unit& operator*() const { return *unit; }
    void operator++() {
      ++unit;
      SkipOthers();
    }
    bool operator==(std::nullptr_t) const { return unit == nullptr; }
    void SkipOthers() {
      while (unit != nullptr && !stats.IsTargetUnitValid(*unit)) ++unit;
    }
  };
  Iterator begin() { return {units.begin(), stats}; }
  std::nullptr_t end() const { return nullptr; }

 private:
  Shape shape;
  const Stat& stats;
  UnitsIn<FlagCheck> units;
};

}  // namespace battle
