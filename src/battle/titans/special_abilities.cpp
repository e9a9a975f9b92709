/*
 * Connects a unit's Special keyword with the code that gives it its own attack, damage, effects or
 * death handling. Each table row holds a function that makes the stat record, a check of the
 * records from the other keywords, and a function that equips the unit. The first two run while
 * the stats are built, the third for each unit, which relies on the record and the check. A
 * keyword without a row passes through both steps unchanged.
 */
#include "battle/titans/special_abilities.h"

#include <algorithm>
#include <limits>
#include <stdexcept>
#include <string>

#include "battle/simulation/combat/damage_effects.h"
#include "battle/spells/effects/buff_effects.h"
#include "battle/spells/effects/damage_effects.h"
#include "battle/spells/effects/spawner_effects.h"
#include "battle/spells/effects/trigger_effects.h"
#include "battle/titans/anti_air_building.h"
#include "battle/titans/armadillo.h"
#include "battle/titans/fire_elemental.h"
#include "battle/titans/gorgon.h"
#include "battle/titans/gyrocopter.h"
#include "battle/titans/harbinger.h"
#include "battle/titans/healer.h"
#include "battle/titans/huntress.h"
#include "battle/titans/hydra.h"
#include "battle/titans/mana_troll.h"
#include "battle/titans/martyr.h"
#include "battle/titans/monkey_king.h"
#include "battle/titans/mortar.h"
#include "battle/titans/orb_of_eyes.h"
#include "battle/titans/orc_berserker.h"
#include "battle/titans/phantom.h"
#include "battle/titans/rage_ram.h"
#include "battle/titans/sapper.h"
#include "battle/titans/sniper.h"
#include "battle/titans/tentacle.h"
#include "battle/titans/titan_killer.h"
#include "battle/titans/valkyrie.h"
#include "battle/titans/warlock.h"
#include "battle/titans/wind_elemental.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {
namespace {

// Used as the remaining time of an effect that must not run out. Counted in milliseconds, it lasts
// for hundreds of millions of years.
constexpr int64_t Forever = std::numeric_limits<int64_t>::max();

// Checks that the other keywords of the rule have created a certain record.
template <class Record>
bool Has(const UnitStats& stats) {
  // A dynamic_cast of a null pointer gives null, so a record that was not created simply does not
  // match. A record of a derived type does match.
  const auto any = [](const auto*... records) { return (dynamic_cast<const Record*>(records) || ...); };
  return any(stats.attackStat, stats.damageStat, stats.targetSearchStat, stats.projectileStat, stats.knockbackStat);
}
template <class... Records>
bool HasAll(const UnitStats& stats) {
  // With no types given, the fold is true, so HasAll<> accepts every unit.
  return (Has<Records>(stats) && ...);
}
template <size_t Attacks, class... Records>
bool HasAttacks(const UnitStats& stats) {
  // The null check has to come first, as it guards the size. HasAttacks<2> guarantees that
  // attacks[1] exists, which attacks such as OrcBerserkerAttack read without checking.
  return stats.attackStat && stats.attackStat->attacks.size() >= Attacks && HasAll<Records...>(stats);
}

// Fills the column for keywords without settings, because makeStat is called without a null check.
void NoStat(GameSimulationContext&, UnitStats&, const UnitRule&) {}

template <class Stat>
void MakeStat(GameSimulationContext& context, UnitStats& stats, const UnitRule& rule) {
  // TitanStatOf reads this record when the unit is equipped, so both have to name the same type.
  stats.titanStat = context.Make<Stat>(rule, stats);
}

template <class Attack>
void MakeAttack(Unit& unit) {
  // Replaces the attack the unit has had so far, if there was one.
  unit.unitAttack = unit.context->Make<Attack>();
}

template <class... Damages>
void MakeMultipleDamage(Unit& unit) {
  // The order of the types sets the damage index: the first is 0, the second 1. The attack classes
  // and AddKnockback use these numbers, so reordering the types changes which damage is dealt.
  unit.unitDamage = unit.context->Make<MultipleDamage>(std::vector<IUnitDamage*>{unit.context->Make<Damages>()...});
}

void AddKnockback(Unit& unit, int damageIndex) {
  // Works on the damage object the unit has at this moment. A damage object assigned later would
  // lose the knockback.
  unit.unitDamage->SetDamageEffect(damageIndex, unit.context->Make<KnockbackDamage>());
}

template <class Attack, int DamageIndex>
void MakeAttackWithKnockback(Unit& unit) {
  // Leaves unitDamage alone. A keyword with its own damage object has to assign it before this
  // call.
  MakeAttack<Attack>(unit);
  AddKnockback(unit, DamageIndex);
}

void MakeGyrocopter(Unit& unit) {
  unit.unitTarget = unit.context->Make<GyrocopterFindNearestEnemy>();
  MakeAttack<GyrocopterAttacks>(unit);
}

void MakeRamStat(GameSimulationContext& context, UnitStats& stats, const UnitRule& rule) {
  // Goes into movementStat instead of titanStat, because RamAttack takes its values from the
  // movement record.
  stats.movementStat = context.Make<ChargeMovementStat>(rule, stats);
}

void MakeHydra(Unit& unit) {
  GameSimulationContext& context = *unit.context;
  const auto& stat = TitanStatOf<HydraStat>(unit);
  MakeAttack<HydraAttack>(unit);
  // Has to precede both SetDamageEffect calls below, which attach to this object.
  unit.unitDamage = context.Make<HydraDamage>();
  auto* regeneration = context.Make<RegenerationEffect>();
  regeneration->millihealthPerSecond = stat.millihealthRegeneratedPerSecond;
  regeneration->millisecondsTillEffectExpires = Forever;
  // The regeneration belongs to the unit itself and runs independently of its attacks.
  unit.AddIntrinsicEffect(regeneration);
  auto* freeze = context.Make<FrozenDamageEffect>();
  freeze->effectDuration = stat.freezeEffectDuration;
  // Index 1 freezes and index 2 burns, while index 0 gets no effect here. HydraDamage has to keep
  // this numbering.
  unit.unitDamage->SetDamageEffect(1, freeze);
  auto* burn = context.Make<BurningDamageEffect>();
  burn->effectDuration = stat.burnEffectDuration;
  burn->tickDuration = stat.burnTickDuration;
  burn->damagePerTick = stat.burnDamagePerTick;
  burn->damagePerTickVsTitans = stat.burnDamagePerTickVsTitans;
  burn->damagePerTickVsBuildings = stat.burnDamagePerTickVsBuildings;
  unit.unitDamage->SetDamageEffect(2, burn);
}

void MakeFireElemental(Unit& unit) {
  MakeAttack<FireElementalAttack>(unit);
  unit.unitDamage = unit.context->Make<FireElementalDamage>();
}

void MakePhantom(Unit& unit) {
  // Index 2, the splash, gets the knockback below, so the direct hit with index 1 does not push by
  // itself.
  MakeMultipleDamage<SimpleDamage, SecondaryDamage, ExtraSplashDamage>(unit);
  MakeAttackWithKnockback<PhantomAttack, 2>(unit);
}

void MakePhantomGrave(Unit& unit) {
  // The cast gives null if the damage record is of another type. The table row demands no damage
  // record for this keyword, so the effect has to cope with null.
  unit.AddIntrinsicEffect(unit.context->Make<GraveSpawnAndDieEffect>(
      TitanStatOf<TitanUnitSpawnStat>(unit), dynamic_cast<const FearDamageStat*>(unit.unitStats().damageStat)));
}

void MakeManaTroll(Unit& unit) {
  // The same layout as for the phantom, but here index 1 gets the knockback instead of the splash.
  MakeMultipleDamage<LineDamage, SecondaryDamage, ExtraSplashDamage>(unit);
  MakeAttackWithKnockback<ManaTrollAttack, 1>(unit);
}

// Only the death handler is replaced; attack and damage stay as the other keywords made them.
void MakeCorruptedWarrior(Unit& unit) { unit.unitDeath = unit.context->Make<ZombieSpawnDeathHandler>(); }

// Settings for the time before the unit enters play, copied one by one into
// EnterPlayWhenClearEffect.
struct CorruptedZombieStat : TitanStat {
  using TitanStat::TitanStat;
  int64_t enterPlayMinDuration = Read("enterPlayMinDuration");
  int64_t enterPlayMaxDuration = Read("enterPlayMaxDuration");
  int64_t enterPlayTickDuration = Read("enterPlayTickDuration");
  int64_t enterPlayClearRadius = Read("enterPlayClearRadius");
};

// Its corruption already works while it is still underground.
void MakeCorruptedZombie(Unit& unit) {
  const auto& stat = TitanStatOf<CorruptedZombieStat>(unit);
  auto* rise = unit.context->Make<EnterPlayWhenClearEffect>();
  rise->minEnterTime = stat.enterPlayMinDuration;
  rise->maxEnterTime = stat.enterPlayMaxDuration;
  rise->tickDuration = stat.enterPlayTickDuration;
  rise->clearRadius = stat.enterPlayClearRadius;
  unit.AddEnterPlayEffect(rise);
  // Looks up an effect that the unit has to carry already, instead of making a new one. This
  // function therefore has to run after the damage part of the unit has been set up.
  unit.AddAlwaysUpdateEffect(
      &Need<CorruptRadiusEffect>(unit, unit.GetUnitEffect<CorruptRadiusEffect>(), UnitComponent::Damage));
}

void MakeMonkeyKing(Unit& unit) {
  const auto& stat = TitanStatOf<MonkeyKingStat>(unit);
  MakeAttack<MonkeyKingAttack>(unit);
  auto* aura = unit.context->Make<HasteAuraEffect>();
  // Who gets the haste is decided by two checks: this one comes from the record, the next is a
  // fixed function of MonkeyKingStat.
  aura->FlagValidityCheck = stat.FlagValidityCheck;
  aura->UnitValidityCheck = MonkeyKingStat::IsTargetHasteUnitValid;
  aura->effectRadius = stat.hasteEffectRadius;
  aura->tickDuration = stat.tickDuration;
  aura->attackSpeedMultiplierIncrease = stat.attackSpeedMultiplierIncrease;
  aura->moveSpeedMultiplierIncrease = stat.moveSpeedMultiplierIncrease;
  unit.AddIntrinsicEffect(aura);
}

void MakeSapper(Unit& unit) {
  // Splash is the only damage, so the knockback goes to index 0.
  unit.unitDamage = unit.context->Make<SplashOnlyDamage>();
  MakeAttackWithKnockback<SapperAttack, 0>(unit);
}

void MakeHarbinger(Unit& unit) {
  MakeAttack<HarbingerAttack>(unit);
  // The effect receives the whole record and the unit, so its settings are not copied one by one
  // as for the other auras.
  unit.AddIntrinsicEffect(unit.context->Make<SoulDrainRadiusEffect>(TitanStatOf<HarbingerStat>(unit), unit));
}

void MakeHarbingerObelisk(Unit& unit) {
  MakeAttack<HarbingerObeliskAttack>(unit);
  unit.AddIntrinsicEffect(unit.context->Make<HarbingerSpawnAndDieEffect>(TitanStatOf<HarbingerSpawnStat>(unit)));
}

void MakeWarlockStat(GameSimulationContext& context, UnitStats& stats, const UnitRule& rule) {
  // Cannot use MakeStat, because this record also needs the ruleset as a third argument.
  stats.titanStat = context.Make<WarlockStat>(rule, stats, *context.ruleset);
}

void MakeOrbOfEyes(Unit& unit) {
  MakeAttack<OrbOfEyesAttack>(unit);
  // The attack keeps times for three beams, which is why the table row demands three attacks along
  // with a priority search record.
  unit.unitTarget = unit.context->Make<OrbOfEyesFindNearestEnemy>();
}

// One table row, with its functions in the order in which they are called. For "RageOrc", makeStat
// creates an OrcBerserkerStat, fits demands two attacks and a DamageStat, and make installs
// OrcBerserkerAttack.
struct SpecialAbility {
  std::string_view keyword;
  void (*makeStat)(GameSimulationContext&, UnitStats&, const UnitRule&);
  // Looks only at the records Has knows about, so neither titanStat nor movementStat is checked.
  bool (*fits)(const UnitStats&);
  void (*make)(Unit&);
};

// All other keywords have no special ability.
constexpr SpecialAbility specialAbilities[] = {
    {"OrcThrasher", NoStat, HasAll<ArcSplashDamageStat, KnockbackStat>,
     MakeMultipleDamage<ArcSplashDamage, SimpleDamage>},
    {"Hydra", MakeStat<HydraStat>, HasAttacks<3, DamageStat, ProjectileStat>, MakeHydra},
    {"WindElemental", MakeStat<WindElementalStat>, HasAll<AttackStat, DamageStat, ProjectileStat, KnockbackStat>,
     MakeAttack<WindElementalAttack>},
    {"Huntress", MakeStat<HuntressStat>, HasAttacks<2, MultiDamageStat, ProjectileStat>, MakeAttack<HuntressAttack>},
    {"Gorgon", MakeStat<GorgonStat>, HasAll<AttackStat, DamageStat>, MakeAttack<GorgonAttack>},
    {"Martyr", MakeStat<MartyrStat>, HasAll<AttackStat, DamageStat>, MakeAttack<MartyrAttack>},
    {"FireElemental", MakeStat<FireElementalStat>, HasAll<AttackStat, DamageStat, ProjectileStat>, MakeFireElemental},
    {"Gyrocopter", MakeStat<GyrocopterStat>, HasAttacks<1, DamageStat, ProjectileStat, PriorityTargetSearchStat>,
     MakeGyrocopter},
    {"Phantom", NoStat, HasAttacks<2, ExtraSplashDamageStat, ProjectileStat, KnockbackStat>, MakePhantom},
    {"PhantomGrave", MakeStat<TitanUnitSpawnStat>, HasAll<>, MakePhantomGrave},
    {"ManaTroll", MakeStat<ManaTrollStat>, HasAll<AttackStat, LineExtraSplashDamageStat, KnockbackStat>, MakeManaTroll},
    {"CorruptedWarrior", NoStat, HasAll<>, MakeCorruptedWarrior},
    {"CorruptedZombie", MakeStat<CorruptedZombieStat>, HasAll<CorruptedDamageStat>, MakeCorruptedZombie},
    {"RageOrc", MakeStat<OrcBerserkerStat>, HasAttacks<2, DamageStat>, MakeAttack<OrcBerserkerAttack>},
    {"Sniper", MakeStat<SniperStat>, HasAll<AttackStat, DamageStat, ProjectileStat>, MakeAttack<SniperAttack>},
    {"Healer", MakeStat<HealerStat>, HasAttacks<2, HealDamageStat, HealerSearchStat>, MakeAttack<HealerAttack>},
    {"Trebuchet", NoStat, HasAll<DamageStat, KnockbackStat>, [](Unit& unit) { AddKnockback(unit, 0); }},
    {"TitanHunter", MakeStat<TitanKillerStat>, HasAttacks<3, MultiDamageStat, ProjectileStat, KnockbackStat>,
     MakeAttackWithKnockback<TitanKillerAttack, 1>},
    {"MonkeyKing", MakeStat<MonkeyKingStat>, HasAttacks<2, ExtraSplashDamageStat, KnockbackStat>, MakeMonkeyKing},
    {"Tentacle", MakeStat<TentacleStat>, HasAll<AttackStat, LineDamageStat, KnockbackStat>,
     MakeAttackWithKnockback<TentacleAttack, 1>},
    {"Sapper", MakeStat<SapperStat>, HasAll<AttackStat, DamageStat, KnockbackStat>, MakeSapper},
    {"Mortar", MakeStat<MortarStat>, HasAttacks<3, DamageStat, ProjectileStat, PriorityMinimumSearchStat>,
     MakeAttack<MortarAttack>},
    {"Valkyrie", MakeStat<ValkyrieStat>, HasAll<AttackStat, MultiDamageStat, KnockbackStat>,
     MakeAttackWithKnockback<ValkyrieAttack, 1>},
    {"AntiAirBuilding", MakeStat<AntiAirBuildingStat>, HasAttacks<3, DamageStat, ProjectileStat>,
     MakeAttack<AntiAirBuildingAttack>},
    {"Harbinger", MakeStat<HarbingerStat>, HasAll<AttackStat, DamageStat>, MakeHarbinger},
    {"HarbingerObelisk", MakeStat<HarbingerSpawnStat>, HasAll<>, MakeHarbingerObelisk},
    {"Warlock", MakeWarlockStat, HasAttacks<2, DamageStat, ProjectileStat>, MakeAttack<WarlockAttack>},
    {"OrbOfEyes", MakeStat<OrbOfEyesStat>, HasAttacks<3, DamageStat, PriorityTargetSearchStat>, MakeOrbOfEyes},
    {"Armadillo", NoStat, HasAll<AttackStat, DamageStat>, MakeAttack<ArmadilloAttack>},
    {"RageOrcRam", MakeRamStat, HasAll<AttackStat, DamageStat>, MakeAttack<RamAttack>},
};

const SpecialAbility* Find(const UnitRule& rule) {
  // Compares the whole keyword, including upper and lower case, so "RageOrc" does not match
  // "RageOrcRam". If a keyword were listed twice, the first row would win.
  const auto* found =
      std::ranges::find(specialAbilities, std::string_view(rule.Components.Special), &SpecialAbility::keyword);
  // The pointer leads into the constant table and stays valid for the whole run.
  return found == std::end(specialAbilities) ? nullptr : found;
}

class SpecialAbilities final : public ISpecialAbilities {
 public:
  void CreateUnitSpecialStat(GameSimulationContext& context, UnitStats& stats, const UnitRule& rule) override {
    const SpecialAbility* ability = Find(rule);
    if (!ability) return;
    ability->makeStat(context, stats, rule);
    // Stops a wrong combination while the stats are built, before there is a unit. The make
    // functions can then use attack and damage indices without checking them again.
    if (!ability->fits(stats))
      throw std::runtime_error("Unit " + std::to_string(rule.UnitId) + ": its other keywords do not fit Special \"" +
                               std::string(ability->keyword) + '"');
  }
  void CreateUnitSpecial(Unit& unit, const UnitRule& rule, UnitStats&) override {
    // Does not repeat the check, so CreateUnitSpecialStat must have succeeded for the same rule.
    // The stats parameter stays unused, since the make functions reach the stats through the unit.
    if (const SpecialAbility* ability = Find(rule)) ability->make(unit);
  }
  // Independent of the table: the finder is handed to the caller and not assigned to the unit
  // here.
  IFindTarget* CreateHealerFinder(Unit& unit) override { return unit.context->Make<HealerFindNearestAlly>(); }
};

}  // namespace

void AddSpecialAbilities(BattleExtensions& extensions) {
  // Created on the first call and kept until the program ends, so the stored pointer stays valid.
  // The object has no fields, so several battles can share it.
  static SpecialAbilities specialAbilities;
  extensions.specialAbilities = &specialAbilities;
}

}  // namespace battle
