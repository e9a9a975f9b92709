/*
 * Checks how attacks, damage, projectiles and target searches behave in small battles whose units
 * are defined by the tests themselves. A Fight registers one configurable fighter and several
 * passive kinds of unit, starts the battle and spawns the fighter at the origin; enemies are added
 * afterwards. Tests then either run frames and let the fighter attack on its own, or give it the
 * attack "None" and apply its damage or search directly. Results are read mostly as lost health,
 * with stats chosen so that the amount tells which damage was dealt.
 */
#include "battle/simulation/combat/attacks.h"
#include "battle/simulation/combat/damage.h"
#include "battle/simulation/combat/projectile.h"
#include "tests/battle/simulation/small_battle.h"

namespace battle {
namespace {

// Ids under which Fight registers its units. Fort is both a building and a titan, to show which of
// the two decides.
constexpr int Fighter = 50, Post = 51, Outpost = 52, Giant = 53, Fort = 54, Bird = 55;

// Names that choose the fighter's behaviour, in the order attack, damage, target search.
struct Keywords {
  const char *attack = "", *damage = "", *target = "";
};

// A fighter in the middle of the field, and passive units. All of them have 100,000 health.
struct Fight {
  SmallBattle battle;
  // Set at the end of the constructor, once the battle has started. The battle hands out the unit;
  // nothing here deletes it.
  Unit* fighter;

  // All kinds of unit are registered before Start, and only then is the fighter spawned. The
  // changes apply to the fighter alone.
  explicit Fight(Keywords keywords, const std::map<std::string, int>& changes = {}) {
    UnitComponents& own = battle.AddUnit(Fighter, changes);
    own.Attack = keywords.attack;
    own.Damage = keywords.damage;
    own.Target = keywords.target;
    Add(Post, {});
    Add(Outpost, {{"isBuilding", 1}});
    Add(Giant, {{"isTitan", 1}});
    Add(Fort, {{"isBuilding", 1}, {"isTitan", 1}});
    Add(Bird, {{"isFlying", 1}});
    fighter = &battle.Start().Spawn(0, Fighter, {0, 0});
  }
  // Takes the stats by value to add the radius. Without attack, movement or turning, these units
  // stay where a test puts them and never strike back, so positions and losses depend on the
  // fighter.
  void Add(int unitId, std::map<std::string, int> changes) {
    changes["radius"] = 200;
    UnitComponents& keywords = battle.AddUnit(unitId, changes);
    keywords.Attack = keywords.Move = keywords.Face = "None";
  }
  Unit& Enemy(int unitId, Vector2Fixed position) { return battle.Spawn(1, unitId, position); }
  // The cast is unchecked, so this may only be used with attack keywords whose class derives from
  // BaseAttack.
  BaseAttack& Attack() const { return static_cast<BaseAttack&>(*fighter->unitAttack); }
  // Bypasses the attack and its timing. The index chooses among the damages of keywords that have
  // several, such as "Multi" and "ExtraSplash".
  void Hit(Unit* target, int damageIndex = 0) {
    battle.Run(1);  // adds all units to the spatial grid
    fighter->unitDamage->ApplyDamage(damageIndex, *fighter, target);
  }

  // The frames in which the unit takes damage, relative to the first hit.
  std::vector<int> Hits(const Unit& unit, int frames);
};

// Holds only for units that still have the 100,000 health they were defined with.
int64_t Lost(const Unit& unit) { return 100000 - unit.unitLife->currentLife(); }

std::vector<int> Fight::Hits(const Unit& unit, int frames) {
  std::vector<int> hits;
  int first = -1;
  // Runs one frame at a time. Counting starts at the first hit, so the delay before it does not
  // matter; several hits in one frame give one entry, and a unit that is never hit gives an empty
  // list.
  for (int frame = 0; frame < frames; ++frame) {
    const int64_t before = Lost(unit);
    battle.Run(1);
    if (Lost(unit) == before) continue;
    if (first < 0) first = frame;
    hits.push_back(frame - first);
  }
  return hits;
}

TEST(Attack, RepeatsAfterItsDuration) {
  Fight fight({});
  Unit& enemy = fight.Enemy(Post, {0, 1100});
  EXPECT_EQ(fight.Hits(enemy, 60), (std::vector{0, 20, 40}));
  // Three hits of the default damage of 10,000. Other tests rely on this amount, too.
  EXPECT_EQ(Lost(enemy), 30000);
}

TEST(Attack, HitsOnceItHasStarted) {
  // A frame covers 50 of these units, so the delay lasts ten frames.
  Fight fight({}, {{"firstAttackDelayDuration", 500}});
  Unit& enemy = fight.Enemy(Post, {0, 1100});
  fight.battle.Run(11);
  EXPECT_EQ(fight.Attack().currentAttackPhase, AttackPhase::ApproachingTarget);  // delays the first attack
  fight.battle.Run(1);
  EXPECT_EQ(fight.Attack().currentAttackPhase, AttackPhase::StartingAttack);
  // Moves the enemy far away from where the attack began; the hit must land all the same.
  enemy.Position.Y = 30000;
  fight.Attack().TargetFound(*fight.fighter, 0, nullptr);  // ignored, because the attack has already started
  fight.battle.Run(6);
  EXPECT_EQ(Lost(enemy), 10000);
  // Interrupting resets the phase but keeps the target, so both are checked.
  fight.Attack().InterruptAttacks(*fight.fighter);
  EXPECT_EQ(fight.Attack().currentAttackPhase, AttackPhase::StartTargetSearch);
  EXPECT_EQ(fight.Attack().currentTarget, &enemy);
}

// Each tick adds half of the base damage until maxDamage caps it: 1000, 1500, then 1700 instead of
// 2000. The attackDuration of 200 puts four frames between the ticks.
TEST(Attack, ContinuousDamageIncreases) {
  Fight fight({"Continuous", "Scaling"}, {{"durationUntilDamage", 300},
                                          {"attackDuration", 200},
                                          {"attackBreakRange", 1500},
                                          {"damage", 1000},
                                          {"damageMultiplierPerTick", 500},
                                          {"maxDamage", 1700},
                                          {"maxDamageVsTitan", 0},
                                          {"maxDamageVsBuilding", 0}});
  Unit& enemy = fight.Enemy(Post, {0, 1100});
  EXPECT_EQ(fight.Hits(enemy, 17), (std::vector{0, 4, 8}));
  EXPECT_EQ(Lost(enemy), 1000 + 1500 + 1700);
  enemy.Position.Y = 2500;  // beyond attackBreakRange
  fight.battle.Run(1);
  EXPECT_EQ(fight.Attack().currentAttackPhase, AttackPhase::ApproachingTarget);
}

// The second damage has amounts of its own, so the loss reveals which attack was chosen: 10000 for
// the first, 111 or, against buildings, 222 for the second. The near post's edge is 900 away,
// within attackRange2; the far one can only be reached with attackRange1.
TEST(Attack, DependsOnTheTarget) {
  struct {
    const char *attack, *what;
    int enemy;
    int64_t distance, lost;
  } cases[] = {{"SimpleAndBuilding", "a troop", Post, 1100, 10000},
               {"SimpleAndBuilding", "a building", Outpost, 1100, 222},
               {"MeleeAndRanged", "near", Post, 1100, 111},
               {"MeleeAndRanged", "far", Post, 4000, 10000}};
  for (const auto& c : cases) {
    Fight fight({c.attack, "Multi"}, {{"numberOfAttacks", 2},
                                      {"attackRange1", 5000},
                                      {"attackRange2", 1000},
                                      {"projectileVelocity", 50000},
                                      {"secondaryDamage", 111},
                                      {"secondaryDamageVsBuilding", 222},
                                      {"secondaryDamageVsTitan", 0},
                                      {"secondarySplashRadius", 0}});
    Unit& enemy = fight.Enemy(c.enemy, {0, c.distance});
    // Long enough for one attack but too short for the next, which would follow 20 frames after
    // the first hit.
    fight.battle.Run(15);
    EXPECT_EQ(Lost(enemy), c.lost) << c.attack << " " << c.what;
  }
}

// With one shared target, both projectiles hit the nearer enemy for 20000 in total; otherwise each
// enemy takes 10000.
TEST(Attack, SimultaneousAttacksCanUseDifferentTargets) {
  const std::map<std::string, int> stats{{"numberOfAttacks", 2}, {"attackRange", 5000}, {"projectileVelocity", 50000}};
  for (const bool oneTarget : {true, false}) {
    auto changes = stats;
    changes["multiAttackOneTarget"] = oneTarget;
    Fight fight({"MultiRanged", "", "MultiRanged"}, changes);
    Unit &near = fight.Enemy(Post, {0, 1100}), &far = fight.Enemy(Post, {0, 2000});
    fight.battle.Run(15);
    EXPECT_EQ(Lost(near), oneTarget ? 20000 : 10000);
    EXPECT_EQ(Lost(far), oneTarget ? 0 : 10000);
  }
}

TEST(Attack, FiresAllProjectilesThatAreDueInAFrame) {
  // Each projectile deals 10, so 12 arrive with the higher limit and 10 with the lower one, which
  // holds back those beyond two in a frame.
  for (const auto& [limit, damage] : {std::pair{5, 120}, {2, 100}}) {
    Fight fight({"MultiRanged", "", "MultiRanged"}, {{"numberOfAttacks", 1},
                                                     {"attackRange", 5000},
                                                     {"attackDuration", 20},
                                                     {"durationUntilDamage", 20},
                                                     {"damage", 10},
                                                     {"maxProjectilesPerFrame", limit},
                                                     {"projectileVelocity", 50000}});
    Unit& enemy = fight.Enemy(Post, {0, 1100});
    fight.battle.Run(13);  // fires in every second frame
    EXPECT_EQ(Lost(enemy), damage) << limit;
  }
}

// Once the target has stepped aside, only the tracking projectile still hits it. The other one
// flies to where the target was, and needs splash to hurt anybody: the neighbour is about 671 from
// the aim at (0, 4800), within the radius of 700.
TEST(Projectile, FollowsItsTargetOrFliesToAPoint) {
  struct {
    const char* attack;
    int splash;
    int64_t targetLost, neighbourLost;
  } cases[] = {
      {"Projectile", 0, 10000, 0}, {"NonTrackingProjectile", 0, 0, 0}, {"NonTrackingProjectile", 700, 0, 10000}};
  for (const auto& c : cases) {
    Fight fight({c.attack},
                {{"attackRange", 20000}, {"projectileVelocity", 10000}, {"projectileSplashRadius", c.splash}});
    Unit &target = fight.Enemy(Post, {0, 5000}), &neighbour = fight.Enemy(Post, {600, 5100});
    while (fight.Attack().currentAttackPhase != AttackPhase::FinishingAttack) fight.battle.Run(1);
    target.Position.X = -3000;  // steps aside while the projectile is flying
    fight.battle.Run(15);
    EXPECT_EQ(Lost(target), c.targetLost) << c.attack << c.splash;
    EXPECT_EQ(Lost(neighbour), c.neighbourLost) << c.attack << c.splash;
  }
}

TEST(Projectile, UsesTheRandomNumbersOfTheBattle) {
  Fight fight({"NonTrackingProjectile"}, {{"projectileVelocity", 10000}});
  Unit& enemy = fight.Enemy(Post, {0, 5000});
  const int before = fight.battle.context.randomSystem.peek_state();
  ProjectileFactory& factory = *fight.battle.context.projectileFactory;
  // The aim is the near edge of the target, 5000 less its radius of 200. Without scatter, no
  // random number may be drawn.
  EXPECT_EQ(factory.SpawnProjectile(0, *fight.fighter, enemy, 1000, {}, false).targetPosition, Vector2Fixed(0, 4800));
  EXPECT_EQ(fight.battle.context.randomSystem.peek_state(), before);
  const Vector2Fixed aim = factory.SpawnProjectile(0, *fight.fighter, enemy, 1000, {}, false, 1000).targetPosition;
  // Scatter draws exactly two numbers. The count matters, because one draw more or less would
  // shift all later random results of the battle.
  EXPECT_EQ(fight.battle.context.randomSystem.peek_state(), before + 2);
  EXPECT_LT(Vector2Fixed::Distance(aim, {0, 4800}), 1000);
}

TEST(Projectile, IsNotFiredAtTargetsThatAreTooClose) {
  Fight fight({"MinRangeProjectile", "", "PriorityBuildingMin"}, {{"attackRange", 20000},
                                                                  {"projectileVelocity", 10000},
                                                                  {"prioritySearchRadius", 0},
                                                                  {"minimumSearchRadius", 3000}});
  Unit& enemy = fight.Enemy(Post, {0, 5000});
  fight.battle.Run(1);
  EXPECT_EQ(fight.Attack().currentTarget, &enemy);
  // Now closer than the minimum of 3000, so the target must be dropped within a frame, although it
  // is well inside the attack range.
  enemy.Position.Y = 2000;
  fight.battle.Run(1);
  EXPECT_EQ(fight.Attack().currentTarget, nullptr);
}

// The fighter faces up, with its target 1.5 metres ahead.
TEST(Damage, HitsTheAreaOfItsKeyword) {
  // The three damages are 10, 20 and 30, so that each loss shows which of them was applied.
  const std::map<std::string, int> stats{{"damage", 10},
                                         {"splashRadius", 1000},
                                         {"secondaryDamage", 20},
                                         {"secondaryDamageVsBuilding", 0},
                                         {"secondaryDamageVsTitan", 0},
                                         {"secondarySplashRadius", 1000},
                                         {"extraSplashDamage", 30},
                                         {"extraSplashDamageVsBuilding", 0},
                                         {"extraSplashDamageVsTitan", 0},
                                         {"extraSplashRadius", 1000},
                                         {"lineLength", 4000},
                                         {"lineWidth", 500},
                                         {"arcSplashMillidegrees", 60000},
                                         {"knockbackVelocity", 1000},
                                         {"knockbackDuration", 100}};
  // Around the target, a splash of 1000 reaches the units 707 and 800 away but not the one 2300
  // away. The extra splash spares the target itself. Lines start at the fighter and are too narrow
  // for the unit 700 to the side, yet long enough for the one at 3800.
  struct {
    const char* damage;
    int index;
    std::vector<int64_t> lost;  // by the target, and the units beside, behind and far behind it, and behind the fighter
  } cases[] = {
      {"Normal", 0, {10, 10, 10, 0, 0}}, {"Multi", 1, {20, 20, 20, 0, 0}},      {"ExtraSplash", 2, {0, 30, 30, 0, 0}},
      {"Line", 0, {10, 0, 10, 10, 0}},   {"SplashLine", 0, {10, 0, 10, 10, 0}}, {"ArcSplash", 0, {10, 10, 0, 0, 0}},
  };
  for (const auto& c : cases) {
    auto changes = stats;
    // The arc is measured from the fighter, not from the target. With 1000 it would end short of
    // the target, whose edge is 1300 away.
    if (std::string_view(c.damage) == "ArcSplash") changes["splashRadius"] = 1500;
    Fight fight({"None", c.damage}, changes);
    std::vector<Unit*> units;
    for (const Vector2Fixed place : {Vector2Fixed(0, 1500), {700, 1400}, {0, 2300}, {0, 3800}, {0, -1000}})
      units.push_back(&fight.Enemy(Post, place));
    fight.Hit(units[0], c.index);
    std::vector<int64_t> lost;
    for (const Unit* unit : units) lost.push_back(Lost(*unit));
    EXPECT_EQ(lost, c.lost) << c.damage;
  }
}

// The angle counts to either side of the heading, so 60 degrees include the enemies at 50 and
// leave out those at 70. Going round in steps of 7 degrees covers headings where an angle passes
// from 360 to 0.
TEST(Damage, SweepsAsWideInEveryDirection) {
  for (int facing = 0; facing < 360000; facing += 7000) {
    Fight fight(
        {"None", "ArcSplash"},
        {{"arcSplashMillidegrees", 60000}, {"splashRadius", 1500}, {"knockbackVelocity", 0}, {"knockbackDuration", 0}});
    int64_t lost = 0;
    std::vector<Unit*> units;
    for (const int aside : {0, -50000, 50000, -70000, 70000})
      units.push_back(&fight.Enemy(Post, Vector2Fixed::Ahead((facing + aside + 360000) % 360000) * 1400));
    fight.fighter->Rotation = facing;
    fight.Hit(units[0]);
    // Packs the results into one number with a digit for each enemy, in the order of their angles,
    // so 11100 means that the first three were hit once.
    for (const Unit* unit : units) lost = lost * 10 + Lost(*unit) / 10000;
    EXPECT_EQ(lost, 11100) << facing;
  }
}

TEST(Damage, DependsOnTheTypeOfTarget) {
  Fight fight({"None"}, {{"damage", 10}, {"damageVsBuilding", 20}, {"damageVsTitan", 30}});
  // Adds 500 thousandths, so 10, 20 and 30 become 15, 30 and 45. Fort takes 45: being a titan
  // outweighs being a building.
  fight.fighter->AddDamageMultiplier(500);
  for (const auto& [enemy, lost] : {std::pair{Post, 15}, {Outpost, 30}, {Giant, 45}, {Fort, 45}}) {
    // The enemies pile up on one spot, which does not matter, as this damage has no splash and
    // each loss is read from the new unit.
    Unit& unit = fight.Enemy(enemy, {0, 3000});
    fight.Hit(&unit);
    EXPECT_EQ(Lost(unit), lost) << enemy;
    EXPECT_EQ(unit.currentAttacker, nullptr);
  }
  EXPECT_THROW(fight.Hit(nullptr), std::logic_error);  // this damage needs a target
}

// The heal is aimed at the unhurt ally and reaches the hurt one, about 1414 away, through the
// splash radius of 2000. That one gets back 200 of the 5000 it lost. Half of the heal, 500
// thousandths of 200, becomes the armor of 100.
TEST(Damage, CanHealInstead) {
  Fight fight({"None", "Heal", "HealNearestAlly"}, {{"healDamage", 200},
                                                    {"healDamageVsBuilding", 0},
                                                    {"healDamageVsTitan", 0},
                                                    {"addArmorPercent", 500},
                                                    {"splashRadius", 2000},
                                                    {"prioritySearchRadius", 0}});
  Unit& whole = fight.battle.Spawn(0, Post, {0, 1000});
  Unit& hurt = fight.battle.Spawn(0, Post, {1000, 0});
  hurt.unitLife->TakeDamage(hurt, 5000);
  fight.Hit(&whole);
  EXPECT_EQ(whole.unitLife->currentArmor(), 100);
  EXPECT_EQ(Lost(hurt), 4800);
}

// The enemies stand in a row at 1500, 3000, 4500 and 6000, all within the priority radius, so a
// search that ignores its preference would return the wrong one. The minimum radius rules out the
// post, and the giant has the most health thanks to its multiplier.
TEST(TargetSearch, PrefersTheTargetsOfItsKeyword) {
  struct {
    const char* target;
    int found;
  } cases[] = {{"", Post},
               {"NearestMin", Outpost},
               {"PriorityBuilding", Outpost},
               {"PriorityHealth", Outpost},
               {"PriorityBuildingMin", Outpost},
               {"PriorityTitan", Giant},
               {"PriorityMostHealth", Giant},
               {"PriorityFlying", Bird},
               {"FarthestPriorityTroop", Bird}};
  for (const auto& c : cases) {
    Fight fight({"None", "", c.target},
                {{"canAttackFlying", 1}, {"minimumSearchRadius", 1500}, {"prioritySearchRadius", 9000}});
    int64_t distance = 0;
    for (const int enemy : {Post, Outpost, Giant, Bird})
      fight.Enemy(enemy, {0, distance += 1500}).numbers.maxHealth.AddMultiplier(enemy == Giant ? 500 : 0);
    fight.battle.Run(1);
    const Unit* found = fight.fighter->unitTarget->Find(*fight.fighter, 0);
    // Ends the test if nothing was found, because the next line dereferences the result.
    ASSERT_TRUE(found) << c.target;
    EXPECT_EQ(found->unitStats().unitId, c.found) << c.target;
  }
}

TEST(TargetSearch, ShapesTurnWithTheirHeading) {
  // A bare object with a position and a radius, so the shapes can be tested without a battle.
  struct Circle final : ISpatialObject {
    explicit Circle(Vector2Fixed position) : ISpatialObject(nullptr) {
      Position = position;
      RadiusFixed = 200;
    }
  };
  const auto holds = [](IOverlapShape& shape, Vector2Fixed position) {
    Circle circle(position);
    return shape.ObjectInShape(&circle);
  };
  ConeSearch cone;
  // The cone opens 30 degrees to each side of straight up. The point (3000, 3000) is within its
  // range of 5000 but lies at 45 degrees, so only the angle excludes it.
  cone.SetParameters({0, 0}, 5000, 0, -30000, 30000);
  EXPECT_TRUE(holds(cone, {0, 4000}));
  EXPECT_FALSE(holds(cone, {0, -4000}));
  EXPECT_FALSE(holds(cone, {3000, 3000}));
  RectangleSearch rectangle;
  // The rectangle is centred on its position and turned to lie along x, reaching 3000 each way and
  // 500 to the sides. A circle of radius 200 at 3100 still overlaps it, while one at 3300 does
  // not. The circle at (0, 800) would be inside if the heading were ignored.
  rectangle.SetParameters({0, 0}, 6000, 1000, 90000);
  EXPECT_TRUE(holds(rectangle, {3100, 0}));
  EXPECT_FALSE(holds(rectangle, {3300, 0}));
  EXPECT_FALSE(holds(rectangle, {0, 800}));
}

}  // namespace
}  // namespace battle
