// The extension points of a battle: timed effects, spells, special abilities, kingdom bonuses, runes. Rooms above this
// one implement these interfaces, each in one place. No implementation holds the state of a battle, so one set serves
// all battles.
#pragma once

#include <string_view>

#include "battle/simulation/context/game_constants.h"
#include "battle/simulation/names.h"
#include "battle/simulation/units/unit.h"
#include "catalogue/catalogue.h"

struct CardRule;
struct UnitRule;

namespace battle {

// Lays a timed effect on a unit, or refreshes the one it has: each by its own rule. Durations are in milliseconds.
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

  // The effects that a unit has from birth, by the keyword of one of its components. Asked after the component has been
  // built, for Life, Move, Damage, Death and Spawn.
  virtual void AddBuiltEffects(Unit& unit, UnitComponent component, std::string_view keyword) = 0;
};

// The records and behaviours of special units, by the `Special` keyword of their rule.
class ISpecialAbilities {
 public:
  virtual ~ISpecialAbilities() = default;
  // Both come last, and may replace what the other keywords made.
  virtual void CreateUnitSpecialStat(GameSimulationContext& context, UnitStats& stats, const UnitRule& rule) = 0;
  virtual void CreateUnitSpecial(Unit& unit, const UnitRule& rule, UnitStats& stats) = 0;
  virtual IFindTarget* CreateHealerFinder(Unit& unit) = 0;  // for the target keyword HealNearestAlly
};

// The cards that cast a spell, by card id. Playing the stat casts it.
class ISpellCards {
 public:
  virtual ~ISpellCards() = default;
  virtual CardStat* MakeCardStat(GameSimulationContext& context, const CardRule& rule, int playerIndex,
                                 int cardLevel) = 0;  // null: no spell card
};

// The bonus that a player's kingdom gives in the first phase of a battle. Registers itself as a frame handler.
class IKingdomBonus {
 public:
  int remainingBonusTimeMs = 0;

  virtual ~IKingdomBonus() = default;
  virtual void TryAddBonusToUnit(Unit& unit) = 0;  // called for each unit of the player when it is made
  virtual void ExtendKingdomBonus(int extraTimeMilliseconds) = 0;
  virtual void CancelKingdomBonusForTutorial() = 0;
};

class IKingdomBonuses {
 public:
  virtual ~IKingdomBonuses() = default;
  virtual IKingdomBonus* CreateKingdomBonusHandler(GameSimulationContext& context, int kingdomId,
                                                   int playerIndex) = 0;  // an error for an unknown kingdom
};

class IGameRuneImplementation {
 public:
  virtual ~IGameRuneImplementation() = default;
  virtual void InitializeForRune(GameSimulationContext& context, int playerIndex, int runeId, int runeLevel) = 0;
  virtual bool ActivateRune(GameSimulationContext& context, int playerIndex, int runeId,
                            int runeLevel) = 0;  // false: no such rune
};

// A spell through which a player's troops come onto the field for a while.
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
