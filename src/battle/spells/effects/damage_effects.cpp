/*
 * Turns elapsed time into lost health, frame by frame. Tick effects collect milliseconds until a
 * tick is due and keep the remainder, while DecayEffect and WallDecayEffect remove an amount
 * proportional to each frame. The radius effects hit the enemies around their unit, and
 * DamageAndDecayEffect also makes its own unit pay for them.
 */
#include "battle/spells/effects/damage_effects.h"

#include "battle/simulation/combat/damage.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit_death.h"
#include "battle/simulation/units/units_in.h"
#include "battle/spells/effects/buff_effects.h"

namespace battle {

bool DamagePerTickEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  // With a tickDuration of 500, a frame of 1200 ms causes one tick and keeps 700, so the next
  // frame ticks again. The time limit is checked afterwards, so a tick that is due in the last
  // frame still counts.
  accumulatedTickMilliseconds += elapsedMilliseconds;
  if (accumulatedTickMilliseconds >= tickDuration) {
    unit.unitLife->TakeDamage(unit, damagePerTick);
    accumulatedTickMilliseconds -= tickDuration;
  }
  return TimeLimitedEffect::UpdateEffect(unit, elapsedMilliseconds);
}

bool DamageOverTimeUnitEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  // Avoids an endless loop below.
  if (tickDuration < 1) return DamagePerTickEffect::UpdateEffect(unit, elapsedMilliseconds);
  accumulatedTickMilliseconds += elapsedMilliseconds;
  // Here the same 1200 ms cause two ticks and leave 200.
  for (; accumulatedTickMilliseconds >= tickDuration; accumulatedTickMilliseconds -= tickDuration)
    unit.unitLife->TakeDamage(unit, damagePerTick);
  return TimeLimitedEffect::UpdateEffect(unit, elapsedMilliseconds);
}

void CorruptRadiusEffect::TargetTickUpdateInRadius(Unit& target) {
  target.unitLife->TakeDamage(target, damagePerTick);
  // Twice the tick interval keeps the marker alive until the next tick can renew it.
  ShowVisualizerEffect(target, UnitEffectId::CorruptDamage, 2 * tickDuration);
}

// Only builds the aura; the caller has to add it to the unit.
CorruptRadiusEffect* MakeCorruptRadiusEffect(Unit& unit, int64_t radius, int64_t tickDuration, int64_t damagePerTick) {
  auto* aura = unit.context->Make<CorruptRadiusEffect>();
  aura->effectRadius = radius;
  aura->tickDuration = tickDuration;
  aura->damagePerTick = damagePerTick;
  aura->FlagValidityCheck = unit.Foes();
  aura->UnitValidityCheck = [](const Unit& target) { return target.Alive && !IsBuilding(target); };
  return aura;
}

// The unit may die during a tick, but the remaining enemies are still damaged.
bool DamageAndDecayEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  accumulatedTickMilliseconds += elapsedMilliseconds;
  if (accumulatedTickMilliseconds < stat.tickDuration) return true;
  accumulatedTickMilliseconds -= stat.tickDuration;

  // With a decayPerTick of 10 and a decayPerTickTitan of 40, hitting two troops and a titan costs
  // the unit 60. Skipped targets cost nothing.
  for (Unit& target : EnemiesAround(unit, overlapCircle, unit.numbers.damage.splashRadius)) {
    if (IsSpellImmune(target) || IsBuilding(target)) continue;
    SimpleDamage::ApplyDamageBasedOnTargetType(unit, target);
    unit.unitLife->TakeUnresistableDamage(unit, IsTitan(target) ? stat.decayPerTickTitan : stat.decayPerTick);
    SlowMovement(target, stat.slowDuration, stat.moveSpeedMultiplierDecrease);
  }
  return true;
}

// The cast gives null if the unit has another kind of life stat, and UpdateEffect then does
// nothing.
void DecayEffect::EffectAdded(Unit& unit) { stat = dynamic_cast<const DecayingLifeStat*>(unit.unitStats().lifeStat); }

bool DecayEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  if (!stat) return true;
  // At 20000 millihealth per second, a frame of 50 ms removes 1000. A protection multiplier of 300
  // turns that into 300.
  int64_t damage = elapsedMilliseconds * stat->millihealthRemovedPerSecond / 1000;
  // Battles are balanced with this: under a protection spell, its multiplier is the share of the decay that remains,
  // not the share that is prevented.
  if (const auto* protection = unit.GetUnitEffect<ProtectionUnitSpellEffect>())
    damage = damage * protection->damageTakenMultiplierDecrease / 1000;
  unit.unitLife->Crumble(unit, damage);
  return true;
}

void WallDecayEffect::EffectAdded(Unit& unit) {
  friends = ObjectFlags::Team(unit.playerIndex()) | ObjectFlags::OnGround;
}

bool WallDecayEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  // With a decay of 2000 and a multiplier of 500, each counted unit adds 1000 per second. Three of
  // them raise the rate to 5000, so a frame of 50 ms removes 250.
  const int64_t decay = stat.millihealthRemovedPerSecond, forEach = decay * stat.friendlyDecayMultiplier / 1000;
  const bool castleIsNorth = unit.GetHomeBase().Position.Y > 0;
  const bool isBreached = !(unit.objectFlags() & ObjectFlags::TeamMask);
  static constexpr FlagCheck anybody = ObjectFlags::TeamMask | ObjectFlags::OnGround;
  int64_t count = 0;
  for (const Unit& other : UnitsAround(unit, overlapCircle, stat.friendlyDecayRadius, isBreached ? anybody : friends)) {
    // With the castle at Y = 50 and the wall at 10, a unit at 12 counts, but one at 10 or 8 does
    // not.
    const bool hides = castleIsNorth ? other.Position.Y > unit.Position.Y : other.Position.Y < unit.Position.Y;
    count += !IsBuilding(other) && (isBreached || hides);
  }
  unit.unitLife->Crumble(unit, elapsedMilliseconds * (decay + forEach * count) / 1000);
  return true;
}

bool DieAfterDelayUnitEffect::UpdateEffect(Unit& unit, int64_t elapsedMilliseconds) {
  // The base update returns false once the delay is over.
  if (TimeLimitedEffect::UpdateEffect(unit, elapsedMilliseconds)) return true;
  unit.unitDeath->HandleDeath(unit);
  return false;
}

}  // namespace battle
