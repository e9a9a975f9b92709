// The effects that units have from the start: spawning, charging, blinking, exploding, decaying and providing mana.
#include "battle/simulation/context/mana_manager.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/unit_death.h"
#include "battle/simulation/units/unit_movement.h"
#include "battle/spells/effects/damage_effects.h"
#include "battle/spells/effects/movement_effects.h"
#include "battle/spells/effects/trigger_effects.h"
#include "tests/battle/spells/spell_battle.h"

namespace battle {
namespace {

constexpr int Special = 77;

// Lists the frames in which player 0's number of units changes, as "frame:change".
std::string Spawns(SpellBattle& battle, int frames) {
  // A reference, so that each comparison reads the current count. Only the net change of a frame
  // is seen: a spawn and a death in the same frame would cancel out.
  const int& count = battle.context.unitTracker->activePlayerUnitCount[0];
  std::string spawns;
  for (int frame = 1, before = count; frame <= frames; ++frame, before = count) {
    battle.Run(1);
    if (count != before) spawns += std::to_string(frame) + ":" + std::to_string(count - before) + " ";
  }
  return spawns;
}

UnitComponents& AddSpawner(SpellBattle& battle, const char* kind, std::map<std::string, int> changes) {
  // Inserting does not replace keys that are present, so values passed by the caller win over
  // these defaults. For example, {"unitsPerSpawn", 1} stays 1.
  changes.insert({{"spawnInMilliseconds", 1000},
                  {"noAvoidanceForMilliseconds", 250},
                  {"unitsPerSpawn", 2},
                  {"spawnedUnitLevel", 1},
                  {"spawnPositionOffset", 0}});
  battle.AddPost(Special, changes);
  battle.rules.Units.back().SpawnsUnit = SpellBattle::Post;
  battle.rules.Units.back().Components.Spawn = kind;
  return battle.rules.Units.back().Components;
}

TEST(Spawner, KeepsItsIntervals) {
  {
    SpellBattle battle;
    AddSpawner(battle, "Normal", {});
    battle.Start().Spawn(0, Special, {0, 0});
    // An interval of 1000 ms is 20 frames of 50 ms, and 45 frames leave room for two spawns but
    // not for a third.
    EXPECT_EQ(Spawns(battle, 45), "20:2 40:2 ");
  }
  {
    SpellBattle battle;
    AddSpawner(battle, "Accel",
               {{"spawnEffectDuration", 3000}, {"decreaseDurationPerSpawn", 300}, {"minSpawnDuration", 500}});
    battle.Start().Spawn(0, Special, {0, 0});
    EXPECT_EQ(Spawns(battle, 70), "20:2 34:2 44:2 54:2 60:-1 ");  // then the spawner dies
  }
  SpellBattle battle;
  AddSpawner(battle, "Random", {{"maxDurationOffsetPerSpawn", 200}, {"minHealthPercentToSpawn", 500}});
  Unit& tower = battle.Start().Spawn(0, Special, {0, 0});
  // Reading the text as a number stops at the colon and so yields the first spawn frame. With at
  // most 200 ms added, that spawn comes by frame 24.
  EXPECT_GT(std::stoi(Spawns(battle, 25)), 20);  // the first interval is longer, the second one shorter
  // Leaves 499999 of 1000000 life, one below the required half. Healing 1 reaches the limit
  // exactly, which is enough, and the overdue spawn follows in the next frame.
  tower.unitLife->TakeUnresistableDamage(tower, 500001);
  EXPECT_EQ(Spawns(battle, 60), "");
  tower.unitLife->HealDamage(tower, 1);
  EXPECT_EQ(Spawns(battle, 1), "1:2 ");
}

TEST(Spawner, SendsItsUnitsTowardsTheEnemyCastleFirst) {
  SpellBattle battle;
  AddSpawner(battle, "Normal", {{"unitsPerSpawn", 1}});
  battle.rules.Units.back().SpawnsUnit = SpellBattle::Footman;
  battle.Start().Spawn(0, Special, {0, 0});
  battle.Run(20);
  // New units are appended to the list, so the last one is the unit just spawned.
  Unit& spawned = *battle.context.unitTracker->activePlayerUnits[0].back();
  // Without the ground flag the unit is not yet a normal ground target. The 250 ms without
  // avoidance are five frames, so the effect is still there after four and gone after the fifth,
  // when the flag returns.
  EXPECT_EQ(spawned.gameUnitObjectFlags, int{ObjectFlags::Team1});
  battle.Run(4);
  EXPECT_TRUE(spawned.GetUnitEffect<MoveToEnemyCastleEffect>());
  battle.Run(1);
  EXPECT_FALSE(spawned.GetUnitEffect<MoveToEnemyCastleEffect>());
  EXPECT_EQ(spawned.gameUnitObjectFlags, ObjectFlags::Team1 | ObjectFlags::OnGround);
  EXPECT_GT(spawned.Position.Y, 0);
}

TEST(Ram, ChargesAtABuildingAndDiesOnImpact) {
  SpellBattle battle;
  battle
      .AddUnit(Special,
               {{"chargeAvoidancePriority", 1}, {"chargeMovementSpeed", 6000}, {"chargeActivationRange", 5000}})
      .Move = "RamTargetAndDie";
  battle.Start();
  Unit& ram = battle.Spawn(0, Special, {0, 0});
  Unit& house = battle.Spawn(1, SpellBattle::House, {0, 9000});
  // A reference to the modifier, so that it shows the current speed whenever it is read.
  const IntModifier& speed = ram.numbers.movementSpeed;
  battle.Run(10);
  EXPECT_EQ(speed, 2000);
  int fastest = 0;
  // The ram starts 9000 away and charges only within 5000, so it walks at 2000 first. The limit of
  // 100 frames keeps a ram that never arrives from looping forever.
  for (int i = 0; i < 100 && ram.Alive; ++i) {
    battle.Run(1);
    fastest = std::max<int>(fastest, speed);
  }
  EXPECT_EQ(fastest, 6000);
  EXPECT_FALSE(ram.Alive);
  // The impact costs the house 5000 life, and only once because the ram dies with it.
  EXPECT_EQ(Life(house), 1000000 - 5000);
}

TEST(ChargeAtTheCastle, StartsInACrowdAndKnocksItAside) {
  SpellBattle battle;
  battle
      .AddUnit(Special, {{"chargeAvoidancePriority", 1},
                         {"chargeMovementSpeed", 6000},
                         {"chargeActivationRange", 5000},
                         {"knockbackVelocity", 9000},
                         {"knockbackDuration", 500}})
      .Move = "ChargeCastle";
  Unit& roller = battle.Start().Spawn(0, Special, {0, 0});
  int thrown = 0;                        // the largest number of enemies that were knocked aside at the same time
  const auto speeds = [&](int frames) {  // lists every speed change
    std::string changes;
    // Starting from 0 makes every call list the speed of its first frame, even if it has not
    // changed since the previous call.
    for (int before = 0; frames > 0; --frames) {
      battle.Run(1);
      const int now = roller.numbers.movementSpeed;
      if (now != before) changes += std::to_string(now) + " ";
      before = now;
      thrown =
          std::max(thrown, int(std::ranges::count_if(battle.context.unitTracker->activePlayerUnits[1], [](Unit* u) {
                     return u->unitMovement->movementState == MovementState::ForcedMovement;
                   })));
    }
    return changes;
  };
  // Four troops at x = -2000, -500, 1000 and 2500 are within the range but too few to start the
  // charge. The fifth one, added below, starts it.
  for (int i = 0; i < 4; ++i) battle.Spawn(1, SpellBattle::Footman, {i * 1500 - 2000, 4000});
  battle.Spawn(1, SpellBattle::House, {3000, 3000});
  EXPECT_EQ(speeds(10), "2000 ");  // buildings do not count
  EXPECT_EQ(thrown, 0);
  battle.Spawn(1, SpellBattle::Footman, {0, 4500});
  // Sixty frames are three seconds: two at 6000, then one at normal speed without a second charge.
  EXPECT_EQ(speeds(60), "6000 2000 ");  // lasts two seconds, then has a cooldown
  EXPECT_GT(thrown, 0);
}

TEST(Blink, LandsBehindATroopAndIsBrieflyImmune) {
  SpellBattle battle;
  battle
      .AddUnit(Special, {{"blinkTargetDistance", 5000},
                         {"blinkCooldownDuration", 60000},
                         {"blinkInitialCooldown", 0},
                         {"damageImmuneDuration", 200}})
      .Move = "Blink";
  battle.Start();
  Unit& ninja = battle.Spawn(0, Special, {0, 0});
  Unit& victim = battle.Spawn(1, SpellBattle::Post, {0, 6000});
  // The jump happens within the loop. At 2000 per second a walking unit gains only 100 per frame,
  // so being more than 500 past the victim proves that it did not walk there.
  for (int i = 0; i < 60 && ninja.Position.Y < victim.Position.Y; ++i) battle.Run(1);
  EXPECT_GT(ninja.Position.Y, victim.Position.Y + 500);
  EXPECT_TRUE(ninja.unitLife->isDamageImmune());
  // The immunity of 200 ms lasts four frames.
  battle.Run(4);
  EXPECT_FALSE(ninja.unitLife->isDamageImmune());
}

TEST(Mine, ExplodesNearAnEnemyOrWhenItsTimeIsUp) {
  const std::map<std::string, int> stats = {
      {"explosionDamage", 1000},      {"explosionTitanDamage", 0},   {"explosionDamageVsBuilding", 0},
      {"explosionRadius", 3000},      {"knockbackSpeed", 0},         {"knockbackDuration", 0},
      {"effectTargetsAir", 0},        {"effectTargetsBuildings", 0}, {"effectTargetsTitans", 0},
      {"triggerTimerDuration", 2000}, {"triggerTickDuration", 100},  {"triggerCountdownMin", 200},
      {"triggerCountdownMax", 200},   {"triggerRadius", 1000},       {"triggeredByFlying", 0},
      {"triggeredByBuildings", 0}};
  // A near enemy is noticed at the first tick, 100 ms or 2 frames, and the countdown of 200 ms
  // adds 4. Without one the timer of 2000 ms runs out after 40 frames, and the same countdown
  // follows.
  const struct { int enemyAt, frames; } cases[] = {{1200, 2 + 4}, {9000, 40 + 4}};
  for (const auto& c : cases) {
    SpellBattle battle;
    battle.AddPost(Special, stats);
    battle.rules.Units.back().Components.Death = "TriggeredExplode";
    Unit& mine = battle.Start().Spawn(0, Special, {0, 0});
    Unit& enemy = battle.Spawn(1, SpellBattle::Post, {0, c.enemyAt});
    battle.Run(c.frames - 1);
    EXPECT_TRUE(mine.Alive);
    battle.Run(1);
    EXPECT_FALSE(mine.Alive);
    // Only the near enemy is inside the explosion radius of 3000.
    EXPECT_EQ(Life(enemy), c.enemyAt < 3000 ? 999000 : 1000000);
  }
}

TEST(Zombie, RisesOnceTheAreaIsClear) {
  const struct {
    int enemy, frames;  // frames until it rises
  } cases[] = {{SpellBattle::House, 30}, {SpellBattle::Post, 101}};
  for (const auto& c : cases) {
    SpellBattle battle;
    battle.Start();
    Unit& unit = battle.Spawn(0, SpellBattle::Post, {0, 0});
    battle.Spawn(1, c.enemy, {0, 1000});
    auto* wait = battle.context.Make<EnterPlayWhenClearEffect>();
    wait->minEnterTime = 1000;
    wait->maxEnterTime = 5000;
    wait->tickDuration = 500;
    wait->clearRadius = 2000;
    unit.AddEnterPlayEffect(wait);
    battle.Run(c.frames - 1);
    EXPECT_EQ(unit.enterPlayEffects.size(), 1u);
    battle.Run(1);
    EXPECT_TRUE(unit.enterPlayEffects.empty());
  }
}

TEST(ManaTower, CountsForItsOwner) {
  SpellBattle battle;
  battle.AddPost(Special, {{"isManaTower", 1}});
  Unit& tower = battle.Start().Spawn(0, Special, {0, 0});
  const auto towers = [&] {
    return std::pair(battle.context.manaManager->GetActiveManaTowerCount(0),
                     battle.context.manaManager->GetActiveManaTowerCount(1));
  };
  battle.Run(2);
  EXPECT_EQ(towers(), std::pair(1, 0));
  // The count moves to the new owner with the next frame, whereas a death is counted at once,
  // without running one.
  tower.ChangeUnitTeam(1);
  battle.Run(1);
  EXPECT_EQ(towers(), std::pair(0, 1));
  tower.unitDeath->HandleDeath(tower);
  EXPECT_EQ(towers(), std::pair(0, 0));
}

TEST(Bramble, DecaysWithTheDamageItDeals) {
  SpellBattle battle;
  battle.AddPost(Special, {{"millihealthRemovedPerSecond", 20000},
                           {"tickDuration", 1000},
                           {"decayPerTick", 100},
                           {"decayPerTickTitan", 1000},
                           {"slowDuration", 500},
                           {"moveSpeedMultiplierDecrease", 300},
                           {"splashRadius", 3000}});
  battle.rules.Units.back().Components.Life = "Decay";
  battle.rules.Units.back().Components.Damage = "Decay";
  Unit& bramble = battle.Start().Spawn(0, Special, {0, 0});
  Unit& troop = battle.Spawn(1, SpellBattle::Post, {0, 1000});
  Unit& titan = battle.Spawn(1, SpellBattle::TitanPost, {0, -1000});
  Unit& house = battle.Spawn(1, SpellBattle::House, {1000, 0});
  // Exactly one tick of 1000 ms, so each enemy is hit once.
  battle.Run(20);
  EXPECT_EQ(Life(troop), 990000);
  EXPECT_EQ(Life(titan), 993000);
  EXPECT_EQ(Life(house), 1000000);
  // A loss of 20000 per second is 1000 per frame. The 1100 are the price of the tick: 100 for the
  // troop and 1000 for the titan, while the house is not hit and costs nothing.
  EXPECT_EQ(Life(bramble), 1000000 - 20 * 2 * 1000 - 1100);  // both kinds of decay apply
  // The slow takes 300 thousandths off the speed of 2000.
  EXPECT_EQ(troop.numbers.movementSpeed, 1400);
}

TEST(Wall, DecaysFasterWithAlliesBehindIt) {
  for (const int player : {0, 1}) {
    SpellBattle battle;
    battle.AddPost(
        Special,
        {{"millihealthRemovedPerSecond", 1000}, {"friendlyDecayRadius", 5000}, {"friendlyDecayMultiplier", 500}});
    battle.rules.Units.back().Components.Life = "WallDecay";
    Unit& wall = battle.Start().Spawn(player, Special, {0, 0});
    // The side of the wall where its owner's castle lies, so that both players are tested with
    // mirrored positions.
    const int home = player == 0 ? -1 : 1;
    // The allies at 2000 and 3000 count. The one at -2000 stands in front of the wall, and the one
    // at 9000 is beyond the radius of 5000.
    for (const int y : {2000, 3000, -2000, 9000}) battle.Spawn(player, SpellBattle::Post, {0, home * y});
    battle.Spawn(player, SpellBattle::House, {0, home * 1000});
    battle.Spawn(1 - player, SpellBattle::Post, {1000, home * 1000});
    battle.Run(20);
    // Each counted ally adds 500 thousandths to the decay: 1000 * (1 + 2 * 0.5) = 2000 in one
    // second. The building and the enemy add nothing.
    EXPECT_EQ(Life(wall), 1000000 - 2000) << player;  // two of the allies count
  }
}

TEST(LimitedLife, EndsOnTime) {
  SpellBattle battle;
  battle.AddPost(Special, {{"lifeDuration", 1000}});
  battle.rules.Units.back().Components.Life = "DieAfterDelay";
  Unit& unit = battle.Start().Spawn(0, Special, {0, 0});
  battle.Run(19);
  EXPECT_TRUE(unit.Alive);
  battle.Run(1);
  EXPECT_FALSE(unit.Alive);
}

TEST(DamageOverTime, TicksDependOnItsType) {
  SpellBattle battle;
  Unit& unit = battle.Start().Spawn(0, SpellBattle::Post, {0, 0});
  const auto losses = [&](DamagePerTickEffect&& effect, int64_t tick) {
    effect.tickDuration = tick;
    effect.damagePerTick = 1;
    // Long enough that the effect cannot expire during the three updates.
    effect.millisecondsTillEffectExpires = 90000;
    std::string text;
    for (int step = 0; step < 3; ++step) {
      const int64_t before = Life(unit);
      // Called directly with 250 ms, longer than a tick, and with a damage of 1 so that the life
      // lost equals the number of ticks.
      effect.UpdateEffect(unit, 250);
      text += std::to_string(before - Life(unit));
    }
    return text;
  };
  EXPECT_EQ(losses(BurningUnitEffect(), 100), "111");
  // Time left over is carried on: 250 ms give 2 ticks and leave 50, then 300 give 3, then 250 give
  // 2. Burning deals a single tick per update instead.
  EXPECT_EQ(losses(DamageOverTimeUnitEffect(), 100), "232");
  EXPECT_EQ(losses(DamageOverTimeUnitEffect(), 0), "111");  // a duration of 0 must not cause an endless loop
}

TEST(Hits, RefreshExistingEffects) {
  SpellBattle battle;
  Unit& unit = battle.Start().Spawn(0, SpellBattle::Post, {0, 0});
  IUnitEffects& effects = *battle.context.extensions.effects;
  effects.Burn(unit, 1000, 400, 50);
  // The weaker burn lowers neither the damage nor the tick of the first one, but its longer
  // duration is taken over.
  effects.Burn(unit, 2000, 100, 20);
  const auto* burning = unit.GetUnitEffect<BurningUnitEffect>();
  EXPECT_EQ(burning->damagePerTick, 50);
  EXPECT_EQ(burning->tickDuration, 400);
  EXPECT_EQ(burning->millisecondsTillEffectExpires, 2000);
  effects.Corrupt(unit, 1000, 400, 50, 300);
  // A shorter duration must not cut the running effect down from 1000 to 500.
  effects.Corrupt(unit, 500, 400, 90, 900);
  EXPECT_EQ(unit.GetUnitEffect<CorruptedUnitEffect>()->millisecondsTillEffectExpires, 1000);
  for (int i = 0; i < 3; ++i) effects.DamageOverTime(unit, UnitEffectId::None, 1000, 400, 50);
  // Burn and corruption stay at one effect each, while the three effects of damage over time
  // without an ID stack.
  EXPECT_EQ(unit.unitEffects.size(), 2u + 3u);
}

}  // namespace
}  // namespace battle
