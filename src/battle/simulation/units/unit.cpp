/*
 * Drives a unit through the simulation, from the setup of its components to its death or
 * unsummoning. In each frame the pre-update prepares movement, the update runs effects and the
 * attack, and the post-update turns and moves the unit. Two flags steer this: Alive is false
 * during an entry delay and after unsummoning, and doAvoidance marks a unit that has entered the
 * field and can fight. Attack and facing can be replaced for a time, with the earlier ones kept on
 * a stack.
 */
#include "battle/simulation/units/unit.h"

#include <stdexcept>
#include <string>
#include <utility>

#include "battle/simulation/combat/damage.h"
#include "battle/simulation/combat/target_search.h"
#include "battle/simulation/combat/unit_attack.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/game_time_frame_handler.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit_facing.h"
#include "battle/simulation/units/unit_movement.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {
namespace {

// To save time, a unit avoids its neighbours only in every fourth frame, and a quarter of the units do so in each
// frame. Titans and pushed units avoid them in every frame.
constexpr int avoidanceTurns = 4;

// The effect is already in the list when EffectAdded runs, so it can find itself among the unit's
// effects.
void Add(std::vector<IUnitEffect*>& effects, IUnitEffect* effect, Unit& unit) {
  effects.push_back(effect);
  effect->EffectAdded(unit);
}

template <class Verb>
void Overwrite(std::vector<Verb*>& overwritten, Verb*& current, Verb* replacement) {
  overwritten.push_back(current);
  current = replacement;
}

// Replacements may end in any order. If B replaces A and C replaces B, ending B only takes it off
// the stack, and ending C then restores A.
template <class Verb>
void Revert(std::vector<Verb*>& overwritten, Verb*& current, Verb* ended) {
  if (ended != current) {
    std::erase(overwritten, ended);
  } else if (!overwritten.empty()) {
    current = overwritten.back();
    overwritten.pop_back();
  }
}

}  // namespace

Unit::Unit(GameSimulationContext& context, UnitStats& stats, int playerIndex, int unitIndexNumber)
    : GameUnit(&context.avoidanceAgentParameters),
      context(&context),
      numbers(stats),
      stats(&stats),
      owner(playerIndex),
      unitIndexNumber(unitIndexNumber) {}

Unit& Unit::GetDefaultTarget() const {
  return *(playerIndex() == 0 ? context->blueCastleUnit : context->redCastleUnit);
}
Unit& Unit::GetHomeBase() const { return *(playerIndex() == 0 ? context->redCastleUnit : context->blueCastleUnit); }

void Unit::Initialize() {
  unitLife->Initialize(*this);
  unitTarget->Initialize(*this);
  unitMovement->Initialize(*this);
  unitAttack->Initialize(*this);
  // Damage is the only component here that may be null.
  if (unitDamage) unitDamage->Initialize(*this);
  unitFacing->Initialize(*this);
  InitializeSpatialObject();
  unitVisualizer = context->unitVisualizerFactory->CreateVisualizer(unitStats().unitId, *this, unitStats().playerIndex);
  AddToSimulation(context);
  context->gameTimeFrameHandler->SetSpawnedUnitSpeed(*this);
  context->kingdomBonusFrameHandlers.at(playerIndex())->TryAddBonusToUnit(*this);
  context->unitTracker->UnitCreated(*this);
}

void Unit::InitializeSpatialObject() {
  RadiusFixed = unitStats().spatialStat->unitRadius;
  MoveToDefaultLayer();
  requiredSearchFlags = ObjectFlags::OnGround | ObjectFlags::InAir;
  if (const LifeStat& life = *unitStats().lifeStat; life.isCastle || life.isTower) {
    MoveToAllLayers();
  } else {
    doAvoidance = false;  // until it has entered the field
    canEnterPlay = true;
  }
}

// Does nothing for a rule without a delay; otherwise the unit is held back until
// RemoveEnteringPlayStatus.
void Unit::SetEnteringPlayDelay() {
  const LifeStat& life = *unitStats().lifeStat;
  if (life.enterPlayfieldMilliseconds < 1) return;
  // Drawing a number advances the random system, so simulations in lockstep must make the same
  // draws in the same order.
  const int64_t offset = life.enterPlayfieldMaxOffset < 1
                             ? 0
                             : context->randomSystem.genrand_intToN(static_cast<int>(life.enterPlayfieldMaxOffset));
  enteringPlayMillisecondsRemaining = life.enterPlayfieldMilliseconds + offset;
  // During the delay the unit carries no team flags, and because Alive is false it neither attacks
  // nor takes damage.
  gameUnitObjectFlags = unitStats().spatialStat->unitObjectFlags & ~ObjectFlags::TeamMask;
  Alive = false;
  if (life.noAvoidanceOnSpawn) {
    gameUnitObjectFlags = ObjectFlags::None;
    avoidanceSearchFlags = ObjectFlags::WispPhase;
  }
}

void Unit::RemoveEnteringPlayStatus() {
  // A unit about to be removed must not be brought back to life by a delay that runs out.
  if (context->lockstepSimulation->SimulantPendingRemoval(this)) return;
  enteringPlayMillisecondsRemaining = 0;
  MoveToDefaultLayer();
  requiredSearchFlags = ObjectFlags::OnGround | ObjectFlags::InAir;
  Alive = true;
  // These effects are dropped without a call to EffectRemoved, so they cannot rely on it to undo
  // anything.
  alwaysUpdateEffects.clear();
}

void Unit::SimulationPreUpdate(int64_t elapsedMilliseconds) {
  if (Alive) {
    // Until it is within the line, the unit walks towards the enemy castle. Setting doAvoidance
    // then opens it to attacks, damage and effects.
    if (!doAvoidance && canEnterPlay) {
      if (Abs(Position.Y) > GameConstants::enableAvoidanceY)
        unitMovement->ApproachTarget(*this, &GetDefaultTarget());
      else
        doAvoidance = true;
    }
    unitMovement->ApplyDesiredMovement(*this);
    unitMovement->PreMove(*this, elapsedMilliseconds);
  }
  GameUnit::SimulationPreUpdate(elapsedMilliseconds);
}

void Unit::SimulationUpdate(int64_t elapsedMilliseconds) {
  if (!enterPlayEffects.empty()) {
    // The entry delay stands still while such effects remain. The countdown starts in the update
    // after the last one ends.
    UpdateEffects(enterPlayEffects, elapsedMilliseconds);
  } else if (enteringPlayMillisecondsRemaining >= 1) {
    enteringPlayMillisecondsRemaining -= elapsedMilliseconds;
    if (enteringPlayMillisecondsRemaining <= 0) RemoveEnteringPlayStatus();
  }
  // Runs before the Alive check, so these effects are updated during the entry delay too.
  UpdateEffects(alwaysUpdateEffects, elapsedMilliseconds);
  if (!Alive) return;
  // A unit that is being pushed does not attack.
  if (doAvoidance && unitMovement->unitSelfControlled()) unitAttack->Attack(*this, elapsedMilliseconds);
  UpdateEffects(unitEffects, elapsedMilliseconds);

  // The result is 0 when the two lowest bits of index and frame agree: unit 5 takes its turn in
  // frames 1, 5 and 9.
  const bool isItsTurn = (unitIndexNumber ^ context->lockstepSimulation->SimulationFrame()) % avoidanceTurns == 0;
  const bool isPushed = !unitMovement->unitSelfControlled();
  if (!isItsTurn && !isPushed && !IsTitan(*this)) return;
  isForcedMovement = isPushed;
  GameUnit::SimulationUpdate(elapsedMilliseconds);
}

// An effect may change the list during its update. If one ends, the next one must still be updated, and if the unit
// dies, all others as well.
void Unit::UpdateEffects(std::vector<IUnitEffect*>& effects, int64_t elapsedMilliseconds) {
  for (size_t i = 0; i < effects.size();) {
    IUnitEffect* effect = effects[i];
    if (effect->UpdateEffect(*this, elapsedMilliseconds)) {
      ++i;
      continue;
    }
    // Erased by value, because the update may have shifted the list. The index stays put, since
    // the next effect moves into this slot.
    std::erase(effects, effect);
    // If the unit died, LeavePlay has already called EffectRemoved for the entries of unitEffects,
    // and a second call would revert their changes twice.
    if (Alive || &effects != &unitEffects) effect->EffectRemoved(*this);
  }
}

void Unit::SimulationPostUpdate(int64_t elapsedMilliseconds) {
  // Stored before this step turns or moves the unit, and also when it is not alive.
  lastSimulationPosition = Position;
  lastSimulationRotation = Rotation;
  if (!Alive) return;
  unitFacing->DoFacing(*this, elapsedMilliseconds, SeekBehavior, Velocity);
  GameUnit::SimulationPostUpdate(elapsedMilliseconds);
  unitMovement->Move(*this, elapsedMilliseconds);
  constexpr int edge = GameConstants::enableAvoidanceY;
  // Each player is held back at one edge only, so units can still walk in from beyond the other.
  if (playerIndex() == 0 && Position.Y > edge) Position.Y = edge - 1;
  if (playerIndex() == 1 && Position.Y < -edge) Position.Y = 1 - edge;
}

uint64_t Unit::ContributeToHash(uint64_t hashValue) {
  // Mixes health into the base hash, so simulations that differ only in health can be told apart.
  return FNVIncrementalHash::CalculateIncrementalHash(unitLife->currentLife(), GameUnit::ContributeToHash(hashValue));
}

void Unit::AddEffect(IUnitEffect* effect) {
  // For a unit outside play the effect is dropped silently and EffectAdded is not called.
  // AddIntrinsicEffect skips this check.
  if (doAvoidance && Alive) AddIntrinsicEffect(effect);
}

void Unit::AddIntrinsicEffect(IUnitEffect* effect) { Add(unitEffects, effect, *this); }
void Unit::AddEnterPlayEffect(IUnitEffect* effect) { Add(enterPlayEffects, effect, *this); }
void Unit::AddAlwaysUpdateEffect(IUnitEffect* effect) { Add(alwaysUpdateEffects, effect, *this); }

void Unit::RemoveEffect(IUnitEffect* effect) {
  // EffectRemoved runs only if the effect was still listed, so removing it again does nothing.
  if (std::erase(unitEffects, effect)) effect->EffectRemoved(*this);
}

void Unit::RemoveEffects(const std::vector<IUnitEffect*>& effects) {
  for (IUnitEffect* effect : effects) RemoveEffect(effect);
}

void Unit::OverwriteAttackVerb(IUnitAttack* newAttack) { Overwrite(overwrittenAttacks, unitAttack, newAttack); }
void Unit::RevertAttackVerb(IUnitAttack* attack) { Revert(overwrittenAttacks, unitAttack, attack); }
void Unit::OverwriteFacingVerb(IUnitFacing* newFacing) { Overwrite(overwrittenFacing, unitFacing, newFacing); }
void Unit::RevertFacingVerb(IUnitFacing* facing) { Revert(overwrittenFacing, unitFacing, facing); }

// Keeps the team flags and, unlike MoveToGround, leaves the avoidance search flags as they are.
void Unit::MoveToInAirLayer() {
  gameUnitObjectFlags = (gameUnitObjectFlags & ObjectFlags::TeamMask) | ObjectFlags::InAir;
}

void Unit::MoveToWispLayer() {
  // Leaves no layer flag set, only the team.
  gameUnitObjectFlags &= ObjectFlags::TeamMask;
  avoidanceSearchFlags = ObjectFlags::WispPhase;
}

void Unit::MoveToGround() {
  gameUnitObjectFlags = (gameUnitObjectFlags & ObjectFlags::TeamMask) | ObjectFlags::OnGround;
  avoidanceSearchFlags = ObjectFlags::OnGround;
}

void Unit::MoveToAllLayers() {
  gameUnitObjectFlags = unitStats().spatialStat->unitObjectFlags | ObjectFlags::LayerMask;
}

void Unit::MoveToDefaultLayer() {
  gameUnitObjectFlags = unitStats().spatialStat->unitObjectFlags;
  avoidanceSearchFlags = unitStats().spatialStat->avoidanceSearchFlags;
}

void Unit::RemoveTeamFlags() { gameUnitObjectFlags &= ObjectFlags::LayerMask; }

void Unit::ChangeUnitTeam(int newTeam) {
  // The tracker must let go of the unit while it still has its old owner. It gets the unit back
  // only if the new team is 0 or 1.
  context->unitTracker->UnitRemovedForTeamChange(*this);
  owner = newTeam;
  RemoveTeamFlags();
  gameUnitObjectFlags |= ObjectFlags::Team(newTeam);
  if (newTeam == 0 || newTeam == 1) context->unitTracker->UnitAddedForTeamChange(*this);
  if (unitVisualizer) unitVisualizer->HandleTeamChange(newTeam);
}

void Unit::HandleDamage(bool isStruck) {
  unitAttack->HandleHealthChange(*this);
  if (unitVisualizer && isStruck) unitVisualizer->HandleDamage();
}

void Unit::HandleHealthChange() {
  if (unitVisualizer) unitVisualizer->HandleHealthChange();
}

void Unit::HandleDeath() {
  // The attacker hears of the kill before LeavePlay ends the victim's effects.
  if (currentAttacker) currentAttacker->unitAttack->KilledEnemy(*currentAttacker, *this);
  LeavePlay(&IUnitVisualizer::HandleDeath);
}

void Unit::HandleUnsummon() {
  // Cleared before LeavePlay ends the effects, so that an UpdateEffects loop still running does
  // not end one again.
  Alive = false;
  RemoveFromSimulation();
  LeavePlay(&IUnitVisualizer::HandleUnspawn);
}

// Ends all effects, but leaves them in the list.
void Unit::LeavePlay(void (IUnitVisualizer::*farewell)()) {
  // The size is read anew in each round because EffectRemoved may change the list. Entries stay
  // because UpdateEffects may be walking the same list.
  for (size_t i = 0; i < unitEffects.size(); ++i) unitEffects[i]->EffectRemoved(*this);
  context->unitTracker->UnitDestroyed(*this);
  // The pointer is cleared before the call, so the farewell happens once and later notifications
  // find no visualizer.
  if (unitVisualizer) (std::exchange(unitVisualizer, nullptr)->*farewell)();
}

void RaiseMismatch(const Unit& unit, UnitComponent component) {
  const UnitComponents& keywords = unit.unitStats().rule->Components;
  // The order must match the UnitComponent enumeration, whose value is the index into this table.
  static constexpr std::pair<const char*, OrNull<std::string> UnitComponents::*> components[] = {
      {"Life", &UnitComponents::Life}, {"Death", &UnitComponents::Death},   {"Target", &UnitComponents::Target},
      {"Move", &UnitComponents::Move}, {"Attack", &UnitComponents::Attack}, {"Damage", &UnitComponents::Damage},
      {"Face", &UnitComponents::Face}, {"Spawn", &UnitComponents::Spawn},   {"Special", &UnitComponents::Special}};
  const auto& [name, keyword] = components[static_cast<int>(component)];
  throw std::logic_error("Unit " + std::to_string(unit.unitStats().unitId) + ": its " + name + " \"" +
                         keywords.*keyword + "\" does not fit its other keywords");
}

}  // namespace battle
