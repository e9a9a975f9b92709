// One unit of a battle; castles and towers are units too. Its numbers and behaviours come from its rule, and effects
// can change both temporarily.
//
// A frame has three passes: in pre-update, the unit steers. In update, it counts down until it enters play, attacks,
// updates its effects and avoids its neighbours. In post-update, it turns and moves.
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

// The components of a unit, each chosen by a keyword of its rule.
enum class UnitComponent { Life, Death, Target, Move, Attack, Damage, Face, Spawn, Special };

// Casts an effect to a certain type; null if it has another type. Final types are compared directly, which is faster
// than dynamic_cast, because effects are queried every frame.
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
  UnitNumbers numbers;  // the values that effects can change; unitStats() has those of the rule
  LifeHandler* unitLife = nullptr;
  IUnitDeath* unitDeath = nullptr;
  IFindTarget* unitTarget = nullptr;
  IUnitMovement* unitMovement = nullptr;
  IUnitAttack* unitAttack = nullptr;
  IUnitDamage* unitDamage = nullptr;  // null if the unit deals no damage
  IUnitFacing* unitFacing = nullptr;
  IUnitVisualizer* unitVisualizer = nullptr;  // null if the unit is not displayed

  Vector2Fixed lastSimulationPosition;  // before this frame's movement
  int64_t lastSimulationRotation = 0;
  int64_t enteringPlayMillisecondsRemaining = 0;
  bool canEnterPlay = false;        // it can walk in on its own
  Unit* currentAttacker = nullptr;  // set while that unit deals damage to this one
  std::vector<IUnitEffect*> unitEffects;
  std::vector<IUnitEffect*> enterPlayEffects;     // these keep the unit out of play
  std::vector<IUnitEffect*> alwaysUpdateEffects;  // updated until the unit is in play

  int playerIndex() const { return owner; }
  int GetUnitNumber() const { return unitIndexNumber; }  // in order of creation, from 1
  UnitStats& unitStats() const { return *stats; }
  const FlagCheck& Foes() const { return stats->targetSearchStat->targetVerificationPredicate; }  // attackable units
  Unit& GetDefaultTarget() const;                                                                 // the enemy castle
  Unit& GetHomeBase() const;

  // Called by the unit factory.
  void Initialize();
  void SetEnteringPlayDelay();
  void RemoveEnteringPlayStatus();

  // Both take effect immediately. AddEffect is ignored unless the unit is alive and in play; an intrinsic effect is
  // always added.
  void AddEffect(IUnitEffect* effect);
  void AddIntrinsicEffect(IUnitEffect* effect);
  void AddEnterPlayEffect(IUnitEffect* effect);
  void AddAlwaysUpdateEffect(IUnitEffect* effect);
  void RemoveEffect(IUnitEffect* effect);
  void RemoveEffects(const std::vector<IUnitEffect*>& effects);

  // The first effect of a type, and all effects of a type.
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

  // A temporary behaviour replaces the current one until it is reverted. Overlapping ones can be reverted in any order.
  void OverwriteAttackVerb(IUnitAttack* newAttack);
  void RevertAttackVerb(IUnitAttack* attack);
  void OverwriteFacingVerb(IUnitFacing* newFacing);
  void RevertFacingVerb(IUnitFacing* facing);

  // The layer in which others find the unit, and which units it avoids.
  void MoveToWispLayer();   // untargetable, and avoids only wisps
  void MoveToInAirLayer();  // found in the air; avoids the same units as before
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

  // Called by the unit's behaviours.
  void HandleDamage(bool isStruck);
  void HandleHealthChange();
  void HandleDeath();     // after it has been marked as dead
  void HandleUnsummon();  // removes it from the field without a death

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

// Converts an entry of the spatial grid or the frame loop to a unit; null if it is something else.
inline Unit* AsUnit(ISpatialObject* object) { return static_cast<Unit*>(object ? object->AsGameUnit() : nullptr); }
inline Unit* AsUnit(ILockstepSimulant* simulant) { return static_cast<Unit*>(simulant->AsGameUnit()); }

inline bool IsBuilding(const Unit& unit) { return unit.unitStats().lifeStat->isBuilding; }
inline bool IsTitan(const Unit& unit) { return unit.unitStats().lifeStat->isTitan; }
inline bool IsTroop(const Unit& unit) { return !IsBuilding(unit) && !IsTitan(unit); }

// Units that frighten others cannot be frightened themselves.
inline bool IsFearless(const Unit& unit) { return dynamic_cast<const FearDamageStat*>(unit.unitStats().damageStat); }

// Casts a stat record to the type that a behaviour expects. This is safe: either both were created by the same keyword
// (unit_builder.cpp), or the type was checked when the stats were created (titans/special_abilities.cpp).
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

// The keywords of a rule must fit together. Behaviours use these to request a record, behaviour or damage of a certain
// type. On a mismatch they raise an error that names the unit and the keyword; this ends the battle, not the program.
[[noreturn]] void RaiseMismatch(const Unit& unit, UnitComponent component);

template <class Needed, class Part>
Needed& Need(const Unit& unit, Part* part, UnitComponent component) {
  if (auto* fitting = dynamic_cast<Needed*>(part)) return *fitting;
  RaiseMismatch(unit, component);
}

}  // namespace battle
