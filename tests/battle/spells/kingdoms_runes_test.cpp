/*
 * Checks the bonuses of kingdoms and the runes: how they change units, cards and mana, when they
 * end, and how the runes are described to the player. Two derived battles prepare the profiles and
 * rules in their constructors, so a test can still adjust them before Start. Runes are activated
 * straight through the context's extensions, without casting a card. Time again moves in frames of
 * 50 milliseconds, and levels in the battle count from 0.
 */
#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/context/mana_manager.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/unit_movement.h"
#include "battle/spells/effects/buff_effects.h"
#include "battle/spells/effects/control_effects.h"
#include "battle/spells/effects/damage_effects.h"
#include "battle/spells/runes.h"
#include "catalogue/cards.h"
#include "catalogue/runes.h"
#include "catalogue/units.h"
#include "tests/battle/spells/spell_battle.h"

namespace battle {
namespace {

// A battle in which both players have the same kingdom, whose bonus lasts for one second.
class KingdomBattle : public SpellBattle {
 public:
  // One rule carries the values of all the kingdoms tested, and each kingdom uses only its own.
  // Profiles and rules have to be complete before Start, which sets up the bonuses.
  explicit KingdomBattle(KingdomId kingdom) {
    // This is also how long the bonus lasts, 20 frames.
    rules.MatchRuleset.StartGameEndTime = 1000;
    for (PlayerProfile& profile : context.playerProfiles) profile.CurrentKingdom = int(kingdom);
    KingdomRule rule;
    rule.KingdomId = kingdom;
    rule.Stats = {{"healthMultiplierIncrease", 200},
                  {"damageMultiplierIncrease", 100},
                  {"rangeMultiplierIncrease", 300},
                  {"speedMultiplierIncrease", 500},
                  {"tickDuration", 200},
                  {"manaIncreasePerTick", 1}};
    rules.Kingdoms.push_back(rule);
  }
};

// Maximum and current health are both listed, because a health bonus must raise and lower them
// together.
std::string RuneNumbers(const Unit& unit) {
  const UnitNumbers& numbers = unit.numbers;
  std::ostringstream text;
  text << numbers.maxHealth << ' ' << Life(unit) << ' ' << numbers.damage.plain << ' ' << numbers.targetSearchRadius
       << ' ' << numbers.movementSpeed;
  return text.str();
}

TEST(Kingdoms, GiveATemporaryBonus) {
  const char* usualUnit = "100000 100000 10000 20000 2000";
  const char* usualCastle = "100000 100000 10000 20000 2000";
  // What a unit and a castle show during the bonus. Some kingdoms strengthen only one of the two:
  // Desert gives the castle 10% more damage and 30% more search radius, Volcano gives the units
  // damage. Necropolis changes no numbers, since its bonus is mana.
  const struct {
    KingdomId kingdom;
    const char *unit, *castle;
  } cases[] = {
      {KingdomId::AncientRuins, "120000 120000 10000 20000 2000", usualCastle},
      {KingdomId::Desert, usualUnit, "100000 100000 11000 26000 2000"},
      {KingdomId::Necropolis, usualUnit, usualCastle},
      {KingdomId::Woodlands, "100000 100000 10000 20000 3000", "100000 100000 10000 20000 3000"},
      {KingdomId::Volcano, "100000 100000 11000 20000 2000", usualCastle},
  };
  for (const auto& c : cases) {
    KingdomBattle battle(c.kingdom);
    battle.Start();
    Unit& red = battle.Spawn(0, SpellBattle::Footman, {0, -50000});
    Unit& blue = battle.Spawn(1, SpellBattle::Footman, {0, 50000});
    EXPECT_EQ(RuneNumbers(red), c.unit);
    EXPECT_EQ(RuneNumbers(*battle.context.redCastleUnit), c.castle);
    battle.Run(20);  // player 1's handler is skipped in the frame in which player 0's bonus ends
    EXPECT_EQ(RuneNumbers(red), usualUnit);
    EXPECT_EQ(RuneNumbers(blue), c.unit);
    battle.Run(1);
    EXPECT_EQ(RuneNumbers(blue), usualUnit);
    EXPECT_EQ(RuneNumbers(*battle.context.blueCastleUnit), usualCastle);
    // Extending a bonus that has ended starts it again at once, without waiting for a frame. 100
    // milliseconds are two frames, and the third allows for the skipped handler of player 1.
    for (IKingdomBonus* bonus : battle.context.kingdomBonusFrameHandlers) bonus->ExtendKingdomBonus(100);
    EXPECT_EQ(RuneNumbers(red), c.unit);
    battle.Run(3);
    EXPECT_EQ(RuneNumbers(red), usualUnit);
    EXPECT_EQ(RuneNumbers(blue), usualUnit);
  }
}

TEST(Kingdoms, NecropolisGivesMana) {
  KingdomBattle battle(KingdomId::Necropolis);
  // Without income or starting mana, all the mana seen comes from the bonus.
  battle.rules.MatchRuleset.MilliManaPerSecond = 0;
  battle.rules.MatchRuleset.StartingMillimana = 0;
  battle.Start();
  std::string mana;
  for (int frame = 1; frame <= 25; ++frame) {
    battle.Run(1);
    mana += std::to_string(battle.context.manaManager->playerMana(0));
  }
  // One mana every 200 milliseconds shows up in frames 5, 9, 13 and 17. The fifth would show in
  // frame 21, but the bonus ends after 20 frames, so it stays at 4.
  EXPECT_EQ(mana, "0000111122223333444444444");
}

TEST(Kingdoms, CancelledBonusIsRestoredOnce) {
  KingdomBattle battle(KingdomId::Woodlands);
  Unit& unit = battle.Start().Spawn(0, SpellBattle::Footman, {0, -50000});
  battle.Run(1);
  IKingdomBonus& bonus = *battle.context.kingdomBonusFrameHandlers[0];
  bonus.CancelKingdomBonusForTutorial();
  EXPECT_EQ(unit.numbers.movementSpeed, 2000);
  // The extension brings the bonus back for exactly its own 500 milliseconds, ten frames. The 950
  // that were left when it was cancelled are lost.
  bonus.ExtendKingdomBonus(500);
  battle.Run(9);
  EXPECT_EQ(unit.numbers.movementSpeed, 3000);
  battle.Run(1);
  EXPECT_EQ(unit.numbers.movementSpeed, 2000);
}

TEST(Kingdoms, BonusThatNeverBeganLastsHalfAsLongIfExtended) {
  KingdomBattle battle(KingdomId::Woodlands);
  // Leaves no time for the bonus, so it has not begun when it is extended.
  battle.rules.MatchRuleset.StartGameEndTime = 0;
  Unit& unit = battle.Start().Spawn(0, SpellBattle::Footman, {0, -50000});
  battle.Run(1);
  EXPECT_EQ(unit.numbers.movementSpeed, 2000);
  battle.context.kingdomBonusFrameHandlers[0]->ExtendKingdomBonus(500);
  // 500 milliseconds would be ten frames, but the bonus is gone after the fifth.
  battle.Run(4);
  EXPECT_EQ(unit.numbers.movementSpeed, 3000);
  battle.Run(1);
  EXPECT_EQ(unit.numbers.movementSpeed, 2000);
}

TEST(Kingdoms, UnknownKingdomsAreRejected) {
  KingdomBattle battle(KingdomId::AncientRuins);
  // No rule exists for this number, and Start is expected to fail instead of running without a
  // bonus.
  battle.context.playerProfiles[0].CurrentKingdom = 9;
  EXPECT_THROW(battle.Start(), std::exception);
}

class RuneBattle : public SpellBattle {
 public:
  // The units that the runes spawn need rules of their own. Level 3 raises damage by 10% three
  // times, which is where factors of 1.331 in the tests below come from.
  RuneBattle() {
    AddPost(UnitId::Bramble);
    AddPost(UnitId::Tentacle);
    AddPost(UnitId::SwordsmanTower);
    context.playerProfiles[0].Level = 3;
  }
  // At its second level. At the first one, all its values would be 0.
  void Activate(int runeId, const std::map<std::string, int>& stats) {
    // Has to happen before the activation, which reads the values by rune level. The 1 passed
    // below selects the second entry.
    RuneRule& rule = rules.CreateRuneRule(runeId);
    for (const auto& [key, value] : stats) rule.Stats[key] = {0, value};
    EXPECT_TRUE(context.extensions.runes->ActivateRune(context, 0, runeId, 1));
  }
  // Includes the three units that each player has from the start.
  int Units(int player) { return context.unitTracker->activePlayerUnitCount[player]; }
};

TEST(Runes, RaiseCardLevelsTemporarily) {
  RuneBattle battle;
  battle.rules.MatchRuleset.TimeLimit = 200;  // the battle ends in the same frame as the first rune
  battle.rules.MatchRuleset.OvertimeTimeLimit = 0;
  battle.Start();
  PublicDeck& deck = battle.context.playerProfiles[0].ActiveDeck;
  // Looks the card up again on each call, so it sees the level of the moment.
  const auto level = [&] { return battle.context.cardFactory->GetCardStat(0, SpellBattle::Troop).cardLevel; };
  battle.Activate(2, {{"duration", 200}});
  EXPECT_EQ(level(), 1);
  EXPECT_TRUE(deck.TroopsBoosted);
  battle.Run(4);
  EXPECT_EQ(level(), 0);
  EXPECT_FALSE(deck.TroopsBoosted);

  // This reference is kept across the activation, so the test relies on the rune changing the stat
  // object in place.
  auto& troop = static_cast<SpawnUnitAtCastleCardStat&>(battle.context.cardFactory->GetCardStat(0, SpellBattle::Troop));
  battle.Activate(8, {{"spawnCountMultiplier", 500}, {"duration", 200}});
  // 3 * 1.5 = 4.5 is rounded up to 5. Afterwards the count must be 3 again, which dividing 5 by
  // 1.5 would not give exactly.
  EXPECT_EQ(troop.spawnCount, 5);
  battle.Run(4);
  EXPECT_EQ(troop.spawnCount, 3);
}

TEST(Runes, AffectUnitsSpawnedMeanwhile) {
  RuneBattle battle;
  battle.Start();
  // The duration of 200 is the time in which spawned units get the effect, and effectDuration is
  // how long each keeps it.
  battle.Activate(4, {{"damageMultiplierIncrease", 500},
                      {"moveSpeedMultiplierIncrease", 0},
                      {"effectDuration", 400},
                      {"duration", 200}});
  battle.Activate(5, {{"baseDamagePerTick", 1000}, {"radius", 3000}, {"duration", 200}});
  Unit& own = battle.Spawn(0, SpellBattle::Post, {0, 0});
  Unit& enemy = battle.Spawn(1, SpellBattle::Post, {0, 2000});
  EXPECT_EQ(own.AdjustDamageDealt(1000), 1500);
  EXPECT_FALSE(own.unitLife->isDamageImmune());
  EXPECT_TRUE(enemy.unitEffects.empty());
  battle.Run(10);
  // A single tick in half a second: 1000 * 1.331.
  EXPECT_EQ(Life(enemy), 1000000 - 1331);
  // Spawned after the 200 milliseconds, so neither rune touches it.
  EXPECT_TRUE(battle.Spawn(0, SpellBattle::Post, {5000, 0}).unitEffects.empty());
  EXPECT_EQ(own.AdjustDamageDealt(1000), 1000);
  own.unitLife->SetDamageImmune();
  EXPECT_TRUE(own.unitLife->isDamageImmune()) << "the rune takes away nothing that it has not given";
}

TEST(Runes, SpawnUnitsOverTime) {
  RuneBattle battle;
  battle.Start();
  // Set before the rune is activated, as the extra two levels come from it.
  battle.context.boostedCard = CardId::Tentacle;
  battle.Activate(12, {{"spawnCount", 4}, {"duration", 300}});
  std::string units;
  // The count is taken before each frame. The first Tentacle is there at once and the last after
  // 300 milliseconds, so four of them come 300 / 3 = 100 apart, every second frame.
  for (int frame = 0; frame < 8; ++frame, battle.Run(1)) units += std::to_string(battle.Units(0));
  EXPECT_EQ(units, "44556677");
  const auto level = [&] { return battle.context.unitTracker->activePlayerUnits[0].back()->unitStats().level; };
  EXPECT_EQ(level(), 3 + 2) << "the player's level, and two for the card of the day";
  battle.Activate(7, {{"brambleCount", 20}});
  battle.Run(1);
  EXPECT_EQ(battle.Units(0), 7 + 20);
  battle.Activate(10, {{"currentHealthMultiplier", 500}});
  const Unit& tower = *battle.context.unitTracker->activePlayerUnits[0].back();
  // The multiplier lowers only the current health. The maximum stays whole, so the towers can be
  // healed.
  EXPECT_EQ(Life(tower), 500000);
  EXPECT_EQ(tower.numbers.maxHealth, 1000000);
  battle.Activate(20, {{"levelAdjustment", -2}});
  // Two towers from the rune before, and three troops from this one.
  EXPECT_EQ(battle.Units(0), 7 + 20 + 2 + 3);
  EXPECT_EQ(level(), 1);
  // 1 - 2 would be negative, so this reaches the lower limit.
  battle.context.playerProfiles[0].Level = 1;
  battle.Activate(20, {{"levelAdjustment", -2}});
  EXPECT_EQ(level(), 0) << "never below the first level";
}

TEST(Runes, AffectExistingUnits) {
  RuneBattle battle;
  battle.Start();
  Unit& own = battle.Spawn(0, SpellBattle::Post, {0, 0});
  Unit& enemy = battle.Spawn(1, SpellBattle::Post, {0, -60000});
  Unit& castle = *battle.context.redCastleUnit;
  // Lets the battle run a frame with both units before the runes look for their targets.
  battle.Run(1);
  battle.Activate(6, {{"damageTakenMultiplierDecrease", 400}, {"effectDuration", 100}});
  EXPECT_EQ(castle.unitLife->currentDamageMultiplier(), 600);
  battle.Activate(11, {{"armorPercentAdd", 100}});
  EXPECT_EQ(own.unitLife->currentArmor(), 100000);
  // Only the unit gets armour, a tenth of its 1000000 health.
  EXPECT_EQ(castle.unitLife->currentArmor(), 0);
  battle.Activate(13, {{"effectDuration", 100}});
  EXPECT_TRUE(IsSpellImmune(own));
  battle.Activate(15, {{"effectDuration", 100}});
  EXPECT_TRUE(enemy.GetUnitEffect<ConfusionUnitEffect>());
  battle.Run(5);
  // Costs 10000 first, because healing at full health could not be seen. Under the rune the same
  // blow gives back half: 90000 + 5000 = 95000.
  castle.unitLife->TakeDamage(castle, 10000);
  battle.Activate(17, {{"reverseDamageMultiplier", 500}, {"effectDuration", 100}});
  castle.unitLife->TakeDamage(castle, 10000);
  EXPECT_EQ(Life(castle), 95000);
  // The reversal has to end before the next rune is tried.
  battle.Run(5);
  battle.Activate(22, {{"damage", 100000},
                       {"damageVsBuilding", 0},
                       {"damageVsTitan", 0},
                       {"splashRadius", 20000},
                       {"knockbackVelocity", 1000},
                       {"knockbackDuration", 500},
                       {"tickDuration", 100},
                       {"damagePerTick", 0},
                       {"damagePerTickVsTitan", 0},
                       {"damagePerTickVsBuilding", 0}});
  // 100000 * 1.331. The enemy stands 10000 from the castle, within the splash radius, and takes
  // the general damage, not the 0 for buildings and titans.
  EXPECT_EQ(Life(enemy), 1000000 - 133100);
  EXPECT_EQ(Life(castle), 95000);
  // The castle's own damage must not keep any trace of the blow.
  EXPECT_EQ(castle.numbers.damage.plain, 10000);
}

TEST(Runes, SayFromWhichLevelTheirUpgradeHelps) {
  RuneBattle battle;
  battle.Start();
  // Both entries lower the level, by 4 and by 3, so at low player levels both end at the lowest
  // one and the upgrade changes nothing.
  battle.rules.CreateRuneRule(RuneId::Charge).Stats["levelAdjustment"] = {-4, -3};
  // Plays the rune for real and reads the level of the troop spawned last. The expected hint thus
  // follows from what the rune does, and text and effect cannot drift apart.
  const auto levelOfTroops = [&](int runeLevel) {
    battle.context.extensions.runes->ActivateRune(battle.context, 0, RuneId::Charge, runeLevel);
    return battle.context.unitTracker->activePlayerUnits[0].back()->unitStats().level;
  };
  for (int level = 1; level <= 7; ++level) {
    // The hint counts levels from 1, the profile from 0. At 5 the profile has 4, which gives 0 for
    // the first rune level and 1 for the second. At 4 both give 0.
    battle.context.playerProfiles[0].Level = level - 1;
    const bool helps = levelOfTroops(1) > levelOfTroops(0);
    EXPECT_EQ(TolvarkRuneImplementation::GetRuneUpgradeHint(battle.rules, level, RuneId::Charge, 1),
              helps ? "" : "The next level helps from your level 5 on.");
  }
}

TEST(Runes, HaveDescriptions) {
  // Descriptions need only the rules, not a battle.
  BattleRuleset rules;
  const auto add = [&](int rune, const std::map<std::string, std::vector<int>>& stats) {
    RuneRule& rule = rules.CreateRuneRule(rune);
    for (const auto& [key, values] : stats) rule.Stats[key] = values;
  };
  add(2, {{"duration", {10000, 12500}}});
  add(5, {{"radius", {4000}}, {"baseDamagePerTick", {100000}}, {"duration", {9000}}});
  add(4, {{"damageMultiplierIncrease", {200}}, {"moveSpeedMultiplierIncrease", {300}}, {"duration", {9000}}});
  add(10, {{"currentHealthMultiplier", {500}}});
  add(12, {{"spawnCount", {6, 7}}, {"duration", {9000}}});
  add(16, {{"boulderCount", {3, 4}}, {"duration", {5000}}});
  add(17, {{"reverseDamageMultiplier", {400}}, {"effectDuration", {6000}}});
  add(20, {{"levelAdjustment", {-2, 0}}});
  add(22, {{"damage", {1000000}}, {"damageVsTitan", {500000}}});
  const auto describe = [&](int rune, int level) {
    return TolvarkRuneImplementation::GetRuneDescription(rules, 3, level, rune);
  };
  // Rune level 7 is beyond the two values, so the last one is used.
  EXPECT_EQ(describe(2, 7), "For 12.5 seconds your troop cards count one level higher.");
  // Here the player's level 3 counts from 1 and raises the damage only twice: 100 * 1.21 = 121.
  // The radius of 4000 is shown as 4 steps.
  EXPECT_EQ(describe(5, 0),
            "Warriors who join within 9 seconds hurt every enemy within 4 steps: 121 damage twice a second.");
  EXPECT_EQ(describe(4, 0), "Warriors who join within 9 seconds deal 20% more damage and run 30% faster.");
  EXPECT_EQ(describe(10, 0), "Two Swordsman Towers of level 3 rise before your towers, with 50% of the usual health.");
  EXPECT_EQ(describe(12, 1), "7 Tentacles rise all over the field within 9 seconds.");
  EXPECT_EQ(describe(16, 1), "4 Boulders of level 3 roll out from your side within 5 seconds.");
  EXPECT_EQ(describe(17, 0), "For 6 seconds blows heal your castle and towers, by 40% of their damage.");
  EXPECT_EQ(describe(20, 0), "All your troop cards march out at once. Level: yours - 2, at least 1.");
  // Thousands are separated by a no-break space. The values for the throw are not in the rule and
  // count as 0.
  EXPECT_EQ(
      describe(22, 0),
      "Your castle deals 1\u00A0210 damage to all enemies around it, 605 to titans, and throws them back 0 steps.");
  // A rune without a rule gets an empty text, not an error.
  EXPECT_EQ(describe(9, 0), "");
  // The last argument switches the wording to the opponent's side. The numbers stay the same.
  EXPECT_EQ(TolvarkRuneImplementation::GetRuneDescription(rules, 3, 7, 2, true),
            "For 12.5 seconds their troop cards count one level higher.");
  EXPECT_EQ(TolvarkRuneImplementation::GetRuneDescription(rules, 3, 0, 20, true),
            "All their troop cards march out at once. Level: theirs - 2, at least 1.");
  // Only the value that grows with the rune's level, for the level asked for.
  EXPECT_EQ(TolvarkRuneImplementation::GetRuneUpgradeStat(rules, 2, 0), "10 seconds");
  EXPECT_EQ(TolvarkRuneImplementation::GetRuneUpgradeStat(rules, 12, 1), "7 Tentacles");
  EXPECT_EQ(TolvarkRuneImplementation::GetRuneUpgradeStat(rules, 16, 1), "4 Boulders");
}

}  // namespace
}  // namespace battle
