/*
 * Casts strike spells at placed units and checks the frames, amounts and random draws of their
 * damage. Each test starts a SpellBattle, spawns its targets, casts with the shared Strike values
 * as changed by With, and then advances the battle through Losses or Run. A frame lasts 50 ms and
 * a cast takes effect in the first one, so an impact 500 ms later shows up in frame 11.
 */
#include "catalogue/cards.h"
#include "tests/battle/spells/spell_battle.h"

namespace battle {
namespace {

// Must equal the maxHealth that AddPost gives, because the tests subtract the expected losses from
// it.
constexpr int Full = 1000000;

// Lists the damage that the unit takes, as "frame:damage".
std::string Losses(SpellBattle& battle, const Unit& unit, int frames) {
  std::string losses;
  // Frames count from 1 in each call, but the battle stays advanced, so a second call continues
  // where the first one stopped. Frames without a change leave no entry.
  for (int frame = 1; frame <= frames; ++frame) {
    const int64_t before = Life(unit);
    battle.Run(1);
    if (Life(unit) != before) losses += std::to_string(frame) + ":" + std::to_string(before - Life(unit)) + " ";
  }
  return losses;
}

// The three damages differ so that a loss reveals which one applied: three impacts cost a troop
// 300, a titan 600 and a building 900.
const std::map<std::string, int> Strike = {
    {"damage", 100},       {"damageVsTitan", 200},   {"damageVsBuilding", 300},
    {"knockbackSpeed", 0}, {"knockbackDuration", 0}, {"impactDelay", 500},
    {"fireballCount", 3},  {"impactRadius", 0},      {"durationBetweenImpacts", 100}};

std::map<std::string, int> With(std::map<std::string, int> stats, const std::map<std::string, int>& changes) {
  // Works on a copy, so Strike keeps its values. Keys that Strike lacks, such as numberOfWaves,
  // are added.
  for (const auto& [key, value] : changes) stats[key] = value;
  return stats;
}

TEST(Fireball, HitsOnScheduleAndByUnitType) {
  SpellBattle battle;
  battle.Start();
  Unit& troop = battle.Spawn(1, SpellBattle::Post, {0, 0});
  Unit& titan = battle.Spawn(1, SpellBattle::TitanPost, {1500, 0});
  // Belongs to the caster's own side and is hit because MakeCard allows allies as targets by
  // default.
  Unit& house = battle.Spawn(0, SpellBattle::House, {-1500, 0});
  Unit& outside = battle.Spawn(1, SpellBattle::Post, {0, 6500});
  const int draws = battle.draws();
  battle.Cast(CardId::Fireball, {0, 0}, Strike);
  EXPECT_EQ(Losses(battle, troop, 20), "11:100 13:100 15:100 ");
  EXPECT_EQ(Life(titan), Full - 600);
  EXPECT_EQ(Life(house), Full - 900);
  EXPECT_EQ(Life(outside), Full);
  // An impactRadius of 0 draws no random number, while 900 below takes two for each of the three
  // fireballs. Extra draws would shift the later random results of a battle.
  EXPECT_EQ(battle.draws(), draws);
  battle.Cast(CardId::Fireball, {0, 0}, With(Strike, {{"impactRadius", 900}, {"impactDelay", 0}}));
  EXPECT_EQ(Losses(battle, troop, 20), "2:100 4:100 6:100 ");  // never in the first frame
  EXPECT_EQ(battle.draws(), draws + 6);
  battle.Cast(CardId::Fireball, {0, 0}, With(Strike, {{"fireballCount", 0}}));
  EXPECT_EQ(Losses(battle, troop, 20), "");
}

TEST(Fireball, ThrowsTroopsAwayFromItsMiddle) {
  SpellBattle battle;
  battle.Start();
  const Unit &left = battle.Spawn(1, SpellBattle::Footman, {-1000, 0}),
             &right = battle.Spawn(1, SpellBattle::Footman, {1000, 0});
  battle.Cast(CardId::Fireball, {0, 0}, With(Strike, {{"knockbackSpeed", 8000}, {"knockbackDuration", 250}}));
  battle.Run(20);
  // Each troop must end more than 1000 further out than it began, in opposite directions.
  EXPECT_LT(left.Position.X, -2000);
  EXPECT_GT(right.Position.X, 2000);
}

TEST(FireStorm, CoversTheFieldAndHitsTheFarEndLast) {
  SpellBattle battle;
  battle.Start();
  // So far out, just one of the four fireballs reaches the post, hence a single entry in the first
  // list below.
  Unit& last = battle.Spawn(1, SpellBattle::Post, {0, 19332});
  const int draws = battle.draws();
  battle.Cast(CardId::FireStorm, {0, 0},
              With(Strike, {{"fireballCount", 4}, {"fireballSpawnOffset", 200}, {"spellRadius", 9000}}));
  // All seven draws happen within the cast, before any frame runs.
  EXPECT_EQ(battle.draws(), draws + 4 + 3);
  EXPECT_EQ(Losses(battle, last, 40), "23:100 ");  // 3 * 200 + 500 ms
  battle.Cast(CardId::FireStorm, {0, 0},
              With(Strike, {{"impactDelay", 0}, {"fireballSpawnOffset", 0}, {"spellRadius", 90000}}));
  EXPECT_EQ(Losses(battle, last, 40), "");  // the spell ends before the first impact
}

TEST(ArrowStorm, ComesInWaves) {
  SpellBattle battle;
  battle.Start();
  Unit& troop = battle.Spawn(1, SpellBattle::Post, {0, 0});
  // The value 2000 yields two waves per second: 500 ms, or 10 frames, lie between the hits.
  battle.Cast(CardId::ArrowStorm, {0, 0}, With(Strike, {{"wavesPerMillsecond", 2000}, {"numberOfWaves", 3}}));
  EXPECT_EQ(Losses(battle, troop, 60), "11:100 21:100 31:100 ");
}

TEST(Boulder, LandsRollsAndExplodes) {
  const std::map<std::string, int> boulder = With(Strike, {{"speed", 2000},
                                                           {"knockbackFactor", 1000},
                                                           {"titanKnockbackFactor", 0},
                                                           {"damageTickDuration", 100},
                                                           {"explosionDamage", 7000},
                                                           {"explosionDamageVsTitan", 8000},
                                                           {"explosionDamageVsBuilding", 9000},
                                                           {"explosionTriggerRadius", 1000},
                                                           {"titanTriggerRadius", 1000},
                                                           {"explodeOnBuilding", 0},
                                                           {"explodeOnTitan", 0},
                                                           {"spellRadius", 1000}});
  {
    SpellBattle battle;
    battle.Start();
    Unit& titan = battle.Spawn(1, SpellBattle::TitanPost, {0, 0});
    battle.Cast(CardId::Boulder, {0, 0}, boulder);
    // After landing at 500 ms it hits every 100 ms. The explosion comes when the effectDuration of
    // 1000 ms is over and replaces the regular hit: 8000, not 8200.
    EXPECT_EQ(Losses(battle, titan, 30), "11:200 13:200 15:200 17:200 19:200 21:8000 ");
  }
  SpellBattle battle;
  battle.Start();
  Unit& house = battle.Spawn(1, SpellBattle::House, {0, 3000});
  // With 9000 ms the boulder would outlast the 60 frames, so the explosion must come from reaching
  // the building.
  battle.Cast(CardId::Boulder, {0, 0}, With(boulder, {{"explodeOnBuilding", 1}, {"effectDuration", 9000}}));
  EXPECT_EQ(Losses(battle, house, 60), "25:9300 ");  // includes the regular damage of that frame
}

TEST(ChainLightning, WeakensWithEachJumpAndHitsNoUnitTwice) {
  SpellBattle battle;
  battle.Start();
  std::vector<Unit*> row;
  for (int i = 0; i < 5; ++i) row.push_back(&battle.Spawn(1, SpellBattle::Post, {0, 3000 * i}));
  const int draws = battle.draws();
  // Each jump multiplies the damage by 500 / 1000, which gives 1000, 500, 250 and 125. The limit
  // of three jumps then spares the fifth post.
  battle.Cast(CardId::ChainLightning, {0, -500},
              With(Strike, {{"damage", 1000},
                            {"chainDamageMultiplier", 500},
                            {"maxForks", 3},
                            {"maxChainTargets", 1},
                            {"forkDelay", 100},
                            {"chainDistance", 3000}}));
  battle.Run(1);
  EXPECT_EQ(Life(*row[0]), Full - 1000);
  battle.Run(20);
  EXPECT_EQ(Life(*row[1]), Full - 500);
  EXPECT_EQ(Life(*row[2]), Full - 250);
  EXPECT_EQ(Life(*row[3]), Full - 125);
  EXPECT_EQ(Life(*row[4]), Full);
  // The first post has one neighbour within 3000, the next two have two each.
  EXPECT_EQ(battle.draws(), draws + 1 + 2 + 2);  // all units in range are shuffled, even those already hit
}

}  // namespace
}  // namespace battle
