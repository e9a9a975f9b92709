/*
 * Slows and freezes units. The cold snap calls Freeze directly, while the blizzard moves its
 * centre in each update and gives the units inside a BlizzardEffect. That effect reads the centre
 * from the card to slow its unit or restore its speed, and it deals damage and freezes the unit if
 * it ends inside the storm.
 */
#include "battle/spells/cards/frost_spells.h"

#include "battle/simulation/units/life_handler.h"
#include "battle/spells/effects/buff_effects.h"
#include "battle/spells/effects/control_effects.h"
#include "battle/spells/field.h"

namespace battle {

// Each freeze adds a separate stun, so the unit cannot move until the last one has ended.
static void Freeze(Unit& unit, int duration) {
  auto* stun = unit.context->Make<SpellStunEffect>(UnitEffectId::Frozen);
  stun->millisecondsTillEffectExpires = duration;
  unit.AddIntrinsicEffect(stun);
  if (unit.unitVisualizer) unit.unitVisualizer->HandleForcedMovement(duration);
}

void ColdsnapCard::ApplyTo(Unit& unit) { Freeze(unit, stats().effectDuration); }

void ColdsnapCard::SimulationUpdate(int64_t) {
  if (accumulatedMilliseconds > stats().effectDuration) End();
}

void BlizzardCard::Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint,
                              const CardStat& cardStat) {
  RadiusSpell::Initialize(context, playerIndex, castPoint, cardStat);
  blizzardCenter = castPoint;
  SetDestination();
}

void BlizzardCard::SetDestination() {
  // Measured from position and not from the moving centre, so the destinations do not drift away
  // with the storm.
  moveDestination = position + OffsetAt(stats().moveRadius, context->randomSystem.genrand_intToN(360));
  moveElapsedMilliseconds = 0;
}

void BlizzardCard::SimulationUpdate(int64_t elapsedMilliseconds) {
  if (accumulatedMilliseconds >= stats().effectDuration) return End();
  moveElapsedMilliseconds += elapsedMilliseconds;
  const bool arrived = SpatialPartition::GetOctileDistance(moveDestination - blizzardCenter) == 0;
  // Arrival means a distance of exactly 0; otherwise the time limit brings the next destination.
  if (arrived || moveElapsedMilliseconds >= stats().maxMoveDuration) SetDestination();
  Wander(elapsedMilliseconds);
  SlowUnitsInRadius();
}

// Turns like a unit does: when crossing north, it takes a full step and may overshoot.
void BlizzardCard::Wander(int64_t elapsedMilliseconds) {
  constexpr int64_t fullTurn = 360000;
  int64_t heading = Vector2Fixed::Heading(blizzardCenter, moveDestination);
  if (heading < 0) heading += fullTurn;
  int64_t turn = heading - moveRotation;
  // Across north the plain difference points the long way round, so its sign is flipped. From
  // 350000 to 10000 it is -340000, which becomes 340000; with a step of 5940 the rotation goes to
  // 355940 and then, past the full turn, to 1880.
  if (Abs(turn) > fullTurn / 2) turn = moveRotation - heading;
  if (Abs(turn) > GameConstants::rotationMillidegreeSlop) {
    const int64_t step = elapsedMilliseconds * stats().turnSpeed / 1000;
    moveRotation += Clamp(turn, -step, step);
    if (moveRotation > fullTurn) moveRotation -= fullTurn;
    if (moveRotation < 0) moveRotation += fullTurn;
  }
  blizzardCenter += Vector2Fixed::Ahead(moveRotation) * (elapsedMilliseconds * stats().speed / 1000);
}

void BlizzardCard::SlowUnitsInRadius() {
  for (Unit& unit : GetInitialTargets(blizzardCenter)) {
    auto* frozen = GetShownEffect<SpellStunEffect>(unit, UnitEffectId::Frozen);
    // A frozen unit is not slowed as well; its freeze starts over for as long as it stays inside.
    if (frozen)
      frozen->millisecondsTillEffectExpires = stats().freezeDuration;
    else if (!unit.GetUnitEffect<BlizzardEffect>())
      unit.AddIntrinsicEffect(context->Make<BlizzardEffect>(*this, stats()));
  }
}

bool BlizzardEffect::InStorm(const Unit& unit) const {
  return SpatialPartition::ObjectInRadius(blizzardCard.blizzardCenter, blizzardStats.spellRadius, &unit);
}

bool BlizzardEffect::UpdateEffect(Unit& unit, int64_t) {
  // The effect ends once the unit is slowed enough or has recovered. The first update is exempt
  // because the accumulated value starts at 0, which would count as recovered.
  if (updatedAtLeaseOnce && (accumulatedMoveSpeedMultiplier >= blizzardStats.maxMoveSpeedMultiplierDecrease ||
                             accumulatedMoveSpeedMultiplier < 1))
    return false;
  updatedAtLeaseOnce = true;
  constexpr int frame = GameConstants::GameFrameTurnLength;
  // Turns a rate per second into one per frame: with frames of 50 ms, 300 becomes 15.
  const int attackSpeed = blizzardStats.attackSpeedMultiplierDecrease * frame / 1000;
  const int moveSpeed = blizzardStats.moveSpeedMultiplierDecrease * frame / 1000;
  if (InStorm(unit))
    Slow(unit, attackSpeed, moveSpeed);
  else if (accumulatedMoveSpeedMultiplier > 0)
    Slow(unit, -attackSpeed, -moveSpeed);
  picture.Tick();
  return true;
}

void BlizzardEffect::Slow(Unit& unit, int attackSpeed, int moveSpeed) {
  accumulatedAttackSpeedMultiplier += attackSpeed;
  accumulatedMoveSpeedMultiplier += moveSpeed;
  ChangeAttackSpeed(unit, -attackSpeed);
  ChangeMoveSpeed(unit, -moveSpeed);
}

void BlizzardEffect::EffectRemoved(Unit& unit) {
  // Slow adds up both amounts, so their negatives give back exactly what was taken.
  Slow(unit, -accumulatedAttackSpeedMultiplier, -accumulatedMoveSpeedMultiplier);
  picture.Close();
  if (!InStorm(unit)) return;
  unit.unitLife->TakeDamage(unit, IsTitan(unit) ? blizzardStats.freezeDamageVsTitans : blizzardStats.freezeDamage);
  // The damage may have killed the unit. Immunity that is set beforehand, as in ArcaneAegisCard,
  // prevents a new freeze here.
  if (unit.Alive && !IsSpellImmune(unit)) Freeze(unit, blizzardStats.freezeDuration);
}

}  // namespace battle
