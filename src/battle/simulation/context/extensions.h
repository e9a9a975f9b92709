// The extension points of a battle: timed effects, spells, special abilities, kingdom bonuses and runes. Each interface
// is implemented by one class in a room above this one. The implementations hold no battle state, so all battles
// share one set.
#pragma once

#include <string_view>

#include "battle/simulation/context/game_constants.h"
#include "battle/simulation/names.h"
#include "battle/simulation/units/unit.h"
#include "catalogue/catalogue.h"

struct CardRule;
struct UnitRule;

namespace battle {

// Applies a timed effect to a unit. If the unit already has that effect, it is refreshed; the rules for that differ by
// effect. Durations are in milliseconds.
class IUnitEffects {
 public:
  virtual ~IUnitEffects() = default;
  virtual void Burn(Unit& victim, int64_t duration, int64_t tickDuration, int64_t damagePerTick) = 0;
  virtual void Corrupt(Unit& victim, int64_t duration, int64_t tickDuration, int64_t damagePerTick,
                       int64_t healingReduced) = 0;
  virtual void DamageOverTime(Unit& victim, UnitEffectId picture, int64_t duration, int64_t tickDuration,
                              int64_t damagePerTick) = 0;
  virtual void Frighten(Unit& victim, int64_t duration) = 0;
  virtual void Freeze(Unit& victim, int64_t duration) = 0;
  virtual void Petrify(Unit& victim, int64_t duration) = 0;
  virtual void PushAtSpawn(Unit& unit, int64_t duration, int knockbackDuration, Vector2Fixed knockbackVector) = 0;
  virtual bool HasSpellImmunity(const Unit& unit) const = 0;

  // Adds the effects that a unit has from the start, as chosen by the keyword of one of its components. Called once
  // each component is built, for Life, Move, Damage, Death and Spawn.
  virtual void AddBuiltEffects(Unit& unit, UnitComponent component, std::string_view keyword) = 0;
};

// Creates the records and behaviours of special units, as chosen by the `Special` keyword of their rule.
class ISpecialAbilities {
 public:
  virtual ~ISpecialAbilities() = default;
  // Both are called last, and may replace what the other keywords created.
  virtual void CreateUnitSpecialStat(GameSimulationContext& context, UnitStats& stats, const UnitRule& rule) = 0;
  virtual void CreateUnitSpecial(Unit& unit, const UnitRule& rule, UnitStats& stats) = 0;
  virtual IFindTarget* CreateHealerFinder(Unit& unit) = 0;  // for the target keyword HealNearestAlly
};

// Creates the stats of spell cards, by card id. Playing such a stat casts the spell.
class ISpellCards {
 public:
  virtual ~ISpellCards() = default;
  virtual CardStat* MakeCardStat(GameSimulationContext& context, const CardRule& rule, int playerIndex,
                                 int cardLevel) = 0;  // null if this is not a spell card
};

// The bonus that a player's kingdom grants in the first phase of a battle. It registers itself as a frame handler.
class IKingdomBonus {
 public:
  int remainingBonusTimeMs = 0;

  virtual ~IKingdomBonus() = default;
  virtual void TryAddBonusToUnit(Unit& unit) = 0;  // called for each new unit of the player
  virtual void ExtendKingdomBonus(int extraTimeMilliseconds) = 0;
  virtual void CancelKingdomBonusForTutorial() = 0;
};

class IKingdomBonuses {
 public:
  virtual ~IKingdomBonuses() = default;
  virtual IKingdomBonus* CreateKingdomBonusHandler(GameSimulationContext& context, int kingdomId,
                                                   int playerIndex) = 0;  // raises an error if the kingdom is unknown
};

class IGameRuneImplementation {
 public:
  virtual ~IGameRuneImplementation() = default;
  virtual void InitializeForRune(GameSimulationContext& context, int playerIndex, int runeId, int runeLevel) = 0;
  virtual bool ActivateRune(GameSimulationContext& context, int playerIndex, int runeId,
                            int runeLevel) = 0;  // false if there is no such rune
};

// A spell that makes a player's troops enter the field at another place for a while.
class ISpawnPortal {
 public:
  virtual ~ISpawnPortal() = default;
  virtual Vector2Fixed PortalPosition() const = 0;
  virtual void AddSpawnedUnit(Unit& unit) = 0;
  virtual void RemovePortal() = 0;
};

struct BattleExtensions {
  IUnitEffects* effects = nullptr;
  ISpecialAbilities* specialAbilities = nullptr;
  ISpellCards* spellCards = nullptr;
  IKingdomBonuses* kingdomBonuses = nullptr;
  IGameRuneImplementation* runes = nullptr;
};

}  // namespace battle
