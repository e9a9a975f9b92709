/*
 * Runs a boulder through phases chosen anew in each update: it waits while falling, lands, rolls,
 * and finally explodes. Damage and pushes are measured from centerPoint, which rolling moves.
 * Landing or pushing can set off the explosion early, and the exploded flag then keeps further
 * units from triggering it again.
 */
#include "battle/spells/cards/boulder.h"

#include "battle/simulation/combat/damage.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit_factory.h"
#include "battle/simulation/units/unit_movement.h"

namespace battle {

void BoulderCard::Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint,
                             const CardStat& cardStat) {
  // Reads the argument and not stats(), because the base class receives the card only below. The
  // cast needs cardStat to be a BoulderCardStat.
  const int spellRadius = static_cast<const BoulderCardStat&>(cardStat).spellRadius;
  centerPoint = context.unitFactory->RestrictSpawnPosition(playerIndex, castPoint, spellRadius / 2);
  RadiusSpell::Initialize(context, playerIndex, centerPoint, cardStat);
}

void BoulderCard::SimulationUpdate(int64_t elapsedMilliseconds) {
  // Both limits use the same clock, so effectDuration includes the fall: with an impactDelay of
  // 500 and an effectDuration of 3000, about 2500 ms remain for rolling.
  if (accumulatedMilliseconds >= stats().effectDuration)
    Explode();
  else if (!falling)
    Roll(elapsedMilliseconds);
  else if (accumulatedMilliseconds >= stats().impactDelay)
    Land();
}

void BoulderCard::Land() {
  falling = false;
  // A unit that sets the boulder off turns the landing into an explosion, which replaces the
  // landing damage.
  for (const Unit& unit : GetInitialTargets(centerPoint))
    if (IsSetOffBy(unit)) return Explode();
  DamageUnitsInRadius(true);
}

void BoulderCard::Roll(int64_t elapsedMilliseconds) {
  centerPoint += stats().moveVector * stats().speed * elapsedMilliseconds;
  KnockbackUnitsInRadius(elapsedMilliseconds);
  accumulatedTickMilliseconds += elapsedMilliseconds;
  if (accumulatedTickMilliseconds < stats().damageTickDuration) return;
  // Keeps the remainder so that ticks stay on time: with ticks of 200 and frames of 66, the fourth
  // frame reaches 264, strikes and carries over 64.
  accumulatedTickMilliseconds -= stats().damageTickDuration;
  DamageUnitsInRadius(false);  // also in the frame of the explosion
}

bool BoulderCard::IsSetOffBy(const Unit& unit) const {
  if (exploded) return false;
  if (IsBuilding(unit))
    return stats().explodeOnBuilding &&
           SpatialPartition::ObjectInRadius(centerPoint, stats().explosionTriggerRadius, &unit);
  return stats().explodeOnTitan && IsTitan(unit) &&
         SpatialPartition::ObjectInRadius(centerPoint, stats().titanTriggerRadius, &unit);
}

// Each push lasts two frames at half the speed, so consecutive pushes overlap.
void BoulderCard::KnockbackUnitsInRadius(int64_t elapsedMilliseconds) {
  for (Unit& unit : GetInitialTargets(centerPoint)) {
    // Buildings are tested before they are skipped, since they can set off the boulder but are not
    // pushed here. The loop goes on after an explosion.
    if (IsSetOffBy(unit)) Explode();
    if (IsBuilding(unit)) continue;
    const int factor = IsTitan(unit) ? stats().titanKnockbackFactor : stats().knockbackFactor;
    unit.unitMovement->ForceMovement(unit, 2 * elapsedMilliseconds,
                                     (unit.Position - centerPoint).Normalized() * stats().speed * factor * 500);
  }
}

void BoulderCard::DamageUnitsInRadius(bool shouldKnockback) {
  for (Unit& unit : GetInitialTargets(centerPoint))
    Strike(unit, AmountByTargetType(unit, stats().damage, stats().damageVsBuilding, stats().damageVsTitan),
           shouldKnockback);
}

void BoulderCard::Explode() {
  exploded = true;
  for (Unit& unit : GetInitialTargets(centerPoint))
    Strike(unit,
           AmountByTargetType(unit, stats().explosionDamage, stats().explosionDamageVsBuilding,
                              stats().explosionDamageVsTitan),
           true);
  End();
}

void BoulderCard::Strike(Unit& unit, int64_t damage, bool shouldKnockback) {
  if (shouldKnockback && IsTroop(unit))
    unit.unitLife->TakeDamageAndKnockback(unit, damage, (unit.Position - centerPoint).Normalized(),
                                          stats().knockbackSpeed, stats().knockbackDuration);
  else
    unit.unitLife->TakeDamage(unit, damage);
}

}  // namespace battle
