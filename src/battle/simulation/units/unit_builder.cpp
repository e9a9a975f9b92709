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

// What a keyword stands for.
struct Choice {
  std::string_view keyword;
  void (*makeStat)(GameSimulationContext& context, UnitStats& stats);
  void (*makeBehaviour)(Unit& unit);
};

const Choice& Choose(std::span<const Choice> choices, std::string_view keyword) {
  for (const Choice& choice : choices)
    if (choice.keyword == keyword) return choice;
  return choices.front();
}

template <class Modifier>
using StatOf = std::remove_cvref_t<decltype(std::declval<Modifier>().stat)>;

template <class Stat>
Stat* MakeStat(GameSimulationContext& context, const UnitStats& stats) {
  return context.Make<Stat>(*stats.rule, stats);
}

template <class Modifier, class Stat>
Modifier* MakeModifier(const Unit& unit, Stat* stat, UnitComponent component) {
  return unit.context->Make<Modifier>(Need<StatOf<Modifier>>(unit, stat, component));
}

template <class Behaviour>
Behaviour* Make(const Unit& unit) {
  return unit.context->Make<Behaviour>();
}

void NoStat(GameSimulationContext&, UnitStats&) {}
void NoBehaviour(Unit&) {}

template <class Finder, class Modifier>
constexpr Choice Target(std::string_view keyword) {
  return {keyword,
          [](GameSimulationContext& context, UnitStats& stats) {
            stats.targetSearchStat = MakeStat<StatOf<Modifier>>(context, stats);
          },
          [](Unit& unit) {
            unit.unitStatsModifier.targetSearchStat =
                MakeModifier<Modifier>(unit, unit.unitStats().targetSearchStat, UnitComponent::Target);
            if constexpr (std::is_same_v<Finder, IFindTarget>)
              unit.unitTarget = unit.context->extensions.specialAbilities->CreateHealerFinder(unit);
            else
              unit.unitTarget = Make<Finder>(unit);
          }};
}

constexpr Choice targetChoices[] = {
    Target<FindNearestEnemy, TargetSearchStatModifier>("Nearest"),
    Target<FindNearestEnemyPrioritizeBuilding, PriorityTargetSearchStatModifier>("PriorityBuilding"),
    Target<MultipleRangedAttacksFindNearestEnemy, TargetSearchStatModifier>("MultiRanged"),
    Target<FindFarthestEnemyPrioritizeTroops, PriorityTargetSearchStatModifier>("FarthestPriorityTroop"),
    Target<FindNearestEnemyPrioritizeBuildingMin, PriorityMinimumSearchStatModifier>("PriorityBuildingMin"),
    Target<IFindTarget, HealerSearchStatModifier>("HealNearestAlly"),
    Target<FindNearestEnemyPrioritizeTitan, PriorityTargetSearchStatModifier>("PriorityTitan"),
    Target<FindNearestEnemyMin, MinRangeSearchStatModifier>("NearestMin"),
    Target<FindNearestEnemyPrioritizeFlying, PriorityTargetSearchStatModifier>("PriorityFlying"),
    Target<FindNearestEnemyPrioritizeBuilding, PriorityTargetSearchStatModifier>("PriorityHealth"),
};

template <class Modifier>
constexpr Choice Life(std::string_view keyword) {
  return {keyword, NoStat, [](Unit& unit) {
            unit.unitStatsModifier.lifeStat =
                MakeModifier<Modifier>(unit, unit.unitStats().lifeStat, UnitComponent::Life);
          }};
}

constexpr Choice lifeChoices[] = {Life<LifeStatModifier>("Normal"), Life<DecayingLifeStatModifier>("Decay")};

template <class Movement, class Modifier>
constexpr Choice Move(std::string_view keyword) {
  return {keyword,
          [](GameSimulationContext& context, UnitStats& stats) {
            stats.movementStat = MakeStat<StatOf<Modifier>>(context, stats);
          },
          [](Unit& unit) {
            unit.unitStatsModifier.movementStat =
                MakeModifier<Modifier>(unit, unit.unitStats().movementStat, UnitComponent::Move);
            unit.unitMovement = Make<Movement>(unit);
          }};
}

constexpr Choice moveChoices[] = {
    Move<WalkMovement, MovementStatModifier>("Normal"),
    Move<NoMovement, MovementStatModifier>("None"),
    Move<WalkMovement, BlinkMovementStatModifier>("Blink"),
    Move<WalkMovement, ChargeMovementStatModifier>("ChargeBuilding"),
    Move<WalkMovement, ChargeMovementStatModifier>("RamTargetAndDie"),
    Move<VehicleMovement, MovementStatModifier>("Vehicle"),
    Move<ForwardOnlyMovement, MovementStatModifier>("ForwardOnly"),
};

template <class Verb, class Modifier>
constexpr Choice Attack(std::string_view keyword) {
  return {keyword,
          [](GameSimulationContext& context, UnitStats& stats) {
            stats.attackStat = MakeStat<StatOf<Modifier>>(context, stats);
          },
          [](Unit& unit) {
            unit.unitStatsModifier.attackStat =
                MakeModifier<Modifier>(unit, unit.unitStats().attackStat, UnitComponent::Attack);
            unit.unitAttack = Make<Verb>(unit);
          }};
}

constexpr Choice attackChoices[] = {
    Attack<MeleeAttack, SingleAttackStatModifier>("Melee"),
    {"None", NoStat, [](Unit& unit) { unit.unitAttack = Make<NoAttack>(unit); }},
    Attack<MeleeAndRangedAttack, MultipleAttackStatModifier>("MeleeAndRanged"),
    Attack<ProjectileAttack, SingleAttackStatModifier>("Projectile"),
    Attack<SimpleAndBuildingAttack, SingleAttackStatModifier>("SimpleAndBuilding"),
    Attack<MultipleRangedAttacks, MultipleAttackStatModifier>("MultiRanged"),
    Attack<NonTrackingProjectileAttack, SingleAttackStatModifier>("NonTrackingProjectile"),
    Attack<MinRangeProjectileAttack, SingleAttackStatModifier>("MinRangeProjectile"),
    Attack<ContinuousAttack, ContinuousAttackStatModifier>("Continuous"),
};

template <class Modifier, class... Damages>
constexpr Choice Damage(std::string_view keyword) {
  return {keyword,
          [](GameSimulationContext& context, UnitStats& stats) {
            stats.damageStat = MakeStat<StatOf<Modifier>>(context, stats);
          },
          [](Unit& unit) {
            unit.unitStatsModifier.damageStat =
                MakeModifier<Modifier>(unit, unit.unitStats().damageStat, UnitComponent::Damage);
            if constexpr (sizeof...(Damages) == 1)
              unit.unitDamage = Make<Damages...>(unit);
            else
              unit.unitDamage = unit.context->Make<MultipleDamage>(std::vector<IUnitDamage*>{Make<Damages>(unit)...});
          }};
}

// Simple damage whose hits do something more.
template <class Modifier, class Effect, void (*Fill)(Effect&, const StatOf<Modifier>&)>
constexpr Choice DamageWithEffect(std::string_view keyword) {
  return {keyword, Damage<Modifier, SimpleDamage>(keyword).makeStat, [](Unit& unit) {
            Damage<Modifier, SimpleDamage>({}).makeBehaviour(unit);
            auto* effect = Make<Effect>(unit);
            Fill(*effect, static_cast<const StatOf<Modifier>&>(*unit.unitStats().damageStat));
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

constexpr Choice damageChoices[] = {
    Damage<DamageStatModifier, SimpleDamage>("Normal"),
    {"None", NoStat, NoBehaviour},
    Damage<ArcSplashDamageStatModifier, ArcSplashDamage>("ArcSplash"),
    Damage<SplashLineDamageStatModifier, SplashLineDamage>("SplashLine"),
    Damage<MultiDamageStatModifier, SimpleDamage, SecondaryDamage>("Multi"),
    Damage<LineDamageStatModifier, LineDamage>("Line"),
    Damage<ExtraSplashDamageStatModifier, SimpleDamage, SecondaryDamage, ExtraSplashDamage>("ExtraSplash"),
    DamageWithEffect<FearDamageStatModifier, FearDamageEffect, FillFear>("Fear"),
    Damage<LineMultiDamageStatModifier, LineDamage, SecondaryDamage>("LineMulti"),
    Damage<LineExtraSplashDamageStatModifier, LineDamage, SecondaryDamage, ExtraSplashDamage>("LineExtraSplash"),
    Damage<CorruptedDamageStatModifier, SimpleDamage>("CorruptRadius"),
    DamageWithEffect<CorruptedDamageStatModifier, CorruptedDamageEffect, FillCorruption>("CorruptedDamage"),
    Damage<DamageAndDecayStatModifier, SimpleDamage>("Decay"),
    Damage<HealDamageStatModifier, HealDamage, SimpleDamage>("Heal"),
    Damage<ScalingDamageStatModifier, ScalingDamage>("Scaling"),
};

template <class Facing>
constexpr Choice Face(std::string_view keyword) {
  return {
      keyword,
      [](GameSimulationContext& context, UnitStats& stats) { stats.facingStat = MakeStat<FacingStat>(context, stats); },
      [](Unit& unit) {
        unit.unitStatsModifier.facingStat =
            MakeModifier<FacingStatModifier>(unit, unit.unitStats().facingStat, UnitComponent::Face);
        unit.unitFacing = Make<Facing>(unit);
      }};
}

constexpr Choice faceChoices[] = {
    Face<SimpleFacing>("Normal"),
    {"None", NoStat, [](Unit& unit) { unit.unitFacing = Make<NoFacing>(unit); }},
    Face<TargetAlwaysFacing>("TargetAlways"),
};

template <class Handler, class Modifier>
constexpr Choice Death(std::string_view keyword) {
  return {keyword,
          [](GameSimulationContext& context, UnitStats& stats) {
            stats.deathStat = MakeStat<StatOf<Modifier>>(context, stats);
          },
          [](Unit& unit) {
            unit.unitStatsModifier.deathStat =
                MakeModifier<Modifier>(unit, unit.unitStats().deathStat, UnitComponent::Death);
            unit.unitDeath = Make<Handler>(unit);
          }};
}

constexpr Choice deathChoices[] = {
    Death<DeathHandler, DeathStatModifier>("Normal"),
    Death<ExplosionDeathHandler, ExplosionDeathStatModifier>("Explode"),
    Death<UnitSpawnDeathHandler, DeathStatModifier>("Spawn"),
    Death<FearDeathHandler, FearDeathStatModifier>("Fear"),
    Death<DamageDeathHandler, DeathStatModifier>("Damage"),
    Death<ExplosionDeathHandler, TriggerDeathRadiusStatModifier>("TriggeredExplode"),
};

template <class Modifier>
constexpr Choice Spawn(std::string_view keyword) {
  return {keyword,
          [](GameSimulationContext& context, UnitStats& stats) {
            stats.spawnStat = MakeStat<StatOf<Modifier>>(context, stats);
          },
          [](Unit& unit) {
            unit.unitStatsModifier.spawnStat =
                MakeModifier<Modifier>(unit, unit.unitStats().spawnStat, UnitComponent::Spawn);
          }};
}

constexpr Choice spawnChoices[] = {
    {"None", NoStat, NoBehaviour},
    Spawn<SpawnUnitStatModifier>("Normal"),
    Spawn<AccelSpawnUnitStatModifier>("Accel"),
    Spawn<RandomSpawnUnitStatModifier>("Random"),
    Spawn<SpawnUnitStatModifier>("Triggered"),
};

}  // namespace

void UnitBuilder::CreateStats(GameSimulationContext& context, UnitStats& stats, int milliManaValue) {
  const UnitRule& rule = *stats.rule;
  const UnitComponents& keywords = rule.Components;
  stats.spatialStat = MakeStat<SpatialStat>(context, stats);
  stats.lifeStat = keywords.Life == "Decay" ? context.Make<DecayingLifeStat>(rule, stats, milliManaValue)
                                            : context.Make<LifeStat>(rule, stats, milliManaValue);
  Choose(targetChoices, keywords.Target).makeStat(context, stats);
  Choose(moveChoices, keywords.Move).makeStat(context, stats);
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
  unit.unitStatsModifier.spatialStat = unit.context->Make<SpatialStatModifier>(*stats.spatialStat);
  unit.unitLife = Make<LifeHandler>(unit);
  build(lifeChoices, keywords.Life);
  addEffects(UnitComponent::Life, keywords.Life);
  build(targetChoices, keywords.Target);
  build(moveChoices, keywords.Move);
  addEffects(UnitComponent::Move, keywords.Move);
  if (stats.projectileStat)
    unit.unitStatsModifier.projectileStat = unit.context->Make<ProjectileStatModifier>(*stats.projectileStat);
  build(attackChoices, keywords.Attack);
  build(damageChoices, keywords.Damage);
  addEffects(UnitComponent::Damage, keywords.Damage);
  build(faceChoices, keywords.Face);
  build(deathChoices, keywords.Death);
  addEffects(UnitComponent::Death, keywords.Death);
  build(spawnChoices, keywords.Spawn);
  addEffects(UnitComponent::Spawn, keywords.Spawn);
  unit.context->extensions.specialAbilities->CreateUnitSpecial(unit, *stats.rule, stats);
}

}  // namespace battle
