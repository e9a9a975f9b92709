/*
 * Keeps the harbinger on the move and passes the souls of dead units to the effects that collect
 * them. Each Attack call either continues the current approach or picks a new random destination,
 * and launches no hit itself. Both classes register as death watchers in Initialize and handle
 * deaths in UnitDied. They share the rule in GivesSoul, to which the harbinger adds a maximum
 * distance.
 */
#include "battle/titans/harbinger.h"

#include <vector>

#include "battle/simulation/context/unit_tracker.h"

namespace battle {
namespace {

// In milliseconds. Approaches to troops have no such limit.
constexpr int64_t LongestApproachToBuilding = 2000;

bool GivesSoul(const HarbingerStat& stat, const Unit& collector, const Unit& dead) {
  return !IsBuilding(dead) && (stat.consumeAllySouls || dead.playerIndex() != collector.playerIndex());
}

}  // namespace

void HarbingerAttack::Initialize(Unit& unit) {
  unit.context->unitTracker->AddDeathWatcher(unit);
  harbingerStat = &TitanStatOf<HarbingerStat>(unit);
  soulDrainRadiusEffect = unit.GetUnitEffect<SoulDrainRadiusEffect>();
}

void HarbingerAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  if (!KeepsApproaching(unit, elapsedMilliseconds)) GetRandomApproachTarget(unit);
}

bool HarbingerAttack::KeepsApproaching(Unit& unit, int64_t elapsedMilliseconds) {
  if (!target || !target->Alive) return false;
  currentApproachDuration += elapsedMilliseconds;
  if (IsBuilding(*target) && currentApproachDuration > LongestApproachToBuilding) return false;
  // Coming within the splash radius counts as arrival, so the next destination is chosen.
  if (IsEnemyWithin(unit, unit.numbers.damage.splashRadius, *target)) return false;
  const MovementState state = unit.unitMovement->movementState;
  // Renews the order just in these two states, so that other kinds of movement are not overridden.
  if (state == MovementState::Idle || state == MovementState::FollowingAttackOrders)
    unit.unitMovement->ApproachTarget(unit, target);
  return true;
}

// Prefers troops nearby, then troops within its search radius. Chooses buildings only if there are no troops.
void HarbingerAttack::GetRandomApproachTarget(Unit& unit) {
  std::vector<Unit*> troops, all;
  const auto look = [&](int64_t radius) {
    for (Unit& enemy : EnemiesAround(unit, overlapCircle, radius)) {
      all.push_back(&enemy);
      if (!IsBuilding(enemy)) troops.push_back(&enemy);
    }
  };
  look(harbingerStat->moveTargetSearchRadius);
  if (troops.empty()) {
    // The second look collects everything again. Without clearing, a building found by both would
    // be listed twice and be more likely to be drawn.
    all.clear();
    look(unit.numbers.targetSearchRadius);
  }
  const std::vector<Unit*>& candidates = troops.empty() ? all : troops;
  if (!candidates.empty()) target = candidates[unit.context->randomSystem.genrand_intToN(int(candidates.size()))];
  if (!target) target = &unit.GetDefaultTarget();
  unit.unitMovement->ApproachTarget(unit, target);
  currentApproachDuration = 0;
}

void HarbingerAttack::UnitDied(Unit& unit, Unit& deadUnit) {
  // The unit may lack the effect, so the pointer is tested before its fields are read.
  if (soulDrainRadiusEffect && soulDrainRadiusEffect->collecting && GivesSoul(*harbingerStat, unit, deadUnit) &&
      IsEnemyWithin(unit, soulDrainRadiusEffect->effectRadius, deadUnit))
    soulDrainRadiusEffect->AddSoul(unit, deadUnit);
}

void HarbingerObeliskAttack::Initialize(Unit& unit) {
  unit.context->unitTracker->AddDeathWatcher(unit);
  harbingerSpawnStat = &TitanStatOf<HarbingerSpawnStat>(unit);
  spawnEffect = unit.GetUnitEffect<HarbingerSpawnAndDieEffect>();
}

// Collects souls from the whole field.
void HarbingerObeliskAttack::UnitDied(Unit& unit, Unit& deadUnit) {
  if (spawnEffect && spawnEffect->collecting && GivesSoul(*harbingerSpawnStat, unit, deadUnit))
    spawnEffect->AddSoul(unit, deadUnit);
}

}  // namespace battle
