/*
 * Strikes single targets and, when its cooldown is over, heals allies in a circle and then damages
 * enemies within the same radius. Approach picks currentAttackIndex, and the later hooks branch on
 * it. The heal is one attack in two stages: ReachedHit switches Heal to Pulse, and both stages are
 * timed by one running clock. The martyr is lifted and immobilised for that time, and Land undoes
 * this at the end or on interruption.
 */
#include "battle/titans/martyr.h"

#include "battle/spells/effects/timed_effect.h"

namespace battle {
namespace {

// Passed only to the visual effect. The healing itself does not use it.
constexpr int64_t HealEffectDuration = 2000;

}  // namespace

void MartyrAttack::Initialize(Unit& unit) {
  martyrStat = &TitanStatOf<MartyrStat>(unit);
  healCooldownRemaining = martyrStat->healCooldownDuration;
}

void MartyrAttack::Attack(Unit& unit, int64_t elapsedMilliseconds) {
  healCooldownRemaining -= elapsedMilliseconds;
  SpecialAttack::Attack(unit, elapsedMilliseconds);
}

void MartyrAttack::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  if (!HasTarget()) return SearchTarget(unit);
  // A ready heal needs a target, but not one in range.
  if (healCooldownRemaining <= 0 && unit.unitMovement->Stop(unit)) {
    unit.MoveToInAirLayer();
    unit.unitMovement->SetImmobilized(unit);
    currentAttackIndex = Heal;
    Start(unit, elapsedMilliseconds);
    // The cooldown counts from the start of the heal, so an interrupted heal has used it up.
    healCooldownRemaining = martyrStat->healCooldownDuration;
  } else if (!TargetWithin(unit, Range(unit))) {
    SearchOptionalTarget(unit);
  } else if (unit.unitMovement->Stop(unit)) {
    currentAttackIndex = IsTroop(*currentTarget) ? StrikeTroop : StrikeBuildingOrTitan;
    Start(unit, elapsedMilliseconds);
  }
}

void MartyrAttack::AttackStarted(Unit& unit) { ShowAttackStarted(unit, currentAttackIndex, currentTarget); }

bool MartyrAttack::ReachedHit(Unit& unit, int64_t elapsedMilliseconds) {
  switch (currentAttackIndex) {
    case Heal:
      if (currentAttackElapsedMilliseconds >= martyrStat->healWindupDuration) {
        ShowAttackHitTarget(unit, Heal, currentTarget);
        HealUnitsInRadius(unit);
        // Changing the index makes the heal happen once. Returning false lets the attack go on to
        // the pulse: windups of 1000 and 500 heal at 1000 and pulse at 1500.
        currentAttackIndex = Pulse;
      }
      return false;
    case Pulse:
      return currentAttackElapsedMilliseconds >= martyrStat->healWindupDuration + martyrStat->healDamageWindupDuration;
    default:
      return SpecialAttack::ReachedHit(unit, elapsedMilliseconds);
  }
}

void MartyrAttack::HealUnitsInRadius(Unit& unit) {
  const FlagCheck isAlly{ObjectFlags::Team(unit.playerIndex()) | ObjectFlags::OnGround | ObjectFlags::InAir};
  for (Unit& ally : UnitsAround(unit, overlapCircle, martyrStat->healRadius, isAlly)) {
    if (IsBuilding(ally)) continue;
    ally.unitLife->HealDamagePercent(ally, martyrStat->healMultiplier, martyrStat->maxMillihealthHealed);
    // The martyr is not left out of the healing, only out of the visual effect.
    if (&ally != &unit) ShowVisualizerEffect(ally, UnitEffectId::MartyrHeal, HealEffectDuration);
  }
}

void MartyrAttack::AttackLaunched(Unit& unit) {
  switch (currentAttackIndex) {
    case StrikeBuildingOrTitan:
      SimpleDamage::ApplyDamageBasedOnTargetType(unit, *currentTarget);
      break;
    case StrikeTroop:
      unit.unitDamage->ApplyDamage(StrikeTroop, unit, currentTarget);
      break;
    case Pulse:
      for (Unit& enemy : EnemiesAround(unit, overlapCircle, martyrStat->healRadius))
        SimpleDamage::ApplyDamageBasedOnTargetType(unit, enemy);
      break;
  }
  ShowAttackHitTarget(unit, currentAttackIndex, currentTarget);
}

bool MartyrAttack::ReachedEnd(Unit& unit, int64_t elapsedMilliseconds) {
  // healTotalDuration counts from the start of the heal, so it has to cover both windups.
  return currentAttackIndex == Pulse ? currentAttackElapsedMilliseconds >= martyrStat->healTotalDuration
                                     : SpecialAttack::ReachedEnd(unit, elapsedMilliseconds);
}

void MartyrAttack::AttackFinished(Unit& unit) {
  // Strikes do not lift the martyr, so they leave nothing to undo.
  if (currentAttackIndex == Pulse) Land(unit);
}

// Lands even if the martyr is stunned. The stun that caused the interruption immobilises it again afterwards.
void MartyrAttack::InterruptAttacks(Unit& unit) {
  SpecialAttack::InterruptAttacks(unit);
  Land(unit);
}

void MartyrAttack::AttackInterrupted(Unit& unit) { ShowAttackInterrupted(unit, currentAttackIndex); }

void MartyrAttack::Land(Unit& unit) {
  unit.unitMovement->CancelImmobilized(unit);
  unit.MoveToDefaultLayer();
}

}  // namespace battle
