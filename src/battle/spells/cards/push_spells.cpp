/*
 * Moves units by issuing a short forced movement to each target in every update. The wave shifts
 * its rectangle along the field and pushes what it covers. The gravity spells share one update
 * that works out a pull and a sideways swirl, then leave it to ApplyGravitation to move the unit
 * and to keep an effect on it.
 */
#include "battle/spells/cards/push_spells.h"

#include "battle/simulation/units/unit_movement.h"
#include "battle/spells/effects/soul_effects.h"

// Pushes are renewed every frame and last two frames at half the speed, so they overlap.
namespace battle {

void TidalWaveCard::SimulationUpdate(int64_t elapsedMilliseconds) {
  if (accumulatedMilliseconds >= stats().effectDuration) return End();
  const Vector2Fixed velocity = stats().knockbackVector * stats().speed;
  OverlapRect wave;
  // Worked out from the cast point each time, so rounding errors do not add up over the frames.
  wave.centerPoint = position + velocity * accumulatedMilliseconds;
  wave.width = stats().width;
  wave.height = stats().height;
  wave.shapeRadius = stats().shapeRadius;
  for (Unit& unit : SpellTargets(*context, wave, stats())) {
    const int factor = IsTitan(unit) ? stats().titanKnockbackFactor : stats().knockbackFactor;
    unit.unitMovement->ForceMovement(unit, 2 * elapsedMilliseconds, velocity * factor * 500);
    ShowOn(unit);
  }
}

// The body is in this source file, so a card with another stat type has to be instantiated here as
// well.
template <class StatType>
void GravitySpell<StatType>::SimulationUpdate(int64_t elapsedMilliseconds) {
  const int64_t duration = this->stats().effectDuration;
  const int64_t speed = this->stats().knockbackSpeed;
  if (this->accumulatedMilliseconds > duration) return this->End();
  for (Unit& unit : this->GetInitialTargets()) {
    // Close to the centre, the pull is just fast enough for the unit to arrive in time. Large units move more slowly.
    const Vector2Fixed way = this->position - unit.Position;
    // Compares speeds in thousandths: 6000 away with a duration of 2000 gives 3000, and a speed of
    // 4000 with a radius of 500 gives 8000, so the unit is near. A negative speed never counts as
    // near and therefore always pushes outwards.
    const bool near = Div(way.Length() * 1000, duration) < Div(speed * 1000, unit.RadiusFixed);
    const Vector2Fixed pull = near ? way / duration : way.Normalized() * speed / unit.RadiusFixed;
    // The swirl is at right angles to the pull and grows with the square of the difference. With a
    // magnitude of 5, a pull of (3, 0) gives 2, and (0, 3) * 4 is added, which makes (3, 12).
    const int64_t swirl = Max(0, this->stats().swirlMagnitude - pull.Length());
    ApplyGravitation(unit, pull + Vector2Fixed(-pull.Y, pull.X) * swirl * swirl, elapsedMilliseconds);
  }
}

void GravityWellCard::ApplyGravitation(Unit& unit, Vector2Fixed moveVector, int64_t elapsedMilliseconds) {
  unit.unitMovement->ForceMovement(unit, 2 * elapsedMilliseconds, moveVector / 2000);
  if (VisualizerEffect* marker = GetShownEffect<VisualizerEffect>(unit, UnitEffectId::GravityWell)) {
    // Makes up for the time that passes in this frame. Once the unit is out of range, the marker
    // soon runs out by itself.
    marker->millisecondsTillEffectExpires += elapsedMilliseconds;
    return;
  }
  auto* marker = context->Make<VisualizerEffect>(UnitEffectId::GravityWell);
  marker->millisecondsTillEffectExpires = 2 * elapsedMilliseconds;
  unit.AddIntrinsicEffect(marker);
}

void RepulsionCard::ApplyGravitation(Unit& unit, Vector2Fixed moveVector, int64_t elapsedMilliseconds) {
  if (!IsTitan(unit)) unit.unitMovement->ForceMovement(unit, 2 * elapsedMilliseconds, moveVector / 2000);
  if (auto* repulsion = unit.GetUnitEffect<RepulsionUnitEffect>()) {
    // A new effect lasts just two frames, so it needs this extension to live through a longer
    // tickDuration.
    repulsion->millisecondsTillEffectExpires += elapsedMilliseconds;
    return;
  }
  auto* repulsion = context->Make<RepulsionUnitEffect>();
  repulsion->millisecondsTillEffectExpires = 2 * elapsedMilliseconds;
  repulsion->tickDuration = stats().tickDuration;
  repulsion->damagePerTick = IsTitan(unit) ? stats().titanDamagePerTick : stats().damagePerTick;
  unit.AddEffect(repulsion);
}

}  // namespace battle
