/*
 * Casts buff and control spells, or attaches effects directly, in a small simulated battle, and
 * checks the affected units while the effects last and after they end. Each test adapts the rules,
 * calls Start, spawns units, acts, and then moves time on with Run, whose argument counts frames
 * of 50 milliseconds. A cast is followed by at least one frame before its result is checked.
 * Multipliers are thousandths, so 1000 means unchanged.
 */
#include "battle/simulation/units/unit_movement.h"
#include "battle/spells/cards/buff_spells.h"
#include "battle/spells/cards/grow_spell.h"
#include "battle/spells/effects/buff_effects.h"
#include "battle/spells/effects/control_effects.h"
#include "battle/spells/effects/movement_effects.h"
#include "battle/spells/effects/wisp_effect.h"
#include "catalogue/cards.h"
#include "catalogue/units.h"
#include "tests/battle/spells/spell_battle.h"

namespace battle {
namespace {

// All numbers of a unit that effects can change.
std::string Numbers(const Unit& unit) {
  const UnitNumbers& numbers = unit.numbers;
  std::ostringstream text;
  // One string holds all the numbers, so a comparison also catches a value that an effect should
  // have left alone. AdjustDamageDealt is probed with 1000, which makes its result readable as a
  // multiplier in thousandths.
  text << "attack " << numbers.attack.duration << ' ' << numbers.attack.untilDamage << " range " << numbers.attack.range
       << " speed " << numbers.movementSpeed << " deals " << unit.AdjustDamageDealt(1000) << " takes "
       << unit.unitLife->currentDamageMultiplier() << " health " << numbers.maxHealth << " radius " << unit.RadiusFixed
       << (IsSpellImmune(unit) ? " immune" : "") << (unit.unitLife->isDamageImmune() ? " safe" : "");
  return text.str();
}

// The Footman without effects. A match also proves that neither flag is set, because a set flag
// would be appended.
const std::string Usual = "attack 1000 300 range 1000 speed 2000 deals 1000 takes 1000 health 100000 radius 500";

TEST(Buffs, AddUpAndRevertExactly) {
  // All four cards get this same map. An attack speed increase of 250 shortens an attack to 1000 *
  // 1000 / 1250 = 800.
  const std::map<std::string, int> stats = {{"attackSpeedMultiplierIncrease", 250},
                                            {"moveSpeedMultiplierIncrease", 300},
                                            {"damageMultiplierIncrease", 200},
                                            {"damageTakenMultiplierDecrease", 400},
                                            {"attackSpeedMultiplierDecrease", 500},
                                            {"moveSpeedMultiplierDecrease", 250},
                                            {"puddleDuration", 100},
                                            {"impactDelay", 0},
                                            {"defaultGrowScale", 300},
                                            {"titanGrowScale", 100},
                                            {"tolvarkGrowScale", 500},
                                            {"meleeUnitRangeCutOff", 2000},
                                            {"damageGrowMultiplier", 1000},
                                            {"healthGrowMultiplier", 1000},
                                            {"rangeGrowMultiplier", 500}};
  // Haste adds up: two casts give 1000 / 1.5 = 666 and 2000 * 1.6 = 3200. The damage taken under
  // Enrage multiplies instead: 1000 * 0.6 * 0.6 = 360. Sludge and Grow do not stack, so their two
  // strings are equal. Grow's scale of 300 counts only half for the range, because
  // rangeGrowMultiplier is 500: 1000 * 1.15 = 1150.
  const struct {
    int card;
    const char* once;
    const char* twice;
  } cases[] = {
      {CardId::Haste, "attack 800 240 range 1000 speed 2600 deals 1000 takes 1000 health 100000 radius 500",
       "attack 666 200 range 1000 speed 3200 deals 1000 takes 1000 health 100000 radius 500"},
      {CardId::Enrage, "attack 1000 300 range 1000 speed 2000 deals 1200 takes 600 health 100000 radius 500",
       "attack 1000 300 range 1000 speed 2000 deals 1400 takes 360 health 100000 radius 500"},
      {CardId::Sludge, "attack 1500 450 range 1000 speed 1500 deals 1000 takes 1000 health 100000 radius 500",
       "attack 1500 450 range 1000 speed 1500 deals 1000 takes 1000 health 100000 radius 500"},
      {CardId::Grow, "attack 1000 300 range 1150 speed 2000 deals 1300 takes 1000 health 130000 radius 650",
       "attack 1000 300 range 1150 speed 2000 deals 1300 takes 1000 health 130000 radius 650"},
  };
  for (const auto& c : cases) {
    SpellBattle battle;
    Unit& unit = battle.Start().Spawn(0, SpellBattle::Footman, {0, -50000});
    battle.Cast(c.card, {0, -50000}, stats);
    battle.Run(1);
    EXPECT_EQ(Numbers(unit), c.once) << c.card;
    // Just one frame after the first cast, so that both effects overlap.
    battle.Cast(c.card, {0, -50000}, stats);
    battle.Run(1);
    EXPECT_EQ(Numbers(unit), c.twice) << c.card;
    // After 1.5 seconds both casts have ended. The exact starting string must return, so reverting
    // may not leave a rounding remainder, even after a result like 666.
    battle.Run(30);
    EXPECT_EQ(Numbers(unit), Usual) << c.card;
    EXPECT_TRUE(unit.unitEffects.empty()) << c.card;
  }
}

template <class Effect>
Effect* Make(SpellBattle& battle, int64_t duration = 100) {
  // The context creates the effect and no test deletes it. The caller fills in the other values
  // before adding it to a unit.
  auto* effect = battle.context.Make<Effect>();
  effect->millisecondsTillEffectExpires = duration;
  return effect;
}

TEST(Buffs, Berserk) {
  SpellBattle battle;
  Unit& unit = battle.Start().Spawn(0, SpellBattle::Footman, {0, -50000});
  // Two copies add up: damage 1000 + 2 * 500 = 2000, speed 2000 * 1.2 = 2400, attack time 1000 /
  // 1.5 = 666. The unit is also immune to damage while they last.
  for (int i = 0; i < 2; ++i) {
    auto* berserk = Make<BerserkUnitEffect>(battle);
    berserk->damageMultiplierIncrease = 500;
    berserk->attackSpeedMultiplierIncrease = 250;
    berserk->moveSpeedMultiplierIncrease = 100;
    unit.AddEffect(berserk);
  }
  EXPECT_EQ(Numbers(unit), "attack 666 200 range 1000 speed 2400 deals 2000 takes 1000 health 100000 radius 500 safe");
  battle.Run(3);
  EXPECT_EQ(Numbers(unit), Usual);
}

TEST(ArcaneAegis, RemovesAndBlocksSpells) {
  SpellBattle battle;
  Unit& unit = battle.Start().Spawn(0, SpellBattle::Footman, {0, -50000});
  // Two effects that the Aegis must remove, and between them one from an aura, which must stay.
  unit.AddIntrinsicEffect(Make<HasteSpellEffect>(battle, 9000));
  unit.AddIntrinsicEffect(Make<HasteFromAuraEffect>(battle, 9000));
  unit.AddIntrinsicEffect(Make<SlowMovementEffect>(battle, 9000));
  battle.Cast(CardId::ArcaneAegis, {0, -50000}, {{"effectDuration", 200}});
  battle.Run(1);
  EXPECT_TRUE(IsSpellImmune(unit));
  // The aura's haste and the Aegis itself.
  EXPECT_EQ(unit.unitEffects.size(), 2u);
  EXPECT_TRUE(unit.GetUnitEffect<HasteFromAuraEffect>());
  const std::map<std::string, int> snap = {{"effectDuration", 100}};
  battle.Cast(CardId::Coldsnap, {0, -50000}, snap);
  battle.Run(1);
  EXPECT_FALSE(unit.GetUnitEffect<StunEffect>());
  // The Aegis lasts 200 milliseconds, which is four frames, so it has run out now and the same
  // Coldsnap stuns.
  battle.Run(4);
  EXPECT_FALSE(IsSpellImmune(unit));
  battle.Cast(CardId::Coldsnap, {0, -50000}, snap);
  battle.Run(1);
  EXPECT_TRUE(unit.GetUnitEffect<StunEffect>());
}

TEST(ShieldBreak, KeepsTheHealthPercentageAndWeakensWithEachTick) {
  SpellBattle battle;
  Unit& unit = battle.Start().Spawn(1, SpellBattle::Post, {0, 0});
  // Leaves 600000 of 1000000, or 60%. The spell cuts the maximum by 200 thousandths to 800000, and
  // 60% of that is the 480000 expected below.
  unit.unitLife->TakeUnresistableDamage(unit, 400000);
  const std::map<std::string, int> stats = {{"effectDuration", 500},        {"hpPercentReduction", 200},
                                            {"damageIncreasePerTick", 100}, {"maxDamageIncrease", 1250},
                                            {"tickDuration", 100},          {"damageMultiplier", 0}};
  battle.Cast(CardId::ShieldBreak, {0, 0}, stats);
  battle.Run(1);
  EXPECT_EQ(Life(unit), 480000);
  EXPECT_EQ(unit.unitLife->currentDamageMultiplier(), 1100);
  battle.Run(1);
  EXPECT_EQ(unit.unitLife->currentDamageMultiplier(), 1200);
  battle.Run(6);
  EXPECT_EQ(unit.unitLife->currentDamageMultiplier(), 1300);  // only grows while it is below the maximum
  battle.Cast(CardId::ShieldBreak, {0, 0}, stats);
  battle.Run(1);
  EXPECT_EQ(Life(unit), 480000);  // the health reduction applies only once
  // The growing damage multiplier ends with its duration of 500 milliseconds. Removing the spell
  // effects then leaves 60% of the full maximum, as before the first cast.
  battle.Run(20);
  EXPECT_EQ(unit.unitLife->currentDamageMultiplier(), 1000);
  RemoveSpellEffects(unit);
  EXPECT_EQ(Life(unit), 600000);
}

TEST(Grow, LeavesAPermanentDifferenceOnTheManaCannon) {
  SpellBattle battle;
  battle.AddUnit(UnitId::ManaCannon);
  Unit& unit = battle.Start().Spawn(0, UnitId::ManaCannon, {0, -50000});
  battle.Cast(CardId::Grow, {0, -50000},
              {{"defaultGrowScale", 300},
               {"titanGrowScale", 0},
               {"tolvarkGrowScale", 500},
               {"meleeUnitRangeCutOff", 0},
               {"damageGrowMultiplier", 1000},
               {"healthGrowMultiplier", 0},
               {"rangeGrowMultiplier", 0}});
  battle.Run(30);
  // In the first test Grow reverts completely within this time, but this cannon keeps 200
  // thousandths of extra damage. A change that makes the revert exact for it too fails here.
  EXPECT_EQ(unit.AdjustDamageDealt(1000), 1200);
}

TEST(Protection, ChangesItsRadiusAndProtectsByUnitType) {
  SpellBattle battle;
  battle.Start();
  Unit& house = battle.Spawn(0, SpellBattle::House, {0, 0});
  Unit& far = battle.Spawn(0, SpellBattle::Post, {0, 4500});  // only reached by the expanded circle
  // The radius grows from 2000 to 4000 in the first second. The centre of the far unit is 500
  // beyond the maximum, so the hit test cannot go by centres alone.
  battle.Cast(CardId::Protection, {0, 0},
              {{"spellRadius", 1000},
               {"minRadius", 2000},
               {"maxRadius", 4000},
               {"expandDuration", 1000},
               {"contractDuration", 2000},
               {"circleDuration", 4000},
               {"effectDuration", 100},
               {"damageTakenMultiplierDecrease", 100},
               {"damageTakenByBuildingsMultiplierDecrease", 300},
               {"damageTakenByTitansMultiplierDecrease", 200}});
  battle.Run(1);
  // The house gets the reduction for buildings, 1000 - 300. The Post gets the general one later,
  // 1000 - 100 = 900.
  EXPECT_EQ(house.unitLife->currentDamageMultiplier(), 700);
  EXPECT_EQ(far.unitLife->currentDamageMultiplier(), 1000);
  battle.Run(19);  // the circle has reached its maximum
  EXPECT_EQ(far.unitLife->currentDamageMultiplier(), 900);
  // At 2.5 seconds the circle is contracting and no longer reaches the far unit, whose effect of
  // 100 milliseconds has run out.
  battle.Run(30);
  EXPECT_EQ(far.unitLife->currentDamageMultiplier(), 1000);
  // At 4.5 seconds the circle, which lasts 4 seconds, and its last effect are both over.
  battle.Run(40);
  EXPECT_EQ(house.unitLife->currentDamageMultiplier(), 1000);
}

TEST(Armor, Decays) {
  SpellBattle battle;
  battle.rules.MatchRuleset.ArmorDecayPerSecond = 100;
  battle.rules.MatchRuleset.MinArmorDecayPerSecond = 500;
  Unit& unit = battle.Start().Spawn(0, SpellBattle::Post, {0, 0});
  auto* armor = battle.context.Make<ArmorEffect>();
  // The percentage is in thousandths too: 5 of 1000000 health is 5000, and with the fixed 5000 the
  // armour starts at 10000. A tenth of it per second is 50 per frame.
  armor->armorAddPercent = 5;
  armor->armorAdd = 5000;
  unit.AddEffect(armor);
  battle.Run(1);
  EXPECT_EQ(unit.unitLife->currentArmor(), 10000 - 50);
  // Leaves 50, where a tenth per second would be almost nothing. The minimum of 500 per second
  // takes over, 25 per frame, so the armour is gone after two frames and the effect ends with it.
  unit.unitLife->RemoveArmor(9900);
  battle.Run(1);
  EXPECT_EQ(unit.unitLife->currentArmor(), 25);
  battle.Run(1);
  EXPECT_TRUE(unit.unitEffects.empty());
}

TEST(Wisp, FliesUntargetableUntilTheEnemyCastleIsInRange) {
  SpellBattle battle;
  battle.AddUnit(77, {{"attackRange", 8000}});
  Unit& unit = battle.Start().Spawn(0, 77, {0, 50000});
  unit.AddEffect(Make<FearEffect>(battle, 9000));
  // The duration of a minute is far longer than the test, so the wisp can only end by getting into
  // range. Its speed is 4000 * 1.5 = 6000, based on the wisp's own value instead of the unit's
  // 2000.
  const std::map<std::string, int> stats = {
      {"effectDuration", 60000}, {"moveSpeedMultiplierIncrease", 500}, {"wispBaseMoveSpeed", 4000}};
  battle.Cast(CardId::Wisp, {0, 50000}, stats);
  battle.Run(1);
  EXPECT_FALSE(unit.GetUnitEffect<FearEffect>());
  // The whole value is compared, to show that OnGround is gone while the unit flies.
  EXPECT_EQ(unit.gameUnitObjectFlags, int{ObjectFlags::Team1});
  EXPECT_EQ(unit.numbers.movementSpeed, 6000);
  battle.Cast(CardId::Wisp, {0, 50000}, stats);
  battle.Run(1);
  EXPECT_EQ(unit.unitEffects.size(), 1u);  // wisps cannot be targeted by spells
  battle.Run(30);
  EXPECT_TRUE(unit.unitEffects.empty());
  EXPECT_EQ(unit.numbers.movementSpeed, 2000);
  EXPECT_EQ(unit.gameUnitObjectFlags, ObjectFlags::Team1 | ObjectFlags::OnGround);
}

TEST(Stuns, LastUntilAllHaveEnded) {
  SpellBattle battle;
  Unit& unit = battle.Start().Spawn(0, SpellBattle::Footman, {0, 0});
  const auto held = [&] { return unit.unitMovement->movementState == MovementState::Immobilized; };
  unit.AddEffect(Make<StunEffect>(battle, 100));
  unit.AddEffect(Make<SpellStunEffect>(battle, 200));
  // After 150 milliseconds the first stun is over and the second still holds the unit.
  battle.Run(3);
  EXPECT_TRUE(held());
  battle.context.extensions.effects->Freeze(unit, 50);  // changes the first stun, even if it is from a spell
  EXPECT_EQ(unit.unitEffects.size(), 1u);
  battle.Run(2);
  EXPECT_FALSE(held());
}

TEST(Fear, RunsHomeAndBrakes) {
  SpellBattle battle;
  Unit& unit = battle.Start().Spawn(0, SpellBattle::Footman, {0, 0});
  // Fear swaps the unit's attack for a retreating one. The pointer is kept to check that the very
  // same object comes back.
  IUnitAttack* own = unit.unitAttack;
  battle.context.extensions.effects->Frighten(unit, 1000);
  EXPECT_TRUE(unit.unitAttack->retreating);
  battle.Run(20);
  const int64_t fled = unit.Position.Y;
  // Home is towards negative Y for player 0. At a speed of 2000 a second of flight covers at most
  // 2000.
  EXPECT_LT(fled, -1500);
  battle.Run(20);
  EXPECT_EQ(unit.unitAttack, own);
  const int draws = battle.draws();
  unit.AddEffect(Make<ConfusionUnitEffect>(battle, 2000));
  battle.Run(41);
  // Three choices at 0, 1 and 2 seconds, with two random draws each.
  EXPECT_EQ(battle.draws(), draws + 2 * 3);  // immediately, and then every second
}

}  // namespace
}  // namespace battle
