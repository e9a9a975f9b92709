// The numbers of a player's spell cards, read once from the card's rule and shared by all casts. A rule that lacks a
// key, or has a value that no battle could carry out, is refused here.
#pragma once

#include "battle/simulation/cards/card_stat.h"
#include "battle/simulation/units/units_in.h"

namespace battle {

// Values shared by all spells that search for units.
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
  bool requireUnitCenter = Is("requireUnitCenter", false);  // a body that only overlaps the circle does not count
  // Units entering play have no team yet. To reach them, teams and layers restrict nothing.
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

  // Dead units pass, and a cleared canTargetTroops rejects buildings.
  bool IsTargetUnitValid(const Unit& unit) const override;
};

// The units in a shape that a spell reaches, each found as the loop comes to it.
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
