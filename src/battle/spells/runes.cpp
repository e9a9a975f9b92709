/*
 * Applies the effect of a rune at the moment a player activates it. ActivateRune looks up the
 * rune's rule, builds a short-lived Activation on the stack and calls the method that the table at
 * the end pairs with the rune id. Some methods change units on the field at once, some subscribe
 * to later spawns, and some alter cards or stats and schedule the reversal. Work that runs later
 * must not use the Activation, which is gone by then, so those lambdas capture the context, the
 * player and values read beforehand. Numbers come from the rule at the rune's level, and
 * multipliers are in thousandths.
 */
#include "battle/spells/runes.h"

#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/combat/apply_action_after_duration.h"
#include "battle/simulation/combat/damage_effects.h"
#include "battle/simulation/context/deck_dealer.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit_factory.h"
#include "battle/spells/cards/boulder.h"
#include "battle/spells/cards/summoning_spells.h"
#include "battle/spells/effects/buff_effects.h"
#include "battle/spells/effects/control_effects.h"
#include "battle/spells/effects/damage_effects.h"
#include "battle/spells/field.h"
#include "catalogue/cards.h"
#include "catalogue/runes.h"
#include "catalogue/units.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

// Compounds the factor once per level and drops the fraction at each step, so the result can be
// slightly below the exact power. With a factor of 1100, levels 0 to 4 give 1000, 1100, 1210, 1331
// and 1464, the last from 1464.1. A level of zero or less gives 1000, which leaves a value
// unchanged.
int64_t TolvarkRuneImplementation::CalculateLevelDamageMultiplier(int level) {
  int64_t multiplier = 1000;
  for (int i = 0; i < level; ++i) multiplier = multiplier * GameConstants::autoStatMultiplier / 1000;
  return multiplier;
}

// Only runes that bring in units by a fixed id need an entry here. The ids must match those used
// by the Activation methods, so a change of unit there has to be repeated here.
void TolvarkRuneImplementation::InitializeForRune(GameSimulationContext& context, int, int runeId, int) {
  switch (runeId) {
    case RuneId::Overgrowth:
      context.unitFactory->MarkUnitRequired(UnitId::Bramble);
      break;
    case RuneId::CallToArms:
      context.unitFactory->MarkUnitRequired(UnitId::SwordsmanTower);
      context.unitFactory->MarkUnitRequired(UnitId::Swordsman);
      break;
    case RuneId::Kraken:
      context.unitFactory->MarkUnitRequired(UnitId::Tentacle);
      break;
    default:
      break;
  }
}

namespace {

// A single activation of a rune.
class Activation {
 public:
  // Keeps references to the context and the rule, and copies the player and level. It is meant to
  // live for one call.
  Activation(GameSimulationContext& context, int player, const RuneRule& rule, int runeLevel)
      : context(context), player(player), rule(rule), runeLevel(runeLevel) {}

  void LongReign() { context.kingdomBonusFrameHandlers[player]->ExtendKingdomBonus(Stat("duration")); }
  void EmpowerWarriors() { Empower(CardType::Troop); }
  void EmpowerSpells() { Empower(CardType::Spell); }
  void Berserk();
  void Corrupt();
  void Reinforce();
  void Overgrowth();
  void Recruit();
  void CallToArms();
  void Shield();
  void Kraken();
  void ArcaneBulwark();
  void Confusion();
  void Avalanche();
  void Fortify();
  void Charge();
  void GoAway();

 private:
  // Reads one value of the rule at the rune's level, not at the player's level.
  int Stat(std::string_view key) const { return rule.Stats.At(key, runeLevel); }
  PlayerProfile& Profile() { return context.playerProfiles[player]; }
  int PlayerLevel() { return Profile().Level; }
  // Combines both levels: the base value depends on the rune's level, the multiplier on the
  // player's. At player level 2 a value of 50 becomes 1210 * 50 / 1000 = 60, with the fraction
  // dropped.
  int64_t Scaled(std::string_view key) {
    return TolvarkRuneImplementation::CalculateLevelDamageMultiplier(PlayerLevel()) * Stat(key) / 1000;
  }
  // The card of the day is two levels higher, also when its unit is summoned by a rune.
  int BoostedLevel(int cardId) { return PlayerLevel() + (context.boostedCard == cardId ? 2 : 0); }

  void Empower(CardType type);  // temporarily raises the level of these cards by one
  // The action may run long after this object is destroyed, so it must own or copy what it needs
  // and must not capture `this`.
  void After(int milliseconds, std::function<void()> action) {
    ApplyActionAfterDuration::ScheduleAction(context, milliseconds, std::move(action));
  }
  // Runs the action once immediately, and then at equal intervals over the rune's duration.
  void Repeat(int times, const std::function<void()>& action);
  void OnOwnSpawns(std::function<void(Unit&)> action);  // while the rune is active

  template <class Action>
  void ForOwnUnits(const Action& action) {
    ForAllUnits(context, [&](Unit& unit) {
      if (unit.Alive && unit.playerIndex() == player) action(unit);
    });
  }
  template <class Action>
  void ForOwnCastleAndTowers(const Action& action) {
    // Castle and towers are recognised by the unit ids of the current match rules. Other buildings
    // of the player are passed over.
    const MatchRuleset& match = context.ruleset->MatchRuleset;
    ForOwnUnits([&](Unit& unit) {
      const int id = unit.unitStats().unitId;
      if (id == match.CastleUnit || id == match.TowerUnit) action(unit);
    });
  }
  template <class Effect, class... Args>
  Effect* MakeTimed(Args&&... args) {
    // Each call makes a new effect with its own countdown, so callers make one per unit instead of
    // sharing it.
    auto* effect = context.Make<Effect>(std::forward<Args>(args)...);
    effect->millisecondsTillEffectExpires = Stat("effectDuration");
    return effect;
  }

  GameSimulationContext& context;
  int player;
  const RuneRule& rule;
  int runeLevel;
};

// Raises the levels now and lowers them again after the duration. The end subtracts one instead of
// restoring saved levels, so other level changes made in between survive: a card at 7 goes to 8,
// and if something else lifts it to 9 it ends at 8.
void Activation::Empower(CardType type) {
  // The lambda is copied into the delayed action, so it captures the context by reference and the
  // rest by value.
  const auto raise = [&context = context, player = player, troops = type == CardType::Troop](int levels) {
    PublicDeck& deck = context.playerProfiles[player].ActiveDeck;
    // Levels change first, because the stats generated below have to be based on the new ones. The
    // dealer is told last, when levels and stats agree again.
    for (PublicCard& card : troops ? deck.TroopCards : deck.SpellCards) card.Level += levels;
    (troops ? deck.TroopsBoosted : deck.SpellsBoosted) = levels > 0;
    if (troops)
      context.cardFactory->GenerateTroopStats(player);
    else
      context.cardFactory->GenerateSpellStats(player);
    context.deckDealer->CardLevelsChanged();
  };
  raise(1);
  After(Stat("duration"), [raise] { raise(-1); });
}

// Affects only units that appear while the rune is active; those already on the field are left
// alone. The subscription is made through the context because it has to outlive this call until
// the delayed action ends it.
void Activation::OnOwnSpawns(std::function<void(Unit&)> action) {
  auto* subscription = context.Make<Subscription>(
      context.unitFactory->OnUnitSpawned.Subscribe([player = player, action = std::move(action)](Unit& unit) {
        if (unit.playerIndex() == player) action(unit);
      }));
  After(Stat("duration"), [subscription] { subscription->End(); });
}

void Activation::Berserk() {
  // The values are read now, as the rule is not available to the lambda later. The effect has its
  // own duration, so it can outlast the rune: with a rune duration of 5000 and an effect duration
  // of 4000, a unit spawned at 4900 keeps its rage until 8900.
  OnOwnSpawns([&context = context, damage = Stat("damageMultiplierIncrease"),
               speed = Stat("moveSpeedMultiplierIncrease"), duration = Stat("effectDuration")](Unit& unit) {
    auto* rage = context.Make<RageEffect>();
    rage->damageMultiplierIncrease = damage;
    rage->moveSpeedMultiplierIncrease = speed;
    rage->millisecondsTillEffectExpires = duration;
    unit.AddIntrinsicEffect(rage);
  });
}

void Activation::Corrupt() {
  // The damage is scaled once at activation and is the same for each spawned unit. The 500 below
  // is the tick duration, and no expiry is set here.
  OnOwnSpawns([radius = Stat("radius"), damagePerTick = Scaled("baseDamagePerTick")](Unit& unit) {
    unit.AddIntrinsicEffect(MakeCorruptRadiusEffect(unit, radius, 500, damagePerTick));
  });
}

void Activation::Reinforce() {
  ForOwnCastleAndTowers([&](Unit& unit) {
    auto* protection = MakeTimed<ProtectionUnitEffect>();
    protection->damageTakenByBuildingsMultiplierDecrease = Stat("damageTakenMultiplierDecrease");
    unit.AddIntrinsicEffect(protection);
  });
}

void Activation::Overgrowth() {
  // There is no card being played, so the stats that a card rule would supply are filled in by
  // hand. The stat itself gets the plain player level, while the spawned units get the level that
  // includes the card of the day.
  auto* stat = context.Make<SpawnMultiUnitsCardStat>(CardId::BramblePatch, player, PlayerLevel());
  stat->unitId = UnitId::Bramble;
  stat->unitsPerSpawn = Stat("brambleCount");
  stat->spellRadius = 10000;
  stat->spawnPattern = BramblePattern;
  stat->spawnPositionOffset = 750;
  stat->spawnedUnitLevel = BoostedLevel(CardId::BramblePatch);
  stat->effectDisplayDuration = 3000;
  stat->spawnRandomRotation = true;
  // The y coordinate changes sign with the player, so both get mirrored positions.
  context.Make<SpawnMultiUnitsCard>()->Initialize(context, player, Vector2Fixed(0, player == 0 ? 50000 : -50000),
                                                  *stat);
}

// Changes the stats of the troop cards in the deck in place, so cards played during the rune spawn
// more units. Empty slots and cards whose stats are of another class are skipped.
void Activation::Recruit() {
  for (const PublicCard& card : Profile().ActiveDeck.TroopCards) {
    if (card.CardId == CardId::None) continue;
    auto* stat = dynamic_cast<SpawnUnitAtCastleCardStat*>(&context.cardFactory->GetCardStat(player, card.CardId));
    if (!stat) continue;
    const int usual = stat->spawnCount;
    // The multiplier is an increase on top of 1000. With 500, a count of 3 gives (3 * 1500 + 999)
    // / 1000 = 5 and a count of 1 gives 2.
    stat->spawnCount = (usual * (Stat("spawnCountMultiplier") + 1000) + 999) / 1000;  // rounded up
    After(Stat("duration"), [stat, usual] { stat->spawnCount = usual; });
  }
}

// The towers start with reduced health, but can be healed to the full maximum.
void Activation::CallToArms() {
  UnitStats& stats =
      context.unitFactory->GetUnitStatForSpawn(UnitId::SwordsmanTower, player, BoostedLevel(CardId::SwordsmanTower), 0);
  const int64_t maxHealth = stats.lifeStat->maxHealth;
  // The spawn sees this lowered maximum. With a full value of 2000 and a multiplier of 600 it is
  // 1200, and the tower's own maximum is then set back to 2000.
  stats.lifeStat->maxHealth = maxHealth * Stat("currentHealthMultiplier") / 1000;
  for (const int x : {4000, -4000}) {
    Unit& tower = context.unitFactory->SpawnUnitOnField(player, stats, Vector2Fixed(x, player == 0 ? -15000 : 15000));
    tower.numbers.maxHealth = LongModifier(maxHealth);
  }
  // The stats are held by reference and outlive this call, so the full value has to return once
  // both towers stand.
  stats.lifeStat->maxHealth = maxHealth;
}

void Activation::Shield() {
  ForOwnUnits([&](Unit& unit) {
    // Buildings get no armor. No expiry is set on the effect here.
    if (IsBuilding(unit)) return;
    auto* armor = context.Make<ArmorEffect>();
    armor->armorAddPercent = Stat("armorPercentAdd");
    unit.AddIntrinsicEffect(armor);
  });
}

// The first run counts as one of the times and the last falls at the end of the duration. Five
// times over 8000 ms gives an interval of 2000 and runs at 0, 2000, 4000, 6000 and 8000. The
// division drops the fraction, so four times over 10000 end at 9999.
void Activation::Repeat(int times, const std::function<void()>& action) {
  action();
  // Prevents a division by zero for a single run. The action has already run once by now, even if
  // the count is zero.
  if (times < 2) return;
  const int interval = Stat("duration") / (times - 1);
  for (int i = 1; i < times; ++i) After(interval * i, action);
}

void Activation::Kraken() {
  UnitStats& stats =
      context.unitFactory->GetUnitStatForSpawn(UnitId::Tentacle, player, BoostedLevel(CardId::Tentacle), 0);
  // The spawns share one set of stats, fixed at activation, and `stats` refers to an object that
  // has to stay alive until the last of them. The position is drawn anew each time, around the
  // centre of the field.
  Repeat(Stat("spawnCount"), [&context = context, player = player, &stats] {
    const int maximumX = context.ruleset->MatchRuleset.FieldSpawnMaximumX;
    const int maximumY = GameConstants::enableAvoidanceY - maximumX;
    const int x = context.randomSystem.genrand_intToN(2 * maximumX) - maximumX;
    const int y = context.randomSystem.genrand_intToN(2 * maximumY) - maximumY;
    context.unitFactory->SpawnUnitOnField(player, stats, Vector2Fixed(x, y));
  });
}

void Activation::ArcaneBulwark() {
  ForOwnUnits([&](Unit& unit) {
    // Clearing comes first, so it cannot touch the immunity that is added next. Buildings are
    // included.
    RemoveSpellEffects(unit);
    AddSpellImmunity(unit, Stat("effectDuration"));
  });
}

void Activation::Confusion() {
  ForAllUnits(context, [&](Unit& unit) {
    if (unit.Alive && unit.playerIndex() != player && !unit.unitStats().lifeStat->isBuilding)
      unit.AddIntrinsicEffect(MakeTimed<ConfusionUnitEffect>());
  });
}

void Activation::Avalanche() {
  const CardRule* boulder = context.ruleset->GetCardRule(CardId::Boulder);
  // Fails with a clear message instead of dereferencing null when the rules lack the card that
  // this rune borrows.
  if (!boulder) throw std::runtime_error("There is no rule for card " + std::to_string(CardId::Boulder));
  // One stat serves all boulders, so a change of the boosted card during the rune does not alter
  // those still to come.
  auto* stat = context.Make<BoulderCardStat>(*boulder, player, BoostedLevel(CardId::Boulder));
  Repeat(Stat("boulderCount"), [&context = context, player = player, stat] {
    const int maximumX = context.ruleset->MatchRuleset.FieldSpawnMaximumX;
    const int x = context.randomSystem.genrand_intToN(2 * maximumX) - maximumX;
    context.Make<BoulderCard>()->Initialize(context, player, Vector2Fixed(x, player == 0 ? -50000 : 50000), *stat);
  });
}

void Activation::Fortify() {
  ForOwnCastleAndTowers([&](Unit& unit) {
    auto* reversal = MakeTimed<ReverseDamageEffect>();
    reversal->reverseDamageMultiplier = Stat("reverseDamageMultiplier");
    unit.AddIntrinsicEffect(reversal);
  });
}

void Activation::Charge() {
  for (const PublicCard& card : Profile().ActiveDeck.TroopCards) {
    const CardRule* troop = context.ruleset->GetCardRule(card.CardId);
    if (!troop) continue;  // an empty slot
    // The adjustment may be negative, and the level is kept from falling below zero: level 9 with
    // -3 gives 6, level 2 with -3 gives 0. The same level also selects the spawn count and
    // pattern.
    const int level = std::max(0, BoostedLevel(card.CardId) + Stat("levelAdjustment"));
    UnitStats& stats = context.unitFactory->GetUnitStatForSpawn(troop->SpawnsUnit, player, level, 0);
    context.unitFactory->SpawnUnitsAtCastle(player, stats, troop->Stats.At("spawnCount", level),
                                            troop->Stats.At("spawnPattern", level));
  }
}

// Gives the castle a single attack with special values and damage. The castle itself is immune to it.
void Activation::GoAway() {
  Unit& castle = player == 0 ? *context.redCastleUnit : *context.blueCastleUnit;
  Unit& enemyCastle = castle.GetDefaultTarget();

  // The push is aimed at the enemy castle, and the damage over time lasts exactly as long as the
  // knockback. Both are joined into one effect because the blow takes a single one.
  auto* push = context.Make<KnockbackTowardsUnitDamage>();
  push->knockbackTarget = &enemyCastle;
  auto* pain = context.Make<DamageOverTimeEffect>();
  pain->tickDuration = Stat("tickDuration");
  pain->millisecondsTillEffectExpires = Stat("knockbackDuration");
  pain->damagePerTick = Scaled("damagePerTick");
  pain->damagePerTickVsTitan = Scaled("damagePerTickVsTitan");
  pain->damagePerTickVsBuilding = Scaled("damagePerTickVsBuilding");
  auto* both = context.Make<MultipleEffect>();
  both->unitEffects = {push, pain};
  auto* blow = context.Make<SimpleDamage>();
  blow->SetDamageEffect(0, both);
  auto* knockbackStat = context.Make<KnockbackStat>(Stat("knockbackVelocity"), Stat("knockbackDuration"));
  // The three damage values grow with the player's level, the splash radius does not.
  const UnitNumbers::Damage damage{LongModifier(Scaled("damage")), LongModifier(Scaled("damageVsBuilding")),
                                   LongModifier(Scaled("damageVsTitan")), LongModifier(Stat("splashRadius"))};

  // The castle's own values are swapped out only for the one blow below. They must all be put back
  // afterwards, or its normal attacks would keep the rune's strength.
  KnockbackStat* const usualKnockback = std::exchange(castle.unitStats().knockbackStat, knockbackStat);
  const UnitNumbers::Damage usualDamage = std::exchange(castle.numbers.damage, damage);
  IUnitDamage* const usualBlow = std::exchange(castle.unitDamage, blow);
  if (castle.unitVisualizer) castle.unitVisualizer->AttackStarted(4, nullptr);
  // Must enclose the blow, as the castle is both its source and its centre. Removing the immunity
  // straight afterwards keeps it open to ordinary attacks.
  castle.unitLife->SetDamageImmune();
  blow->ApplyDamage(0, castle, &castle);
  castle.unitLife->RemoveDamageImmune();
  castle.unitStats().knockbackStat = usualKnockback;
  castle.numbers.damage = usualDamage;
  castle.unitDamage = usualBlow;
}

// Runes without an entry only cost mana.
constexpr struct {
  RuneId::Id rune;
  void (Activation::*activate)();
} activations[] = {
    {RuneId::LongReign, &Activation::LongReign},
    {RuneId::EmpowerWarriors, &Activation::EmpowerWarriors},
    {RuneId::EmpowerSpells, &Activation::EmpowerSpells},
    {RuneId::Berserk, &Activation::Berserk},
    {RuneId::Corrupt, &Activation::Corrupt},
    {RuneId::Reinforce, &Activation::Reinforce},
    {RuneId::Overgrowth, &Activation::Overgrowth},
    {RuneId::Recruit, &Activation::Recruit},
    {RuneId::CallToArms, &Activation::CallToArms},
    {RuneId::Shield, &Activation::Shield},
    {RuneId::Kraken, &Activation::Kraken},
    {RuneId::ArcaneBulwark, &Activation::ArcaneBulwark},
    {RuneId::Confusion, &Activation::Confusion},
    {RuneId::Avalanche, &Activation::Avalanche},
    {RuneId::Fortify, &Activation::Fortify},
    {RuneId::Charge, &Activation::Charge},
    {RuneId::GoAway, &Activation::GoAway},
};

}  // namespace

// Returns false only for an id without a name, and checks this before the rule is dereferenced. A
// named rune without a table entry still returns true.
bool TolvarkRuneImplementation::ActivateRune(GameSimulationContext& context, int playerIndex, int runeId,
                                             int runeLevel) {
  if (RuneId::NameOf(runeId).empty()) return false;
  Activation activation(context, playerIndex, *context.ruleset->GetRuneRule(runeId), runeLevel);
  for (const auto& [rune, activate] : activations)
    if (rune == runeId) (activation.*activate)();
  return true;
}

}  // namespace battle
