/*
 * Puts timed and built-in effects on units when hits, spawns or unit stats call for them. The
 * methods for hits first look for an effect of the same kind on the victim and either refresh it
 * or add a new one; how they refresh differs from method to method. AddBuiltEffects instead reads
 * a unit's stats and a keyword and attaches the matching behaviour. New effects are made through
 * the unit's context and then handed to the unit.
 */
#include "battle/spells/unit_effects.h"

#include <algorithm>

#include "battle/simulation/context/game_simulation_context.h"
#include "battle/spells/effects/buff_effects.h"
#include "battle/spells/effects/control_effects.h"
#include "battle/spells/effects/damage_effects.h"
#include "battle/spells/effects/movement_effects.h"
#include "battle/spells/effects/spawner_effects.h"
#include "battle/spells/effects/trigger_effects.h"

namespace battle {

// Burns do not stack. The longer remaining time and the higher damage are kept separately: 3000 ms
// left at 40 damage, hit by 2000 ms at 60, becomes 3000 ms at 60. The tick duration of the first
// burn stays.
void UnitEffects::Burn(Unit& victim, int64_t duration, int64_t tickDuration, int64_t damagePerTick) {
  if (auto* burning = victim.GetUnitEffect<BurningUnitEffect>()) {
    burning->millisecondsTillEffectExpires = std::max(burning->millisecondsTillEffectExpires, duration);
    burning->damagePerTick = std::max(burning->damagePerTick, damagePerTick);
    return;
  }
  auto* burning = victim.context->Make<BurningUnitEffect>();
  burning->millisecondsTillEffectExpires = duration;
  burning->tickDuration = tickDuration;
  burning->damagePerTick = damagePerTick;
  victim.AddEffect(burning);
}

void UnitEffects::Corrupt(Unit& victim, int64_t duration, int64_t tickDuration, int64_t damagePerTick,
                          int64_t healingReduced) {
  if (auto* corrupted = victim.GetUnitEffect<CorruptedUnitEffect>()) {
    // Only the time can be extended. Damage, tick duration and healing reduction stay as the first
    // hit set them, even if the new hit has other values.
    corrupted->millisecondsTillEffectExpires = std::max(corrupted->millisecondsTillEffectExpires, duration);
    return;
  }
  auto* corrupted = victim.context->Make<CorruptedUnitEffect>();
  corrupted->millisecondsTillEffectExpires = duration;
  corrupted->tickDuration = tickDuration;
  corrupted->damagePerTick = damagePerTick;
  corrupted->millimultiplierHealingReduced = healingReduced;
  victim.AddEffect(corrupted);
}

// Each hit adds a separate effect.
void UnitEffects::DamageOverTime(Unit& victim, UnitEffectId picture, int64_t duration, int64_t tickDuration,
                                 int64_t damagePerTick) {
  auto* effect = victim.context->Make<DamageOverTimeUnitEffect>(picture);
  effect->millisecondsTillEffectExpires = duration;
  effect->tickDuration = tickDuration;
  effect->damagePerTick = damagePerTick;
  victim.AddEffect(effect);
}

// The effect's own stop duration is added to the requested time, so 2000 with a stop of 500 lasts
// 2500. A new fright replaces the remaining time, even with a shorter one.
void UnitEffects::Frighten(Unit& victim, int64_t duration) {
  if (auto* fear = victim.GetUnitEffect<FearEffect>()) {
    fear->millisecondsTillEffectExpires = duration + fear->stopDuration;
    return;
  }
  auto* fear = victim.context->Make<FearEffect>();
  fear->millisecondsTillEffectExpires = duration + fear->stopDuration;
  victim.AddEffect(fear);
}

// Shared by Freeze and Petrify, which differ in the stun they pass as `present`. If there is one,
// its id is kept and `id` is ignored; null means a new stun is made.
static void Stun(Unit& victim, StunEffect* present, UnitEffectId id, int64_t duration) {
  if (present) {
    present->millisecondsTillEffectExpires = duration;
  } else {
    auto* stun = victim.context->Make<StunEffect>(id);
    stun->millisecondsTillEffectExpires = duration;
    victim.AddEffect(stun);
  }
  // Runs for a refreshed stun too, so that the display follows the new duration. A unit may have
  // no visualizer.
  if (victim.unitVisualizer) victim.unitVisualizer->HandleForcedMovement(duration);
}

// Reuses any existing stun, including those of spells. Its remaining time is replaced, even by a shorter one.
void UnitEffects::Freeze(Unit& victim, int64_t duration) {
  Stun(victim, victim.GetUnitEffect<StunEffect>(), UnitEffectId::Frozen, duration);
}

// Looks for a stun with its own id only, so a frozen unit gets a second, separate stun. The
// reverse does not hold: Freeze reuses a petrification and leaves its id as it is.
void UnitEffects::Petrify(Unit& victim, int64_t duration) {
  StunEffect* petrified = nullptr;
  for (StunEffect* stun : victim.GetUnitEffects<StunEffect>())
    if (stun->effectId == UnitEffectId::Petrify) petrified = stun;
  Stun(victim, petrified, UnitEffectId::Petrify, duration);
}

// The first duration limits the effect itself, the second the knockback that it causes.
void UnitEffects::PushAtSpawn(Unit& unit, int64_t duration, int knockbackDuration, Vector2Fixed knockbackVector) {
  auto* push = unit.context->Make<KnockbackOnSpawnEffect>();
  push->millisecondsTillEffectExpires = duration;
  push->knockbackDuration = knockbackDuration;
  push->knockbackMovementVector = knockbackVector;
  unit.AddIntrinsicEffect(push);
}

// The pointer to the effect converts to true if there is one.
bool UnitEffects::HasSpellImmunity(const Unit& unit) const { return unit.GetUnitEffect<SpellImmunityEffect>(); }

// Takes radius, tick duration and damage from the unit's damage stats, which must be of the
// corrupting kind.
static CorruptRadiusEffect* MakeCorruptRadius(Unit& unit) {
  const auto& damage = Need<CorruptedDamageStat>(unit, unit.unitStats().damageStat, UnitComponent::Damage);
  return MakeCorruptRadiusEffect(unit, damage.corruptedDamageRadius, damage.corruptedTickDuration,
                                 damage.corruptedDamagePerTick);
}

static DamageAndDecayEffect* MakeDamageAndDecay(Unit& unit) {
  return unit.context->Make<DamageAndDecayEffect>(
      Need<const DamageAndDecayStat>(unit, unit.unitStats().damageStat, UnitComponent::Damage));
}

// The component decides which group of keywords applies, so the same word can mean different
// things: "Decay" adds one effect for Life but two for Damage. An unknown keyword adds nothing.
// Most effects need a special class of stats, so keyword and stats class have to be chosen
// together.
void UnitEffects::AddBuiltEffects(Unit& unit, UnitComponent component, std::string_view keyword) {
  GameSimulationContext& context = *unit.context;
  const UnitStats& stats = unit.unitStats();
  const auto add = [&](IUnitEffect* effect) { unit.AddIntrinsicEffect(effect); };
  switch (component) {
    case UnitComponent::Life:
      if (keyword == "Decay") {
        add(context.Make<DecayEffect>());
      } else if (keyword == "WallDecay") {
        add(context.Make<WallDecayEffect>(Need<WallDecayLifeStat>(unit, stats.lifeStat, component)));
      } else if (keyword == "DieAfterDelay") {
        auto* end = context.Make<DieAfterDelayUnitEffect>();
        end->millisecondsTillEffectExpires = Need<LimitedLifeStat>(unit, stats.lifeStat, component).lifeDuration;
        add(end);
      }
      // Independent of the keyword, so a mana tower can have a decay effect as well. The life
      // stats must be present for this component.
      if (stats.lifeStat->isManaTower) add(context.Make<ManaTowerEffect>());
      break;
    case UnitComponent::Move:
      if (keyword == "Blink")
        add(context.Make<AutoBlinkEffect>(Need<BlinkMovementStat>(unit, stats.movementStat, component)));
      else if (keyword == "ChargeBuilding")
        add(context.Make<ChargeBuildingEffect>(Need<ChargeMovementStat>(unit, stats.movementStat, component)));
      else if (keyword == "RamTargetAndDie")
        add(context.Make<RamTargetAndDieEffect>(Need<ChargeMovementStat>(unit, stats.movementStat, component)));
      else if (keyword == "ChargeCastle")
        add(context.Make<ChargeCastleEffect>(Need<ChargeMovementStat>(unit, stats.movementStat, component),
                                             Need<KnockbackStat>(unit, stats.knockbackStat, component)));
      break;
    case UnitComponent::Damage:
      if (keyword == "CorruptRadius") {
        add(MakeCorruptRadius(unit));
      } else if (keyword == "Decay") {
        // The unit loses its own health through one effect, while the other is set up from its
        // damage stats.
        add(context.Make<DecayEffect>());
        add(MakeDamageAndDecay(unit));
      }
      break;
    case UnitComponent::Death:
      if (keyword == "TriggeredExplode")
        add(context.Make<TriggerDeathRadiusEffect>(Need<TriggerDeathRadiusStat>(unit, stats.deathStat, component)));
      break;
    case UnitComponent::Spawn:
      if (keyword == "Normal")
        add(context.Make<SpawnUnitEffect>(*stats.spawnStat));
      else if (keyword == "Accel")
        add(context.Make<AccelerateSpawnUnitEffect>(Need<AccelSpawnUnitStat>(unit, stats.spawnStat, component)));
      else if (keyword == "Random")
        add(context.Make<RandomTimeSpawnUnitEffect>(Need<RandomSpawnUnitStat>(unit, stats.spawnStat, component)));
      break;
    default:
      break;
  }
}

}  // namespace battle
