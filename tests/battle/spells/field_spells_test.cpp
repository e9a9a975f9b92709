// Spells that move, infect, summon and heal units.
#include "battle/simulation/context/mana_manager.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/unit_death.h"
#include "battle/simulation/units/unit_movement.h"
#include "battle/spells/cards/frost_spells.h"
#include "battle/spells/cards/lingering_spells.h"
#include "battle/spells/effects/buff_effects.h"
#include "battle/spells/effects/control_effects.h"
#include "battle/spells/effects/movement_effects.h"
#include "battle/spells/effects/soul_effects.h"
#include "catalogue/cards.h"
#include "tests/battle/spells/spell_battle.h"

namespace battle {
namespace {

// Slowing builds up by 500 per second, which is 25 per frame, so twelve frames reach the maximum
// of 300 and the speed is 700. The next frame turns the slowing into a freeze: the speed number
// returns to 1000, the damage is dealt once, and a stun holds the unit instead.
TEST(Blizzard, SlowsGraduallyAndFreezes) {
  SpellBattle battle;
  battle.AddUnit(77, {{"movementSpeed", 1000}, {"targetSearchRadius", 100}});
  Unit& unit = battle.Start().Spawn(0, 77, {0, 0});
  battle.Cast(CardId::Blizzard, {0, 0},
              {{"effectDuration", 9000},
               {"moveSpeedMultiplierDecrease", 500},
               {"maxMoveSpeedMultiplierDecrease", 300},
               {"attackSpeedMultiplierDecrease", 1000},
               {"freezeDuration", 400},
               {"freezeDamage", 70},
               {"freezeDamageVsTitans", 0},
               {"speed", 0},
               {"turnSpeed", 0},
               {"maxMoveDuration", 90000},
               {"moveRadius", 1000}});
  battle.Run(1);  // the effect is added after the unit's own update
  // A reference, so the later checks read the current speed.
  const IntModifier& speed = unit.numbers.movementSpeed;
  battle.Run(12);
  EXPECT_EQ(speed, 700);
  EXPECT_EQ(Life(unit), 100000);
  battle.Run(1);
  EXPECT_EQ(speed, 1000);
  EXPECT_EQ(Life(unit), 100000 - 70);
  ASSERT_TRUE(unit.GetUnitEffect<SpellStunEffect>());
  // Far longer than the freeze of 400 milliseconds.
  battle.Run(50);
  EXPECT_EQ(unit.unitEffects.size(), 1u);  // stays frozen while the storm is there
}

// The units belong to player 1, whose way leads towards negative Y, so a growing Y can only come
// from the wave.
TEST(TidalWave, PushesUnitsInItsPath) {
  SpellBattle battle;
  battle.AddUnit(77, {{"targetSearchRadius", 100}});
  battle.Start();
  Unit& near = battle.Spawn(1, 77, {0, 0});
  Unit& far = battle.Spawn(1, 77, {0, 12000});
  battle.Cast(CardId::TidalWave, {0, 0},
              {{"rectWidth", 8000},
               {"rectHeight", 6000},
               {"speed", 10000},
               {"knockbackFactor", 500},
               {"titanKnockbackFactor", 0},
               {"effectDuration", 2000}});
  // In one second the wave moves 10000. With half its height of 6000 ahead of its centre it just
  // reaches the far unit at 12000, which is why that one needs to move only a little.
  battle.Run(20);
  EXPECT_GT(near.Position.Y, 2000);
  EXPECT_GT(far.Position.Y, 12100);
}

TEST(GravityWell, PullsUnitsAndRepulsionDamagesThem) {
  SpellBattle battle;
  battle.AddUnit(77, {{"targetSearchRadius", 100}});
  Unit& unit = battle.Start().Spawn(1, 77, {3000, 0});
  // A building does not move, but the well still shows its effect on it.
  Unit& house = battle.Spawn(1, SpellBattle::House, {0, 3000});
  const std::map<std::string, int> stats = {{"knockbackSpeed", 1000},
                                            {"swirlMagnitude", 0},
                                            {"damagePerTick", 10},
                                            {"titanDamagePerTick", 20},
                                            {"tickDuration", 100}};
  battle.Cast(CardId::GravityWell, {0, 0}, stats);
  battle.Run(20);
  EXPECT_LT(unit.Position.X, 1500);
  EXPECT_EQ(house.Position, Vector2Fixed(0, 3000));
  EXPECT_TRUE(GetShownEffect<VisualizerEffect>(house, UnitEffectId::GravityWell));
  // The shown effect must go away together with the well.
  battle.Run(5);
  EXPECT_FALSE(GetShownEffect<VisualizerEffect>(house, UnitEffectId::GravityWell));
  battle.Cast(CardId::RepulsionStorm, {0, 0}, stats);
  battle.Run(21);
  // Ten ticks of 10 in 21 frames, with one tick of tolerance. The expectation counts from full
  // health, so the earlier well, cast with the same damage values, must not have hurt the house.
  EXPECT_NEAR(Life(house), 1000000 - 100, 10);
}

TEST(Contagion, InfectsEveryoneAtFirstSpreadsAndReducesHealing) {
  SpellBattle battle;
  battle.Start();
  std::vector<Unit*> units;
  for (int x : {-2000, 0, 2000}) units.push_back(&battle.Spawn(1, SpellBattle::Post, {x, 0}));
  const int draws = battle.draws();
  // Not const, because the second half of the test reuses the map with other values.
  std::map<std::string, int> stats = {
      {"spreadChance", 0},   {"secondaryRadius", 100}, {"damagePerTick", 500}, {"titanDamagePerTick", 0},
      {"tickDuration", 100}, {"maxDuration", 9000},    {"numberOfTicks", 3},   {"millimultiplierHealingReduced", 600}};
  battle.Cast(CardId::Contagion, {0, 0}, stats);
  battle.Run(1);
  // Two draws for each of the three units in the first frame, even with a spreadChance of 0.
  EXPECT_EQ(battle.draws(), draws + 3 + 3);
  units[0]->unitLife->TakeUnresistableDamage(*units[0], 10000);
  // The infection takes away 600 thousandths of the healing, so 400 of 1000 remain. No tick has
  // done damage yet.
  units[0]->unitLife->HealDamage(*units[0], 1000);
  EXPECT_EQ(Life(*units[0]), 1000000 - 10000 + 400);
  // Three ticks of 500 end the infection long before its maxDuration. The middle unit was not
  // touched otherwise, so it shows the plain sum of 1500.
  battle.Run(9);
  for (Unit* unit : units) EXPECT_TRUE(unit->unitEffects.empty());
  EXPECT_EQ(Life(*units[1]), 1000000 - 1500);

  // From unit to unit: to the neighbour at once, and to the next one with the neighbour's first tick.
  stats["spreadChance"] = 1000, stats["secondaryRadius"] = 1500, stats["spellRadius"] = 100;
  // A spell radius of 100 infects only the first unit directly. The chance of 1000 makes spreading
  // certain, and a secondary radius of 1500 reaches the neighbour but not the last unit, 4000
  // away.
  battle.Cast(CardId::Contagion, units[0]->Position, stats);
  const auto infected = [&] {
    return std::ranges::count_if(units, [](Unit* one) { return !one->unitEffects.empty(); });
  };
  battle.Run(1);
  EXPECT_EQ(infected(), 2);
  // At 200 milliseconds the first infection still has a tick to go, so all three are counted at
  // once.
  battle.Run(3);
  EXPECT_EQ(infected(), 3);
}

TEST(Healing, RayCircleAndReinforcement) {
  SpellBattle battle;
  Unit& house = battle.Start().Spawn(0, SpellBattle::House, {0, 0});
  Unit& other = battle.Spawn(0, SpellBattle::House, {2000, 0});
  for (Unit* unit : {&house, &other}) unit->unitLife->TakeUnresistableDamage(*unit, 900000);
  // The cap decides here: 100000 left + 200000 = 300000.
  battle.Cast(CardId::HealingRay, {0, 0}, {{"healMultiplier", 300}, {"maxMillihealthHealed", 200000}});
  battle.Run(1);
  EXPECT_EQ(Life(house), 300000);
  const std::map<std::string, int> circle = {
      {"healthPerSecond", 20000}, {"healthPerSecondTitan", 0}, {"circleDuration", 950}, {"effectDuration", 100}};
  // 20000 per second is 1000 per frame. The circle lasts 19 frames and its effect two more, which
  // makes 21.
  battle.Cast(CardId::HealingCircle, {0, 0}, circle);
  battle.Cast(CardId::HealingCircle, {0, 0}, circle);
  battle.Run(40);
  EXPECT_EQ(Life(house), 300000 + 21 * 1000);  // regenerates only once, even under two circles
  battle.Cast(CardId::Reinforce, {0, 0}, {{"maxMillihealthAdded", 100000}});
  battle.Run(1);
  // The added 100000 is shared by both houses. If each got it, the sum would be 2200000. Both had
  // 321000 before, so the ray and the circles treated them alike.
  EXPECT_EQ(house.numbers.maxHealth + other.numbers.maxHealth, 2100000);
  EXPECT_EQ(Life(house) + Life(other), 2 * 321000 + 100000);
}

TEST(Unsummon, RefundsTheMana) {
  SpellBattle battle;
  battle.AddUnit(77);
  // The unit just added is the last rule. Its mana value is set before Start.
  battle.rules.Units.back().Mana = 3000;
  battle.Start();
  battle.Spawn(1, 77, {0, 0});
  battle.Spawn(1, SpellBattle::Post, {1000, 0});  // has no mana value
  const int64_t mana = battle.context.manaManager->currentPlayerMilliMana(1);
  battle.Cast(CardId::Unsummon, {0, 0}, {{"effectDuration", 0}});
  battle.Run(1);
  // The 20 is the normal income of one frame.
  EXPECT_EQ(battle.context.manaManager->currentPlayerMilliMana(1), mana + 20 + 3000);
  EXPECT_EQ(battle.context.manaManager->GetPendingManaBoosts(1).size(), 1u) << "the player sees it fly back";
  // The three units a player starts with and the Post, which stays.
  EXPECT_EQ(battle.context.unitTracker->activePlayerUnitCount[1], 3 + 1);
}

const std::map<std::string, int> Summon = {
    {"spawnInMilliseconds", 0},       {"unitsPerSpawn", 3},    {"spawnPattern", 7},
    {"spawnPositionOffset", 0},       {"spawnedUnitLevel", 1}, {"minimumGapSize", 2},
    {"entranceOffsetMilliseconds", 0}};

TEST(Brambles, GrowBeyondTheirPattern) {
  // A request for 3 still grows 8, without any random draw. A request for 24 grows exactly 24 and
  // takes 8 draws.
  const struct { int units, grown, draws; } cases[] = {{3, 8, 0}, {24, 24, 8}};
  for (const auto& c : cases) {
    SpellBattle battle;
    battle.Start();
    std::map<std::string, int> stats = Summon;
    stats["unitsPerSpawn"] = c.units;
    const int draws = battle.draws();
    battle.CastSummoning(CardId::BramblePatch, SpellBattle::Post, {0, 0}, stats);
    battle.Run(1);
    EXPECT_EQ(battle.context.unitTracker->activePlayerUnitCount[0], 3 + c.grown);
    EXPECT_EQ(battle.draws(), draws + c.draws);
  }
}

TEST(Wall, RisesFromTheMiddleAndIsBreachedByAGap) {
  SpellBattle battle;
  battle.Start();
  // A copy, so that the shared values stay as they are for other tests.
  std::map<std::string, int> stats = Summon;
  stats["unitsPerSpawn"] = 6;
  stats["spawnInMilliseconds"] = 100;
  battle.CastSummoning(CardId::Wall, SpellBattle::House, {3000, 40000}, stats);
  battle.Run(1);
  const std::vector<Unit*>& units = battle.context.unitTracker->activePlayerUnits[0];
  const auto places = [&] {
    std::string text;
    // The first three units are those the battle starts with, so the wall begins at index 3.
    for (size_t i = 3; i < units.size(); ++i) text += std::to_string(units[i]->Position.X) + " ";
    return text;
  };
  // The middle stands at 0 although the card was aimed at 3000.
  EXPECT_EQ(places(), "0 ");
  EXPECT_EQ(units[3]->Position.Y, 18000);  // the limit of the player's spawn area
  // One segment every 100 milliseconds, alternating right and left: after ten frames there are
  // five.
  battle.Run(9);
  EXPECT_EQ(places(), "0 1000 -1000 2000 -2000 ");
  // Taken before anyone dies, so that later changes to the list cannot shift the indices.
  Unit& right = *units[4];
  Unit& left = *units[5];
  Unit& farRight = *units[6];
  right.unitDeath->HandleDeath(right);
  left.unitDeath->HandleDeath(left);
  battle.Run(1);
  // The middle segment is still standing between them.
  EXPECT_TRUE(farRight.gameUnitObjectFlags & ObjectFlags::TeamMask);
  // Now the neighbours at 1000 and 2000 are both gone. That is a gap of two, the minimumGapSize,
  // and the rest of the wall falls, including the middle.
  farRight.unitDeath->HandleDeath(farRight);
  battle.Run(1);
  EXPECT_FALSE(units[3]->gameUnitObjectFlags & ObjectFlags::TeamMask);
}

TEST(Portal, SpawnsTroopsWithArmour) {
  SpellBattle battle;
  battle.Start();
  const std::map<std::string, int> stats = {{"effectDuration", 5000}, {"armorPercentAdd", 100}, {"armorAdd", 500},
                                            {"minRiseDelay", 100},    {"maxRiseDelay", 100},    {"riseDuration", 200}};
  battle.Cast(CardId::Portal, {0, 5000}, stats);
  battle.Cast(CardId::Portal, {0, -30000}, stats);
  battle.Run(1);
  UnitStats& footman = battle.context.unitFactory->GetUnitStatForSpawn(SpellBattle::Footman, 0, 0, 0);
  battle.context.unitFactory->SpawnUnitsAtCastle(0, footman, 1, 1);
  Unit& unit = *battle.context.unitTracker->activePlayerUnits[0].back();
  // The unit comes out 9750 in front of the second portal, not at the castle.
  EXPECT_EQ(unit.Position, Vector2Fixed(0, -30000 + 9750));
  // 100 thousandths of 100000 health, and 500 on top.
  EXPECT_EQ(unit.unitLife->currentArmor(), 10500);
  EXPECT_EQ(unit.gameUnitObjectFlags, int{ObjectFlags::Team1});
  // Equal minimum and maximum delays fix the time: 100 + 200 milliseconds are six frames, so the
  // effect is there after five and gone after six. While rising, the unit does not count as on the
  // ground.
  battle.Run(5);
  EXPECT_TRUE(unit.GetUnitEffect<PortalSpawnRiseEffect>());
  battle.Run(1);
  EXPECT_FALSE(unit.GetUnitEffect<PortalSpawnRiseEffect>());
}

TEST(Retreat, SendsUnitsToTheirOwnCastles) {
  SpellBattle battle;
  battle.Start();
  Unit& red = battle.Spawn(0, SpellBattle::Footman, {0, 0});
  Unit& blue = battle.Spawn(1, SpellBattle::Footman, {2000, 0});
  battle.Cast(CardId::Retreat, {0, 0}, {{"returnDelay", 0}});
  battle.Run(1);
  // Each lands 13200 in front of its own castle. The tolerance leaves room for a few steps.
  EXPECT_NEAR(red.Position.Y, -70000 + 13200, 200);
  EXPECT_NEAR(blue.Position.Y, 70000 - 13200, 200);
}

TEST(Souls, LoseValueOnTheirWay) {
  SpellBattle battle;
  battle.AddUnit(77);
  battle.rules.Units.back().Mana = 3000;
  UnitRule rule = FootmanRule(78, {{"consumeAllySouls", 0},
                                   {"soulDecayPerSecond", 1000},
                                   {"soulDecayPerSecondTitan", 0},
                                   {"soulMoveSpeed", 0},
                                   {"soulMoveDurationMin", 500},
                                   {"soulHealPercentPerMana", 0}});
  battle.Start();
  Unit& dead = battle.Spawn(1, 77, {0, 0});
  const HarbingerStat stat(rule, dead.unitStats());
  FlyingSouls souls;
  // The soul starts and ends at the same unit, so only the minimum duration of 500 milliseconds
  // decides when it arrives.
  souls.Add(stat, dead, dead);
  for (int i = 0; i < 9; ++i) EXPECT_EQ(souls.Fly(50), 0);
  // Fly returns nothing until the soul arrives in the tenth step. Only the nine steps before count
  // for the decay: 3000 - 9 * 50 = 2550.
  EXPECT_EQ(souls.Fly(50), 2550);
  EXPECT_TRUE(souls.activeSouls.empty());
}

}  // namespace
}  // namespace battle
