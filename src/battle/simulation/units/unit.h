// One unit of a battle; castles and towers are units too. Its numbers and behaviours come from its rule, and effects
// can change both for a while.
//
// In each frame a unit steers (pre-update); counts down until it enters play, attacks, updates its effects and avoids
// its neighbours (update); then turns and moves (post-update).
#pragma once

#include <algorithm>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "battle/simulation/context/game_constants.h"
#include "battle/simulation/names.h"
#include "battle/simulation/stats/unit_stats.h"
#include "battle/simulation/units/unit_effect.h"
#include "lockstep/unit/game_unit.h"

namespace battle {

// The behaviours of which a unit is built, each chosen by a keyword of its rule.
enum class UnitComponent { Life, Death, Target, Move, Attack, Damage, Face, Spawn, Special };

// An effect as one of a kind; null if it is none. A final kind needs no search through the bases, and effects are asked
// in every frame.
template <class Effect>
Effect* EffectAs(IUnitEffect* effect) {
  if constexpr (std::is_final_v<Effect>)
    return typeid(*effect) == typeid(Effect) ? static_cast<Effect*>(effect) : nullptr;
  else
    return dynamic_cast<Effect*>(effect);
}

class Unit final : public GameUnit {
 public:
  Unit(GameSimulationContext& context, UnitStats& stats, int playerIndex, int unitIndexNumber);

  GameSimulationContext* context;
  UnitNumbers numbers;  // what effects change; unitStats() is what its rule says
  LifeHandler* unitLife = nullptr;
  IUnitDeath* unitDeath = nullptr;
  IFindTarget* unitTarget = nullptr;
  IUnitMovement* unitMovement = nullptr;
  IUnitAttack* unitAttack = nullptr;
  IUnitDamage* unitDamage = nullptr;  // null for a unit that does no damage
  IUnitFacing* unitFacing = nullptr;
  IUnitVisualizer* unitVisualizer = nullptr;  // null without a picture

  Vector2Fixed lastSimulationPosition;  // before this frame's movement
  int64_t lastSimulationRotation = 0;
  int64_t enteringPlayMillisecondsRemaining = 0;
  bool canEnterPlay = false;        // may walk in on its own
  Unit* currentAttacker = nullptr;  // while that one's damage is being dealt
  std::vector<IUnitEffect*> unitEffects;
  std::vector<IUnitEffect*> enterPlayEffects;     // hold the unit out of play
  std::vector<IUnitEffect*> alwaysUpdateEffects;  // until it is in play

  int playerIndex() const { return owner; }
  int GetUnitNumber() const { return unitIndexNumber; }  // in the order of creation, from 1
  UnitStats& unitStats() const { return *stats; }
  const FlagCheck& Foes() const { return stats->targetSearchStat->targetVerificationPredicate; }  // units it can hit
  Unit& GetDefaultTarget() const;                                                                 // the enemy castle
  Unit& GetHomeBase() const;

  // Setting up, by the unit factory.
  void Initialize();
  void SetEnteringPlayDelay();
  void RemoveEnteringPlayStatus();

  // Only a living unit in play takes an effect with AddEffect; an intrinsic one always stays. Both come into force at
  // once.
  void AddEffect(IUnitEffect* effect);
  void AddIntrinsicEffect(IUnitEffect* effect);
  void AddEnterPlayEffect(IUnitEffect* effect);
  void AddAlwaysUpdateEffect(IUnitEffect* effect);
  void RemoveEffect(IUnitEffect* effect);
  void RemoveEffects(const std::vector<IUnitEffect*>& effects);

  // The first effect of a kind, and all of them.
  template <class Effect>
  Effect* GetUnitEffect() const {
    for (IUnitEffect* effect : unitEffects)
      if (auto* match = EffectAs<Effect>(effect)) return match;
    return nullptr;
  }
  template <class Effect>
  std::vector<Effect*> GetUnitEffects() const {
    std::vector<Effect*> found;
    for (IUnitEffect* effect : unitEffects)
      if (auto* match = EffectAs<Effect>(effect)) found.push_back(match);
    return found;
  }

  // A temporary behaviour takes the place of the current one until it is reverted. They may end in any order.
  void OverwriteAttackVerb(IUnitAttack* newAttack);
  void RevertAttackVerb(IUnitAttack* attack);
  void OverwriteFacingVerb(IUnitFacing* newFacing);
  void RevertFacingVerb(IUnitFacing* facing);

  // Where others find the unit, and which units it avoids.
  void MoveToWispLayer();   // not to be found, and avoiding wisps alone
  void MoveToInAirLayer();  // found in the air, avoiding as before
  void MoveToGround();
  void MoveToAllLayers();
  void MoveToDefaultLayer();
  void RemoveTeamFlags();
  void ChangeUnitTeam(int newTeam);

  void AddDamageMultiplier(int64_t multiplier) { currentDamageDealtMultiplier += multiplier; }
  void SubtractDamageMultiplier(int64_t multiplier) { currentDamageDealtMultiplier -= multiplier; }
  int64_t AdjustDamageDealt(int64_t damage) const {
    return currentDamageDealtMultiplier == 1000 ? damage : damage * currentDamageDealtMultiplier / 1000;
  }

  void SetAvoidancePriority(int priority) { AvoidancePriority = priority; }
  void SetFacingParameters(int turnSpeed) { TurnSpeed = turnSpeed; }

  // Called by its behaviours.
  void HandleDamage();
  void HandleHealthChange();
  void HandleDeath();     // it has been marked dead
  void HandleUnsummon();  // taken off the field without dying

  void SimulationPreUpdate(int64_t elapsedMilliseconds) override;
  void SimulationUpdate(int64_t elapsedMilliseconds) override;
  void SimulationPostUpdate(int64_t elapsedMilliseconds) override;
  uint64_t ContributeToHash(uint64_t hashValue) override;

 private:
  void InitializeSpatialObject();
  void UpdateEffects(std::vector<IUnitEffect*>& effects, int64_t elapsedMilliseconds);
  void LeavePlay(void (IUnitVisualizer::*farewell)());

  UnitStats* stats;
  int owner;
  int unitIndexNumber;
  int64_t currentDamageDealtMultiplier = 1000;
  std::vector<IUnitAttack*> overwrittenAttacks;
  std::vector<IUnitFacing*> overwrittenFacing;
};

// An entry of the grid or the frame loop as a unit; null for anything else.
inline Unit* AsUnit(ISpatialObject* object) { return static_cast<Unit*>(object ? object->AsGameUnit() : nullptr); }
inline Unit* AsUnit(ILockstepSimulant* simulant) { return static_cast<Unit*>(simulant->AsGameUnit()); }

inline bool IsBuilding(const Unit& unit) { return unit.unitStats().lifeStat->isBuilding; }
inline bool IsTitan(const Unit& unit) { return unit.unitStats().lifeStat->isTitan; }
inline bool IsTroop(const Unit& unit) { return !IsBuilding(unit) && !IsTitan(unit); }

// A unit that frightens others is never frightened itself.
inline bool IsFearless(const Unit& unit) { return dynamic_cast<const FearDamageStat*>(unit.unitStats().damageStat); }

// A record as the kind that a behaviour reads. The same keyword has made both (unit_builder.cpp), or they were seen to
// fit when the stats were made (titans/special_abilities.cpp).
template <class Stat>
const Stat& AttackStatOf(const Unit& unit) {
  return static_cast<const Stat&>(*unit.unitStats().attackStat);
}
template <class Stat>
const Stat& DamageStatOf(const Unit& unit) {
  return static_cast<const Stat&>(*unit.unitStats().damageStat);
}
template <class Stat>
const Stat& TargetSearchStatOf(const Unit& unit) {
  return static_cast<const Stat&>(*unit.unitStats().targetSearchStat);
}
template <class Stat>
const Stat& DeathStatOf(const Unit& unit) {
  return static_cast<const Stat&>(*unit.unitStats().deathStat);
}
template <class Stat>
const Stat& TitanStatOf(const Unit& unit) {
  return static_cast<const Stat&>(*unit.unitStats().titanStat);
}

// The keywords of a rule must fit together. Where a behaviour needs a record, verb or damage of a certain kind, it asks
// with these: a misfit is an error that names the unit and the keyword, and ends the battle, not the program.
[[noreturn]] void RaiseMisfit(const Unit& unit, UnitComponent component);

template <class Needed, class Part>
Needed& Need(const Unit& unit, Part* part, UnitComponent component) {
  if (auto* fitting = dynamic_cast<Needed*>(part)) return *fitting;
  RaiseMisfit(unit, component);
}

}  // namespace battle
