/*
 * Turns the keywords of a rule into objects through one constexpr table per component, whose rows
 * pair a keyword with the functions that create its parts. CreateStats looks up the keywords and
 * runs makeStat of each chosen row, which fills UnitStats. CreateBehaviours looks up the same
 * keywords and runs makeBehaviour, which fills the pointers of the Unit. Since both halves come
 * from one row, a behaviour can cast its record without a check. The stats have to exist first,
 * because some rows read them while they build a behaviour.
 */
#include "battle/simulation/units/unit_builder.h"

#include <span>
#include <string_view>
#include <type_traits>

#include "battle/simulation/combat/attacks.h"
#include "battle/simulation/combat/damage.h"
#include "battle/simulation/combat/damage_effects.h"
#include "battle/simulation/combat/projectile.h"
#include "battle/simulation/combat/target_search.h"
#include "battle/simulation/context/extensions.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "battle/simulation/units/unit_death.h"
#include "battle/simulation/units/unit_facing.h"
#include "battle/simulation/units/unit_movement.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {
namespace {

// What a keyword creates.
struct Choice {
  std::string_view keyword;
  // Both are plain function pointers, so the lambdas in the tables cannot capture anything. What a
  // row needs beyond its arguments has to be a template parameter.
  void (*makeStat)(GameSimulationContext& context, UnitStats& stats);
  void (*makeBehaviour)(Unit& unit);
};

// Takes the first row that matches, else row 0, so the first row of a table is its default and a
// table must not be empty. An attack keyword "Laser", for example, is in no row and yields
// MeleeAttack.
const auto& Choose(const auto& choices, std::string_view keyword) {
  for (const auto& choice : choices)
    if (choice.keyword == keyword) return choice;
  return *std::begin(choices);
}

template <class Stat>
Stat* MakeStat(GameSimulationContext& context, const UnitStats& stats) {
  return context.Make<Stat>(*stats.rule, stats);
}

template <class Behaviour>
Behaviour* Make(const Unit& unit) {
  return unit.context->Make<Behaviour>();
}

// Leaves the record pointer as it is. Code that may meet such a unit has to test the pointer, as
// TurnSpeed in unit_facing.cpp does with facingStat.
void NoStat(GameSimulationContext&, UnitStats&) {}
void NoBehaviour(Unit&) {}

template <class Stat>
LifeStat* MakeLifeStat(GameSimulationContext& context, const UnitStats& stats, int milliManaValue) {
  return context.Make<Stat>(*stats.rule, stats, milliManaValue);
}

// Has no behaviour column: each unit gets a LifeHandler, and CreateBehaviours passes the keyword
// to AddBuiltEffects for anything more.
constexpr struct {
  std::string_view keyword;
  LifeStat* (*makeStat)(GameSimulationContext& context, const UnitStats& stats, int milliManaValue);
} lifeChoices[] = {
    {"Normal", MakeLifeStat<LifeStat>},
    {"Decay", MakeLifeStat<DecayingLifeStat>},
    {"WallDecay", MakeLifeStat<WallDecayLifeStat>},
    {"DieAfterDelay", MakeLifeStat<LimitedLifeStat>},
};

// Whether a record has the type that a behaviour reads, or derives from it.
template <class Behaviour, class Stat>
constexpr bool Reads = std::is_base_of_v<typename Behaviour::Stat, Stat>;

template <class Finder>
constexpr Choice Target(std::string_view keyword) {
  return {keyword,
          [](GameSimulationContext& context, UnitStats& stats) {
            stats.targetSearchStat = MakeStat<typename Finder::Stat>(context, stats);
          },
          [](Unit& unit) { unit.unitTarget = Make<Finder>(unit); }};
}

constexpr Choice targetChoices[] = {
    Target<FindNearestEnemy>("Nearest"),
    Target<FindNearestEnemyPrioritizeBuilding>("PriorityBuilding"),
    Target<MultipleRangedAttacksFindNearestEnemy>("MultiRanged"),
    Target<FindFarthestEnemyPrioritizeTroops>("FarthestPriorityTroop"),
    Target<FindNearestEnemyPrioritizeBuildingMin>("PriorityBuildingMin"),
    {"HealNearestAlly",
     [](GameSimulationContext& context, UnitStats& stats) {
       // An extension creates this finder, so the record type is named here instead of being taken
       // from the finder. The two have to be changed together.
       stats.targetSearchStat = MakeStat<HealerSearchStat>(context, stats);
     },
     [](Unit& unit) { unit.unitTarget = unit.context->extensions.specialAbilities->CreateHealerFinder(unit); }},
    Target<FindNearestEnemyPrioritizeTitan>("PriorityTitan"),
    Target<FindNearestEnemyMin>("NearestMin"),
    Target<FindNearestEnemyPrioritizeFlying>("PriorityFlying"),
    Target<FindNearestEnemyPrioritizeBuilding>("PriorityHealth"),
    Target<FindNearestEnemyPrioritizeHealth>("PriorityMostHealth"),
};

template <class Movement, class Stat = MovementStat>
constexpr Choice Move(std::string_view keyword) {
  return {keyword,
          [](GameSimulationContext& context, UnitStats& stats) { stats.movementStat = MakeStat<Stat>(context, stats); },
          [](Unit& unit) { unit.unitMovement = Make<Movement>(unit); }};
}

// The rows "ChargeBuilding", "RamTargetAndDie" and "ChargeCastle" create the same things. They
// stay separate because CreateBehaviours also passes the keyword itself to AddBuiltEffects.
constexpr Choice moveChoices[] = {
    Move<WalkMovement>("Normal"),
    Move<NoMovement>("None"),
    Move<WalkMovement, BlinkMovementStat>("Blink"),
    Move<WalkMovement, ChargeMovementStat>("ChargeBuilding"),
    Move<WalkMovement, ChargeMovementStat>("RamTargetAndDie"),
    Move<WalkMovement, ChargeMovementStat>("ChargeCastle"),
    Move<VehicleMovement>("Vehicle"),
    Move<ForwardOnlyMovement>("ForwardOnly"),
};

template <class Verb>
constexpr Choice Attack(std::string_view keyword) {
  return {keyword,
          [](GameSimulationContext& context, UnitStats& stats) {
            stats.attackStat = MakeStat<typename Verb::Stat>(context, stats);
          },
          [](Unit& unit) { unit.unitAttack = Make<Verb>(unit); }};
}

// "None" still creates a NoAttack object, though without a record. SimpleFacing calls unitAttack
// without a null test, so each row has to provide one.
constexpr Choice attackChoices[] = {
    Attack<MeleeAttack>("Melee"),
    {"None", NoStat, [](Unit& unit) { unit.unitAttack = Make<NoAttack>(unit); }},
    Attack<MeleeAndRangedAttack>("MeleeAndRanged"),
    Attack<ProjectileAttack>("Projectile"),
    Attack<SimpleAndBuildingAttack>("SimpleAndBuilding"),
    Attack<MultipleRangedAttacks>("MultiRanged"),
    Attack<NonTrackingProjectileAttack>("NonTrackingProjectile"),
    Attack<MinRangeProjectileAttack>("MinRangeProjectile"),
    Attack<ContinuousAttack>("Continuous"),
};

// All damages of a row share the single record in stats.damageStat. Their order in the row is the
// order in which they are created and listed in MultipleDamage: "ExtraSplash" gives simple,
// secondary, then extra splash damage.
template <class Stat, class... Damages>
constexpr Choice Damage(std::string_view keyword) {
  // DamageStatOf casts the record without a check at run time. This turns a record that one of the
  // damages cannot read into a compile error.
  static_assert((Reads<Damages, Stat> && ...));
  return {keyword,
          [](GameSimulationContext& context, UnitStats& stats) { stats.damageStat = MakeStat<Stat>(context, stats); },
          [](Unit& unit) {
            if constexpr (sizeof...(Damages) == 1)
              unit.unitDamage = Make<Damages...>(unit);
            else
              unit.unitDamage = unit.context->Make<MultipleDamage>(std::vector<IUnitDamage*>{Make<Damages>(unit)...});
          }};
}

// Simple damage with an additional effect on each hit.
template <class Stat, class Effect, void (*Fill)(Effect&, const Stat&)>
constexpr Choice DamageWithEffect(std::string_view keyword) {
  return {keyword, Damage<Stat, SimpleDamage>(keyword).makeStat, [](Unit& unit) {
            auto* effect = Make<Effect>(unit);
            // Reads the record of this row, which CreateStats must have stored already. Each unit
            // gets its own effect object, filled here from the numbers of its type.
            Fill(*effect, DamageStatOf<Stat>(unit));
            unit.unitDamage = Make<SimpleDamage>(unit);
            unit.unitDamage->SetDamageEffect(0, effect);
          }};
}

void FillFear(FearDamageEffect& effect, const FearDamageStat& stat) { effect.effectDuration = stat.fearEffectDuration; }

void FillCorruption(CorruptedDamageEffect& effect, const CorruptedDamageStat& stat) {
  effect.effectDuration = stat.corruptedEffectDuration;
  effect.tickDuration = stat.corruptedTickDuration;
  effect.damagePerTick = stat.corruptedDamagePerTick;
  effect.millimultiplierHealingReduced = stat.corruptedHealingReduced;
}

// "None" creates nothing, so unitDamage stays null, unlike unitAttack and unitFacing.
// "CorruptRadius" and "CorruptedDamage" use the same record, but only the second attaches an
// effect to its hits here; both keywords also go to AddBuiltEffects.
constexpr Choice damageChoices[] = {
    Damage<DamageStat, SimpleDamage>("Normal"),
    {"None", NoStat, NoBehaviour},
    Damage<ArcSplashDamageStat, ArcSplashDamage>("ArcSplash"),
    Damage<SplashLineDamageStat, SplashLineDamage>("SplashLine"),
    Damage<MultiDamageStat, SimpleDamage, SecondaryDamage>("Multi"),
    Damage<LineDamageStat, LineDamage>("Line"),
    Damage<ExtraSplashDamageStat, SimpleDamage, SecondaryDamage, ExtraSplashDamage>("ExtraSplash"),
    DamageWithEffect<FearDamageStat, FearDamageEffect, FillFear>("Fear"),
    Damage<LineMultiDamageStat, LineDamage, SecondaryDamage>("LineMulti"),
    Damage<LineExtraSplashDamageStat, LineDamage, SecondaryDamage, ExtraSplashDamage>("LineExtraSplash"),
    Damage<CorruptedDamageStat, SimpleDamage>("CorruptRadius"),
    DamageWithEffect<CorruptedDamageStat, CorruptedDamageEffect, FillCorruption>("CorruptedDamage"),
    Damage<DamageAndDecayStat, SimpleDamage>("Decay"),
    Damage<HealDamageStat, HealDamage, SimpleDamage>("Heal"),
    Damage<ScalingDamageStat, ScalingDamage>("Scaling"),
};

template <class Facing>
constexpr Choice Face(std::string_view keyword) {
  return {
      keyword,
      [](GameSimulationContext& context, UnitStats& stats) { stats.facingStat = MakeStat<FacingStat>(context, stats); },
      [](Unit& unit) { unit.unitFacing = Make<Facing>(unit); }};
}

// NoFacing needs no record, because it overrides Initialize and never asks for the turn speed. The
// other two do ask, and would raise a mismatch without one.
constexpr Choice faceChoices[] = {
    Face<SimpleFacing>("Normal"),
    {"None", NoStat, [](Unit& unit) { unit.unitFacing = Make<NoFacing>(unit); }},
    Face<TargetAlwaysFacing>("TargetAlways"),
};

// The record defaults to the one the handler names or inherits. A row can name a derived one
// instead, as "TriggeredExplode" does to give ExplosionDeathHandler a TriggerDeathRadiusStat.
template <class Handler, class Stat = typename Handler::Stat>
constexpr Choice Death(std::string_view keyword) {
  static_assert(Reads<Handler, Stat>);
  return {keyword,
          [](GameSimulationContext& context, UnitStats& stats) { stats.deathStat = MakeStat<Stat>(context, stats); },
          [](Unit& unit) { unit.unitDeath = Make<Handler>(unit); }};
}

// "Spawn" and "Damage" rely on a second keyword of the rule: their handlers need a spawn record or
// a damage, and raise a mismatch at the unit's death if there is none.
constexpr Choice deathChoices[] = {
    Death<DeathHandler>("Normal"),
    Death<ExplosionDeathHandler>("Explode"),
    Death<UnitSpawnDeathHandler>("Spawn"),
    Death<FearDeathHandler>("Fear"),
    Death<DamageDeathHandler>("Damage"),
    Death<ExplosionDeathHandler, TriggerDeathRadiusStat>("TriggeredExplode"),
    Death<StoneExplosionDeathHandler>("StoneExplode"),
};

template <class Stat>
constexpr Choice Spawn(std::string_view keyword) {
  return {keyword,
          [](GameSimulationContext& context, UnitStats& stats) { stats.spawnStat = MakeStat<Stat>(context, stats); },
          NoBehaviour};
}

// "None" comes first, so an unknown keyword means no spawning.
constexpr Choice spawnChoices[] = {
    {"None", NoStat, NoBehaviour},        Spawn<SpawnUnitStat>("Normal"),    Spawn<AccelSpawnUnitStat>("Accel"),
    Spawn<RandomSpawnUnitStat>("Random"), Spawn<SpawnUnitStat>("Triggered"),
};

}  // namespace

void UnitBuilder::CreateStats(GameSimulationContext& context, UnitStats& stats, int milliManaValue) {
  const UnitRule& rule = *stats.rule;
  const UnitComponents& keywords = rule.Components;
  stats.spatialStat = MakeStat<SpatialStat>(context, stats);
  stats.lifeStat = Choose(lifeChoices, keywords.Life).makeStat(context, stats, milliManaValue);
  Choose(targetChoices, keywords.Target).makeStat(context, stats);
  Choose(moveChoices, keywords.Move).makeStat(context, stats);
  // These two records depend on a number in the rule, not on a keyword, so a melee unit with
  // projectileVelocity gets a projectile record too. Without the number, the pointer is left
  // alone.
  if (rule.Stats.Has("projectileVelocity")) stats.projectileStat = MakeStat<ProjectileStat>(context, stats);
  if (rule.Stats.Has("knockbackVelocity")) stats.knockbackStat = MakeStat<KnockbackStat>(context, stats);
  Choose(attackChoices, keywords.Attack).makeStat(context, stats);
  Choose(damageChoices, keywords.Damage).makeStat(context, stats);
  Choose(faceChoices, keywords.Face).makeStat(context, stats);
  Choose(deathChoices, keywords.Death).makeStat(context, stats);
  Choose(spawnChoices, keywords.Spawn).makeStat(context, stats);
  context.extensions.specialAbilities->CreateUnitSpecialStat(context, stats, rule);
}

void UnitBuilder::CreateBehaviours(Unit& unit) {
  UnitStats& stats = unit.unitStats();
  const UnitComponents& keywords = stats.rule->Components;
  const auto build = [&](std::span<const Choice> choices, std::string_view keyword) {
    Choose(choices, keyword).makeBehaviour(unit);
  };
  const auto addEffects = [&](UnitComponent component, std::string_view keyword) {
    unit.context->extensions.effects->AddBuiltEffects(unit, component, keyword);
  };
  unit.unitLife = Make<LifeHandler>(unit);
  // Effects follow right after the part they belong to. On a new unit only unitLife is set at this
  // point, so an effect added here cannot use the target, movement or attack while it is being
  // added.
  addEffects(UnitComponent::Life, keywords.Life);
  build(targetChoices, keywords.Target);
  build(moveChoices, keywords.Move);
  addEffects(UnitComponent::Move, keywords.Move);
  build(attackChoices, keywords.Attack);
  build(damageChoices, keywords.Damage);
  addEffects(UnitComponent::Damage, keywords.Damage);
  build(faceChoices, keywords.Face);
  build(deathChoices, keywords.Death);
  addEffects(UnitComponent::Death, keywords.Death);
  // Spawn has no build step, since its rows create no behaviour.
  addEffects(UnitComponent::Spawn, keywords.Spawn);
  unit.context->extensions.specialAbilities->CreateUnitSpecial(unit, *stats.rule, stats);
}

}  // namespace battle
