#include "battle/simulation/combat/unit_attack.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/unit_death.h"
#include "tests/battle/simulation/small_battle.h"

namespace battle {
namespace {

// Logs its life as text: '+' and the name when added, the bare name for each update, '-' and the
// name when removed. It keeps a reference to the caller's string, which must therefore outlive any
// use of the effect.
class RecordedEffect : public IUnitEffect {
 public:
  RecordedEffect(std::string& calls, char name, int frames) : calls(calls), name(name), frames(frames) {}
  bool UpdateEffect(Unit&, int64_t) override {
    calls += name;
    // Returning false ends the effect, so a count of 1 gives one update and a count of 2 gives
    // two.
    return --frames > 0;
  }
  void EffectAdded(Unit&) override { (calls += '+') += name; }
  void EffectRemoved(Unit&) override { (calls += '-') += name; }

 private:
  std::string& calls;
  char name;
  int frames;
};

TEST(Unit, UpdatesItsEffectsInOrder) {
  SmallBattle battle;
  Unit& unit = battle.Start().Spawn(0, SmallBattle::Footman, {0, 0});
  std::string calls;
  const auto effect = [&](char name, int frames) { return battle.context.Make<RecordedEffect>(calls, name, frames); };
  unit.AddEffect(effect('a', 1));
  unit.AddEffect(effect('b', 2));
  RecordedEffect* last = effect('c', 9);
  unit.AddEffect(last);
  // Effect a ends in its first update and is removed at once, in the middle of the pass. Effects b
  // and c must still get their turn in the same frame.
  battle.Run(1);
  EXPECT_EQ(std::exchange(calls, {}), "+a+b+ca-abc");  // no update is skipped when one of them ends
  unit.RemoveEffect(last);
  // Removing an effect that is already gone does nothing, so only one "-c" is logged.
  unit.RemoveEffect(last);
  EXPECT_EQ(std::exchange(calls, {}), "-c");
  // Death removes the effects that are left, here b with one update to go. A dead unit then takes
  // no new effects, not even with a call to EffectAdded.
  unit.unitDeath->HandleDeath(unit);
  EXPECT_EQ(std::exchange(calls, {}), "-b");
  unit.AddEffect(last);
  EXPECT_EQ(calls, "");
}

TEST(Unit, WalksInBeforeItFights) {
  SmallBattle battle;
  UnitStats& stats = battle.Start().context.unitFactory->GetUnitStatForSpawn(SmallBattle::Footman, 0, 0, 0);
  // The unrestricted spawn keeps the position outside the field, where RestrictSpawnPosition would
  // move it. Until the unit has walked in, it ignores added effects and does no avoidance.
  Unit& unit = battle.context.unitFactory->SpawnUnitOnFieldUnrestricted(0, stats, {0, -59000});
  std::string calls;
  unit.AddEffect(battle.context.Make<RecordedEffect>(calls, 'a', 1));
  EXPECT_EQ(calls, "");
  battle.Run(10);
  EXPECT_FALSE(unit.doAvoidance);
  EXPECT_GT(unit.Position.Y, -59000);
  battle.Run(30);
  EXPECT_TRUE(unit.doAvoidance);
}

TEST(Unit, EntersPlayAfterADelay) {
  SmallBattle battle;
  // The delay of 100 ms is two frames, and it starts only after the enter-play effects have ended.
  // The unit thus enters in frame 4: two for the effect and two for the countdown.
  battle.AddUnit(77, {{"enterPlayfieldMilliseconds", 100}, {"noAvoidanceOnSpawn", 1}});
  battle.Start();
  Unit& unit = battle.context.unitFactory->SpawnUnitOnFieldUnrestricted(
      0, battle.context.unitFactory->GetUnitStatForSpawn(77, 0, 0, 0), {0, 0});
  std::string calls;
  unit.AddEnterPlayEffect(battle.context.Make<RecordedEffect>(calls, 'a', 2));
  EXPECT_FALSE(unit.Alive);
  // Without any flag the waiting unit has neither a team nor a layer, so searches by flags cannot
  // match it.
  EXPECT_EQ(unit.gameUnitObjectFlags, 0);
  battle.Run(3);  // two for the effect, then the countdown
  EXPECT_EQ(calls, "+aaa-a");
  EXPECT_FALSE(unit.Alive);
  battle.Run(1);
  EXPECT_TRUE(unit.Alive);
  EXPECT_EQ(unit.gameUnitObjectFlags, ObjectFlags::Team1 | ObjectFlags::OnGround);
}

TEST(Unit, RevertsAttacksInAnyOrder) {
  SmallBattle battle;
  Unit& unit = battle.Start().Spawn(0, SmallBattle::Footman, {0, 0});
  IUnitAttack* own = unit.unitAttack;
  NoAttack first, second;
  unit.OverwriteAttackVerb(&first);
  unit.OverwriteAttackVerb(&second);
  // The first override is no longer the active one, so removing it must leave the second in place.
  // Only when both are gone does the unit's own attack return.
  unit.RevertAttackVerb(&first);
  EXPECT_EQ(unit.unitAttack, &second);
  unit.RevertAttackVerb(&second);
  EXPECT_EQ(unit.unitAttack, own);
}

TEST(Life, AppliesArmourMultipliersAndImmunities) {
  struct {
    const char* what;
    std::function<void(LifeHandler&)> prepare;
    // The damage dealt, then the life and armour expected afterwards. The unit starts with 100000
    // life.
    int64_t damage, life, armor;
  } cases[] = {
      {"plain", [](LifeHandler&) {}, 500, 99500, 0},
      {"armour first", [](LifeHandler& life) { life.AddArmor(300); }, 500, 99800, 0},
      {"weakened and protected",
       [](LifeHandler& life) {
         // Both values are thousandths: 1000 * 2000 / 1000 = 2000 for the weakness, then 2000 *
         // 750 / 1000 = 1500 for the protection, which leaves 98500.
         life.AddDamageMultiplier(1000);
         life.AddDamageDivisor(250);
       },
       1000, 98500, 0},
      {"immune", [](LifeHandler& life) { life.SetDamageImmune(); }, 500, 100000, 0},
      {"immunity removed once too often",
       [](LifeHandler& life) {
         life.SetDamageImmune();
         life.RemoveDamageImmune();
         // The immunity is counted and the count may drop below zero, so the next SetDamageImmune
         // only brings it back to zero and the hit lands. StackableBoolModifier throws in the same
         // situation.
         life.RemoveDamageImmune();
         life.SetDamageImmune();
       },
       500, 99500, 0},
      {"cannot die", [](LifeHandler& life) { life.SetDeathImmune(); }, 200000, 1, 0},
      {"healed by hits, with inactive armour",
       [](LifeHandler& life) {
         // Ten thousandths of 100000 life make 1000 armour. A reversed hit does not use it up, and
         // the healing cannot lift life above its maximum.
         life.AddArmorPercent(10);
         life.IncreaseReverseDamageMultiplier(500);
       },
       400, 100000, 1000},
  };
  for (const auto& c : cases) {
    SmallBattle battle;
    Unit& unit = battle.Start().Spawn(0, SmallBattle::Footman, {0, 0});
    c.prepare(*unit.unitLife);
    unit.unitLife->TakeDamage(unit, c.damage);
    EXPECT_EQ(unit.unitLife->currentLife(), c.life) << c.what;
    EXPECT_EQ(unit.unitLife->currentArmor(), c.armor) << c.what;
  }
}

// An effect that is also a heal reduction, found through its second base class. Its 99 updates
// keep it active for the whole test.
class Dampening final : public RecordedEffect, public IUnitHealDampenEffect {
 public:
  Dampening(std::string& calls, int64_t reduced) : RecordedEffect(calls, 'd', 99), reduced(reduced) {}
  int64_t GetPercentHealingReduced() const override { return reduced; }

 private:
  int64_t reduced;
};

TEST(Life, OnlyTheStrongestHealReductionCounts) {
  SmallBattle battle;
  Unit& unit = battle.Start().Spawn(0, SmallBattle::Footman, {0, 0});
  LifeHandler& life = *unit.unitLife;
  // Leaves 5 of 100000 life. That is far below 10 thousandths, yet the reported fraction is 10.
  life.TakeUnresistableDamage(unit, 99995);
  EXPECT_EQ(life.currentLifeFraction(), 10);
  // Half of the maximum would be 50000, but the second argument caps the healing at 600, so 5
  // becomes 605.
  life.HealDamagePercent(unit, 500, 600);
  EXPECT_EQ(life.currentLife(), 605);
  std::string calls;
  unit.AddEffect(battle.context.Make<Dampening>(calls, 300));
  unit.AddEffect(battle.context.Make<Dampening>(calls, 500));
  // The reductions of 300 and 500 do not add up: the stronger one halves the healing to 500, while
  // a sum of 800 would leave only 200.
  life.HealDamage(unit, 1000);
  EXPECT_EQ(life.currentLife(), 1105);
  // Healing to the maximum is reduced as well: 98895 life is missing and half of it, rounded down
  // to 49447, is restored.
  life.HealToMaxHealth(unit);
  EXPECT_EQ(life.currentLife(), 1105 + 98895 / 2);
}

TEST(Death, OfTowersAndCastlesScores) {
  SmallBattle battle;
  battle.Start();
  Unit& tower = *battle.context.redBackTowerUnit;
  Unit& castle = *battle.context.blueCastleUnit;
  battle.Run(1);
  tower.unitLife->TakeUnresistableDamage(tower, 100000);
  // Points go to the opponent of the owner: the red tower gives player 1 one point, and the blue
  // castle lifts player 0 straight to three.
  EXPECT_EQ(battle.context.playerDestructionPoints, (std::array{0, 1}));
  EXPECT_EQ(battle.context.redTowerCount, 1);
  EXPECT_EQ(tower.gameUnitObjectFlags, ObjectFlags::LayerMask);  // the ruin has no team
  castle.unitLife->TakeUnresistableDamage(castle, 100000);
  EXPECT_EQ(battle.context.playerDestructionPoints, (std::array{3, 1}));
  // A fallen tower stays in the simulation as a ruin, while a fallen castle is taken out of it.
  EXPECT_FALSE(battle.context.lockstepSimulation->SimulantPendingRemoval(&tower));
  EXPECT_TRUE(battle.context.lockstepSimulation->SimulantPendingRemoval(&castle));
}

// Shared by the units that explode, petrify or frighten. The three damage values differ so that a
// test can tell from the lost life which one was applied.
const std::map<std::string, int> explosion = {
    {"explosionDamage", 1000},    {"explosionTitanDamage", 2000}, {"explosionDamageVsBuilding", 3000},
    {"explosionRadius", 3000},    {"knockbackSpeed", 4000},       {"knockbackDuration", 200},
    {"effectTargetsAir", 0},      {"effectTargetsBuildings", 1},  {"effectTargetsTitans", 1},
    {"stoneEffectDuration", 700}, {"fearEffectDuration", 900},    {"fearEffectRange", 3000},
    {"fearTargetsAir", 1}};

TEST(Death, ExplodesAmongEnemies) {
  SmallBattle battle;
  battle.AddUnit(77, explosion).Death = "Explode";
  // Both a building and a titan, to show which damage wins: it loses 3000, the value for
  // buildings, and not 2000.
  battle.AddUnit(78, {{"isBuilding", 1}, {"isTitan", 1}});
  battle.AddUnit(79, {{"isFlying", 1}});
  battle.Start();
  Unit& bomb = battle.Spawn(0, 77, {0, 0});
  Unit& troop = battle.Spawn(1, SmallBattle::Footman, {1000, 0});
  Unit& fort = battle.Spawn(1, 78, {0, 1000});
  // Placed at the same point as the fort, so only its being airborne can explain why it is not
  // hit.
  Unit& bird = battle.Spawn(1, 79, {0, 1000});
  Unit& friendly = battle.Spawn(0, SmallBattle::Footman, {0, -1000});
  battle.Run(1);
  // Taken after the first frame, so that the comparison below covers only the two frames after the
  // explosion.
  const Vector2Fixed before = troop.Position;
  bomb.unitLife->TakeUnresistableDamage(bomb, 100000);
  EXPECT_EQ(troop.unitLife->currentLife(), 99000);
  EXPECT_EQ(fort.unitLife->currentLife(), 97000);
  EXPECT_EQ(bird.unitLife->currentLife(), 100000);
  EXPECT_EQ(friendly.unitLife->currentLife(), 100000);
  battle.Run(2);
  EXPECT_GT(troop.Position.X, before.X + 150);  // knocked back
}

TEST(Death, PetrifiesEvenTheImmune) {
  SmallBattle battle;
  battle.AddUnit(77, explosion).Death = "StoneExplode";
  battle.AddUnit(78, {{"isTitan", 1}});
  Unit& statue = battle.Start().Spawn(0, 77, {0, 0});
  Unit& troop = battle.Spawn(1, SmallBattle::Footman, {1000, 0});
  Unit& giant = battle.Spawn(1, 78, {0, 1000});
  battle.Run(1);
  // Empties the log, so that the later check sees only what the death causes.
  battle.standIns.TakeCalls();
  // Spell immunity must stop neither the petrifying nor the damage. The titan loses 2000 and the
  // troop 1000.
  battle.standIns.spellImmunity = true;
  statue.unitLife->TakeUnresistableDamage(statue, 100000);
  std::string stone;
  for (const Unit* victim : {&troop, &giant}) stone += "petrify " + std::to_string(victim->GetUnitNumber()) + " 700;";
  EXPECT_EQ(battle.standIns.TakeCalls(), stone);
  EXPECT_EQ(troop.unitLife->currentLife(), 99000);
  EXPECT_EQ(giant.unitLife->currentLife(), 98000);
}

TEST(Death, FrighteningStopsAtAFearlessUnit) {
  SmallBattle battle;
  battle.AddUnit(77, explosion).Death = "Fear";
  // This enemy deals fear damage itself and cannot be frightened.
  battle.AddUnit(78, explosion).Damage = "Fear";
  battle.Start();
  Unit& ghost = battle.Spawn(0, 77, {0, 0});
  // The three enemies stand at the same point, so only their order matters. The search stops at
  // the fearless unit in the middle, and the footman spawned after it is never frightened.
  const Unit& listedFirst = battle.Spawn(1, SmallBattle::Footman, {0, 500});
  battle.Spawn(1, 78, {0, 500});
  battle.Spawn(1, SmallBattle::Footman, {0, 500});
  battle.Run(1);
  battle.standIns.TakeCalls();
  ghost.unitLife->TakeUnresistableDamage(ghost, 100000);
  EXPECT_EQ(battle.standIns.TakeCalls(), "frighten " + std::to_string(listedFirst.GetUnitNumber()) + " 900;");
}

TEST(Death, SpawnsUnits) {
  SmallBattle battle;
  UnitComponents& keywords = battle.AddUnit(77, {{"spawnInMilliseconds", 0},
                                                 {"noAvoidanceForMilliseconds", 400},
                                                 {"unitsPerSpawn", 3},
                                                 {"spawnedUnitLevel", 2},
                                                 {"spawnPositionOffset", 1500},
                                                 {"spawnKnockbackVelocity", 1000},
                                                 {"spawnKnockbackDuration", 150}});
  keywords.Death = "Spawn";
  keywords.Spawn = "Triggered";
  battle.rules.Units.back().SpawnsUnit = SmallBattle::Footman;
  Unit& nest = battle.Start().Spawn(0, 77, {0, 0});
  std::vector<Unit*> released;
  // Subscribed after the nest was spawned, so the list holds only the units its death releases.
  const Subscription subscription =
      battle.context.unitFactory->OnUnitSpawned.Subscribe([&](Unit& unit) { released.push_back(&unit); });
  nest.unitLife->TakeUnresistableDamage(nest, 100000);
  ASSERT_EQ(released.size(), 3);
  for (const Unit* unit : released) {
    // Each unit lands 1500 from the nest, which stands at the origin. The tolerance of 5 allows
    // for rounding in the position.
    EXPECT_NEAR(unit->Position.Length(), 1500, 5);
    // Levels in rules start at 1 but at 0 in the stats, so spawnedUnitLevel 2 becomes 1.
    EXPECT_EQ(unit->unitStats().level, 1);
  }
}

TEST(UnitFactory, RejectsUnitsThatSpawnThemselves) {
  SmallBattle battle;
  for (const int unitId : {77, 78, 79}) {
    battle
        .AddUnit(unitId, {{"spawnInMilliseconds", 0},
                          {"noAvoidanceForMilliseconds", 0},
                          {"unitsPerSpawn", 1},
                          {"spawnedUnitLevel", 1},
                          {"spawnPositionOffset", 0}})
        .Spawn = "Normal";
    // Builds the chain 77, 78, 79, Footman, which ends because a footman spawns nothing.
    battle.rules.Units.back().SpawnsUnit = unitId == 79 ? SmallBattle::Footman : unitId + 1;
  }
  battle.Start();
  EXPECT_NO_THROW(battle.Spawn(0, 77, {0, 0}));  // a chain of three is fine
  // Closes the chain into a ring after the battle has started. The second spawn of 77 must notice
  // it although the first one succeeded, so the check has to use the current rules.
  for (UnitRule& rule : battle.rules.Units)
    if (rule.UnitId == 79) rule.SpawnsUnit = 77;
  EXPECT_THROW(battle.Spawn(0, 77, {0, 0}), std::runtime_error);
}

TEST(UnitFactory, KeepsNewUnitsAwayFromTowersAndEachOther) {
  SmallBattle battle;
  UnitFactory& units = *battle.Start().context.unitFactory;
  struct {
    const char* what;
    int player;
    // The position asked for and the one returned. Behind a tower only x moves, towards the middle
    // to 7500 on either side, while y stays.
    Vector2Fixed wanted, given;
  } cases[] = {
      {"too far ahead", 0, {0, 40000}, {0, 18000}},
      {"too far back", 1, {0, 70000}, {0, 58000}},
      {"behind the red back tower", 0, {-9000, -40000}, {-7500, -40000}},
      {"behind the blue front tower", 1, {-20000, 21000}, {-7500, 21000}},
      {"behind the red front tower", 0, {9000, -19000}, {7500, -19000}},
  };
  for (const auto& c : cases) EXPECT_EQ(units.RestrictSpawnPosition(c.player, c.wanted, 0), c.given) << c.what;
  EXPECT_EQ(units.RestrictSpawnPosition(0, {0, 500}, 1000), Vector2Fixed::Zero);

  for (int x = 100; x < 103; ++x) {
    // All three units ask for the same point, and each one gets the next free x: 100, 101, then
    // 102.
    EXPECT_EQ(units.SpawnUnitOnFullField(0, SmallBattle::Footman, {100, 100}).Position, (Vector2Fixed{x, 100}));
    battle.Run(1);
    // Puts the footmen back where they were spawned, since they move during the frame and would
    // free the occupied points. The formula relies on the first footman having unit number 7:
    // number 8 goes to x = 101.
    for (Unit* unit : battle.context.unitTracker->activePlayerUnits[0])
      if (!unit->unitStats().lifeStat->isBuilding) unit->Position = {100 + (unit->GetUnitNumber() - 7), 100};
  }
}

TEST(UnitFactory, UsesFormationPointsInTurn) {
  SmallBattle battle;
  UnitFactory& units = *battle.Start().context.unitFactory;
  EXPECT_EQ(units.GetNextUnitSpawnPosition(0, 5), (Vector2Fixed{-1500, -68500}));
  // Player 1 gets the mirrored first point even though player 0 has already taken one, so each
  // player has a separate turn counter.
  EXPECT_EQ(units.GetNextUnitSpawnPosition(1, 5), (Vector2Fixed{1500, 68500}));
  // With the first call this makes nine for player 0, after which the sequence starts again.
  for (int i = 1; i < 9; ++i) units.GetNextUnitSpawnPosition(0, 5);
  EXPECT_EQ(units.GetNextUnitSpawnPosition(0, 5), (Vector2Fixed{-1500, -68500}));
  EXPECT_THROW(units.GetNextUnitSpawnPosition(0, 9), std::out_of_range);
}

TEST(UnitBuilder, ErrorsNameMismatchedKeywords) {
  SmallBattle battle;
  UnitComponents& keywords = battle.AddUnit(77);
  keywords.Death = "Damage";
  keywords.Damage = "None";
  // Spawning accepts the mismatch, as this line is outside the try block. The error appears only
  // when the unit dies and its Death keyword needs a damage component.
  Unit& unit = battle.Start().Spawn(0, 77, {0, 0});
  try {
    unit.unitLife->TakeUnresistableDamage(unit, 100000);
    FAIL() << "a blast without damage";
  } catch (const std::logic_error& fault) {
    EXPECT_STREQ(fault.what(), "Unit 77: its Death \"Damage\" does not fit its other keywords");
  }
}

}  // namespace
}  // namespace battle
