/*
 * Runs one timed cycle of search, wind-up and finish for three modes: a volley when open, the
 * closing, and the reopening. Attack advances the cycle with the times of the current attackMode.
 * HandleHealthChange breaks into it to close the building and restarts defenseCooldownRemaining;
 * once that has run out, the search phase starts the reopening. The damage divisor is added when
 * closing takes effect and subtracted when reopening does, so the two have to stay paired.
 */
#include "battle/titans/anti_air_building.h"

#include <vector>

namespace battle {

void AntiAirBuildingAttack::Initialize(Unit& unit) {
  antiAirBuildingStat = &TitanStatOf<AntiAirBuildingStat>(unit);
  isTargetFlying = {ObjectFlags::InAir | ObjectFlags::Enemy(unit.playerIndex())};
}

void AntiAirBuildingAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  if (defenseCooldownRemaining > 0) defenseCooldownRemaining -= elapsedMilliseconds;
  const UnitNumbers::Attack& own = unit.numbers.attacks[attackMode];
  switch (currentAttackPhase) {
    case AttackPhase::StartTargetSearch:
      if (!IsHeldNow(unit)) StartAttackIfTargetsInRange(unit);
      break;
    case AttackPhase::StartingAttack:
      currentAttackElapsedMilliseconds += elapsedMilliseconds;
      if (currentAttackElapsedMilliseconds < own.untilDamage) break;
      // The elapsed time is not reset here, so duration includes the wind-up: with untilDamage 400
      // and duration 1000, the finish follows 600 ms after the launch.
      AttackLaunched(unit);
      currentAttackPhase = AttackPhase::FinishingAttack;
      break;
    case AttackPhase::FinishingAttack:
      currentAttackElapsedMilliseconds += elapsedMilliseconds;
      if (currentAttackElapsedMilliseconds < own.duration) break;
      AttackFinished(unit);
      currentAttackPhase = AttackPhase::StartTargetSearch;
      currentAttackElapsedMilliseconds = 0;
      break;
    default:
      break;
  }
}

void AntiAirBuildingAttack::StartAttackIfTargetsInRange(Unit& unit) {
  if (attackMode == Open) {
    for (Unit& flyer : UnitsAround(unit, overlapCircle, unit.numbers.attacks[Open].range, isTargetFlying)) {
      currentTarget = &flyer;
      currentAttackElapsedMilliseconds = 0;
      currentAttackPhase = AttackPhase::StartingAttack;
      break;
    }
  } else if (attackMode == Shut) {
    if (defenseCooldownRemaining > 0) {
      // Goes straight to the finishing phase, because passing through AttackLaunched again would
      // add the damage divisor a second time.
      currentAttackElapsedMilliseconds = unit.numbers.attack.duration;
      currentAttackPhase = AttackPhase::FinishingAttack;
    } else {
      ChangeMode(unit, Reopening);
    }
  }
}

void AntiAirBuildingAttack::ChangeMode(Unit& unit, AttackMode mode) {
  attackMode = mode;
  currentAttackElapsedMilliseconds = 0;
  currentAttackPhase = AttackPhase::StartingAttack;
  if (unit.unitVisualizer) unit.unitVisualizer->SetAnimationMode(mode);
}

void AntiAirBuildingAttack::HandleHealthChange(Unit& unit) {
  if (!unit.currentAttacker || isTargetFlying(unit.currentAttacker->objectFlags())) return;
  if (attackMode == Open) {
    // Must precede ChangeMode, which overwrites the mode and phase that AttackInterrupted reads.
    InterruptAttacks(unit);
    ChangeMode(unit, Shut);
  }
  // A hit during reopening also restarts the cooldown, but does not stop the reopening.
  defenseCooldownRemaining = antiAirBuildingStat->defenseCooldownDuration;
}

void AntiAirBuildingAttack::AttackLaunched(Unit& unit) {
  if (attackMode == Open) LaunchMissiles(unit);
  ChangeDamageTaken(unit);
  if (currentTarget) ShowAttackHitTarget(unit, attackMode, currentTarget);
}

void AntiAirBuildingAttack::ChangeDamageTaken(Unit& unit) {
  if (attackMode == Shut) unit.unitLife->AddDamageDivisor(antiAirBuildingStat->damageTakenMultiplierDecrease);
  if (attackMode == Reopening) unit.unitLife->SubtractDamageDivisor(antiAirBuildingStat->damageTakenMultiplierDecrease);
}

// Distributes the missiles over all flyers in range.
void AntiAirBuildingAttack::LaunchMissiles(Unit& unit) {
  std::vector<Unit*> flyers;
  for (Unit& flyer : UnitsAround(unit, overlapCircle, unit.numbers.attacks[Open].range, isTargetFlying)) {
    if (int(flyers.size()) >= antiAirBuildingStat->missileCount) break;
    flyers.push_back(&flyer);
  }
  if (flyers.empty()) return;
  // With 5 missiles and 3 flyers, the flyers get 2, 2 and 1. The early return for an empty list
  // keeps the modulo from dividing by zero.
  for (int i = 0; i < antiAirBuildingStat->missileCount; ++i) {
    Unit& flyer = *flyers[i % flyers.size()];
    Shoot(unit, 0, flyer);
    ShowAttackHitTarget(unit, Open, &flyer);
  }
}

void AntiAirBuildingAttack::AttackFinished(Unit&) {
  if (attackMode == Reopening) attackMode = Open;
}

// If the building was closing or reopening, that is complete.
void AntiAirBuildingAttack::AttackInterrupted(Unit& unit) {
  ShowAttackInterrupted(unit, attackMode);
  // After the wind-up, AttackLaunched has already changed the divisor, so it is changed here just
  // for an interrupted wind-up. This has to happen before AttackFinished turns Reopening into
  // Open, for which ChangeDamageTaken does nothing.
  if (currentAttackPhase == AttackPhase::StartingAttack) ChangeDamageTaken(unit);
  AttackFinished(unit);
}

}  // namespace battle
