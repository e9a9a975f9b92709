/*
 * Checks that the pictures of units agree with what the simulation does with them. A test spawns
 * units on a stage of its own, lets time pass and compares the visualizer, its clips and its
 * effects with the unit. stage.Frame and stage.Run advance the simulation as well, whereas
 * engine.Frame moves the pictures alone, often after a direct call that starts a move. References
 * to visualizers turn null when their objects are destroyed, which is how tests notice that a unit
 * has gone. Warnings in the log fail a test when it ends.
 */
#include <gtest/gtest.h>

#include "art/effects/effect.h"
#include "battle/presentation/battle_view.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/lines/targeted_line_renderer.h"
#include "battle/presentation/units/special/casters.h"
#include "battle/simulation/combat/unit_attack.h"
#include "battle/simulation/units/unit_movement.h"
#include "battle/spells/effects/buff_effects.h"
#include "battle/spells/effects/soul_effects.h"
#include "core/log.h"
#include "tests/battle/presentation/unit_stage.h"

namespace {

struct UnitPictures : testing::Test {
  // Declared before the listener that fills it, and both before the engine and the stage, so that
  // warnings during their construction are collected too.
  std::vector<std::string> complaints;
  LogListener log{[this](const LogLine& line) {
    if (line.severity >= Severity::Warning) complaints.emplace_back(line.text);
  }};
  Engine engine;
  UnitStage stage{engine};
  // Comparing with an empty list, instead of checking the size, prints the complaints when it
  // fails.
  void TearDown() override { EXPECT_EQ(complaints, std::vector<std::string>{}); }
};

// In a crowd, where units are pushed and still walk as they begin to strike.
TEST_F(UnitPictures, AllUnitsFightDieAndDisappear) {
  std::vector<std::pair<std::string_view, Ref<UnitVisualizer>>> all;
  std::vector<battle::Unit*> units;
  for (int id = 1; id < UnitId::Count; ++id) {
    if (id == UnitId::KingdomTower || id == UnitId::KingdomCastle) continue;
    const std::string_view name = UnitId::NameOf(id);
    const int side = id % 2, row = id / 2;
    // Five units to a row, with the sides facing each other. Unit 23 is on side 1 with row = 11,
    // so x = 1 * 3000 - 6000 = -3000 and z = 2000 + 2 * 2500 = 7000.
    units.push_back(&stage.Spawn(side, name, {(row % 5) * 3000 - 6000, (side ? 1 : -1) * (2000 + row / 5 * 2500)}));
    all.emplace_back(name, stage.VisualOf(*units.back()));
    EXPECT_EQ(all.back().second->artName, name);
  }
  struct State {
    battle::AttackPhase phase;
    bool idle;  // neither strikes nor does anything else
  };
  std::map<const battle::Unit*, State> before;
  int strikes = 0;
  for (int i = 0; i < 60 * 30; ++i) {
    stage.Frame();
    for (const battle::Unit* unit : units) {
      const Ref<UnitVisualizer> visual = stage.VisualOf(*unit);
      // A paused animation, as when a unit is petrified or frozen, says nothing about its moves.
      if (!unit->Alive || visual->AnimationPaused()) continue;
      const std::vector<std::string> clips = visual->modelAnimator->Clips();
      // During a transition more than one clip plays, which already counts as doing something.
      const bool idle = clips.size() == 1 && (clips[0] == "Stand" || clips[0] == "Walk");
      const State now{unit->unitAttack->CurrentAttackPhase(), idle};
      // Stores the new state and returns the previous one. At the first sight of a unit both are
      // the same, so no change is reported.
      const State last = std::exchange(before.try_emplace(unit, now).first->second, now);
      if (now.phase != battle::AttackPhase::FinishingAttack) continue;
      // The change from starting to finishing is the moment of the blow. Standing or walking is
      // wrong only if both frames show it, since the clip may begin or end right here.
      if (last.phase == battle::AttackPhase::StartingAttack) {
        ++strikes;
        EXPECT_FALSE(last.idle && now.idle) << visual->artName << " strikes out of the pose " << clips[0];
        continue;
      }
      const auto clip = std::ranges::find(visual->moves->clips, clips[0], &Clip::name);
      // Left out are clips that loop, titans and units with a list of attacks, for which the
      // single duration used below is not the measure.
      if (now.idle || clip->wrap != Wrap::Once || IsTitan(*unit) || !unit->numbers.attacks.empty()) continue;
      // With a duration of 1200, the clip that follows the blow must be shorter than 1.2 s, or the
      // next swing would interrupt it.
      EXPECT_LT(visual->modelAnimator->Length(clip->name), float(unit->numbers.attack.duration) / 1000)
          << visual->artName << ": its next strike cuts off " << clip->name;
    }
  }
  // Without enough strikes, the checks above would have passed on next to nothing.
  EXPECT_GT(strikes, 100);
  for (battle::Unit* unit : units)
    if (unit->Alive) stage.Kill(*unit);
  stage.Run(8);
  // The references were taken while the units lived. They are null once the pictures have been
  // removed.
  for (const auto& [name, visual] : all) EXPECT_FALSE(visual) << name;
}

TEST_F(UnitPictures, AWaitingUnitStands) {  // in the simulation it keeps walking
  const Ref<UnitVisualizer> healer = stage.VisualOf(stage.Spawn(0, "Healer", {0, -46000}));
  stage.Run(0.5);
  EXPECT_TRUE(healer->modelAnimator->Playing("Walk"));
  stage.Run(8);
  // The flag still says that the unit runs, as the simulation asked for; only the clip has
  // changed, because the unit gains no ground.
  EXPECT_TRUE(healer->playingRun);
  EXPECT_TRUE(healer->modelAnimator->Playing("Stand"));
}

TEST_F(UnitPictures, GrowingUnitsAreNotShownFullSizeFirst) {
  for (const char* name : {"Tentacle", "Bramble"}) {
    const Ref<Figure> body = stage.VisualOf(stage.Spawn(0, name, {0, 0}))->teamRenderer;
    // Stops at the very first frame in which the body can be seen, which is the one that could
    // show it too large.
    do stage.Frame();
    while (!body->shown);
    // Follows the top of the trunk through the current pose and compares it with the height of the
    // grown figure.
    const Vec3 top = body->PointOn(Role::Trunk, {0, body->model->height, 0});
    EXPECT_LT(top.y, 0.3f * body->Top().y) << name;
  }
}

TEST_F(UnitPictures, APoolSeepsIn) {
  const Ref<Figure> pool = stage.VisualOf(stage.Spawn(0, "CorruptedPool", {0, 0}))->teamRenderer;
  // Samples after one frame, then about half a second and one second later: nearly dissolved, in
  // between, and completely solid.
  for (const auto& [least, most] : {std::pair(0.7f, 1.0f), {0.1f, 0.9f}, {0.0f, 0.0f}}) {
    stage.Frame();
    EXPECT_TRUE(pool->material.dissolve >= least && pool->material.dissolve <= most) << pool->material.dissolve;
    stage.Run(0.5);
  }
}

TEST_F(UnitPictures, LegsKeepPaceWithTheGround) {
  std::map<float, float> legs;  // by the speed of the unit
  for (const char* name : {"ManaTroll", "Swordsman", "Boar"}) {
    const battle::Unit& unit = stage.Spawn(0, name, {0, -20000});
    const Ref<UnitVisualizer> visual = stage.VisualOf(unit);
    const auto walk = std::ranges::find(visual->moves->clips, "Walk", &Clip::name);
    // The key is the speed relative to the size of the body. The value is how much faster than
    // designed the clip runs: one of 1 s that is played in 0.8 s gives 1.25.
    legs[float(unit.numbers.movementSpeed) / visual->sinkTransform->scale.y] =
        walk->seconds / visual->modelAnimator->Length("Walk");
  }
  // The map is sorted, so this compares the quickest walker for its size with the slowest.
  EXPECT_GT(legs.rbegin()->second, legs.begin()->second * 1.3f);
}

TEST_F(UnitPictures, AnArrivingUnitIsAimedAtWhereItWillStand) {
  for (const char* name : {"OrcThrasher", "AttackTower"}) {
    const IUnitVisualizer& body = *stage.Spawn(0, name, {0, 0}).unitVisualizer;
    stage.Frame();
    // Taken after a single frame and compared with the height once the unit has settled, so a shot
    // fired early does not aim at the sky or into the ground.
    const float height = body.GetProjectileTargetOffset().y;  // it is still falling, or rising
    stage.Run(2);
    EXPECT_NEAR(height, body.GetProjectileTargetOffset().y, 0.3f) << name;
  }
}

TEST_F(UnitPictures, GlideBetweenStepsAndStayWhereTheyDied) {
  battle::Unit& unit = stage.Spawn(0, "Boar", {0, -20000});
  const Ref<UnitVisualizer> visual = stage.VisualOf(unit);
  stage.Run(1.5);
  float last = visual->place.position.z, least = 1e9f, most = 0;
  for (int i = 0; i < 30; ++i) {
    stage.Frame();
    // The boar walks on throughout. If the picture moved with the simulation's steps alone, two of
    // three frames would show no movement and the least step would be 0.
    const float step = visual->place.position.z - std::exchange(last, visual->place.position.z);
    least = std::min(least, step), most = std::max(most, step);
  }
  EXPECT_GT(least, 0.5f * most);
  // 4 units a second during half a second make the 2 units expected below.
  visual->ApplyVisualizerKnockback({1000, 0}, 500, 4000);
  const Vec3 fell = visual->place.position;
  stage.Kill(unit);
  // Uneven frames that add up to 0.747 s, longer than the push lasts. The death in between must
  // neither cut the way short nor prolong it.
  for (const double seconds : {0.03, 0.21, 0.007, 0.4, 0.1}) stage.Frame(seconds);
  EXPECT_NEAR(visual->place.position.x - fell.x, 2, 1e-3) << "independent of frame times";
}

TEST_F(UnitPictures, HitsCoincideWithTheSimulation) {
  const struct {
    const char* name;
    int haste = 0;  // milliseconds, while it swings
  } cases[] = {{"Swordsman"},   {"Minotaur"},           {"Martyr"},             {"Werewolf"},
               {"OrcThrasher"}, {"ShieldKnight", 5000}, {"ShieldKnight", 100}};
  for (const auto& [name, duration] : cases) {
    SCOPED_TRACE(name + std::to_string(duration));
    // The foe's level of 20 is that of a strong opponent; what matters is the first change of its
    // life, not its death.
    battle::Unit &unit = stage.Spawn(0, name, {0, -1000}), &foe = stage.Spawn(1, "ShieldKnight", {0, 2000}, 20);
    double seen = 0;
    // Notes the time at which the clip shows the blow, to be compared with the time at which the
    // foe loses life.
    stage.VisualOf(unit)->modelAnimator->When("Hit", [&] { seen = engine.clock.game; });
    const int64_t life = foe.unitLife->currentLife();
    for (int i = 0; i < 600 && foe.unitLife->currentLife() == life; ++i) {
      // Speeds the unit up in the middle of a swing, and not while an earlier haste still lasts.
      // With 5000 ms the haste outlives the swing, and with 100 ms it soon ends, so the clip has
      // to adapt in both directions.
      if (duration > 0 && unit.unitAttack->CurrentAttackPhase() == battle::AttackPhase::StartingAttack &&
          !unit.GetUnitEffect<battle::BerserkUnitEffect>()) {
        auto* haste = stage.context.Make<battle::BerserkUnitEffect>();
        haste->millisecondsTillEffectExpires = duration, haste->attackSpeedMultiplierIncrease = 1500;
        unit.AddIntrinsicEffect(haste);
      }
      stage.Frame();
    }
    const double struck = engine.clock.game;
    // The clip may show the blow slightly after the simulation has struck, so it gets a little
    // more time before the comparison.
    stage.Run(0.1);
    EXPECT_NEAR(seen, struck, 0.1);
    stage.Kill(unit), stage.Kill(foe);
    stage.Run(0.2);
  }
}

TEST_F(UnitPictures, HeadsAndLaunchersAttackIndependently) {
  const struct {
    const char* unit;
    double seconds;
    std::map<std::string, int> least;  // minimum number of each clip event
  } cases[] = {{"Hydra", 20, {{"Hit", 8}, {"StartIceEffect", 5}, {"StartFireEffect", 4}}},
               {"Gyrocopter", 8, {{"Hit", 8}}}};  // four per volley
  for (const auto& c : cases) {
    battle::Unit& unit = stage.Spawn(0, c.unit, {0, -3000}, 20);
    unit.unitLife->SetDamageImmune();  // a wounded hydra loses heads
    // Five foes from x = -2 to x = 2 that cannot die, so that the attackers do not run out of
    // targets. They also stay for the next case.
    for (int i = 0; i < 5; ++i) stage.Spawn(1, "ShieldKnight", {i * 1000 - 2000, 1500}, 20).unitLife->SetDamageImmune();
    std::map<std::string, int> calls;
    // Counts every event that the clips send, by its name. One that was not sent reads as 0 below.
    const Subscription subscription =
        stage.VisualOf(unit)->modelAnimator->called.Subscribe([&](const std::string& call) { ++calls[call]; });
    stage.Run(c.seconds);
    for (const auto& [call, least] : c.least) EXPECT_GE(calls[call], least) << c.unit << ": " << call;
    stage.Kill(unit);
  }
}

TEST_F(UnitPictures, TheEndOfTheBattleStopsEveryMove) {
  struct {
    const char* unit;
    int move;
    // With "hits", the move is also told that it has struck, which brings it into its second half,
    // such as a lasting beam. "wins" selects between cheering and standing.
    bool hits, wins;
    const char* then;
  } cases[] = {
      {"Huntress", 1, false, true, "Cheer"},     // spins
      {"MonkeyKing", 6, false, false, "Stand"},  // also spins
      {"ManaCannon", 0, true, true, "Cheer"},
      {"RageRam", 0, true, false, "Stand"},  // charges
  };
  for (const auto& c : cases) {
    // The simulation does not run in this test, so it cannot start or end a move by itself.
    const Ref<UnitVisualizer> visual = stage.VisualOf(stage.Spawn(0, c.unit, {0, 0}));
    engine.Frame(0.1);
    visual->AttackStarted(c.move, nullptr);
    if (c.hits) visual->AttackHitTarget(c.move, nullptr);
    for (int i = 0; i < 3; ++i) engine.Frame(0.5);
    // Comes 1.5 s into the move. After as much time again, nothing of the move may be left in the
    // animator's state.
    visual->PlayCelebration(c.wins);
    for (int i = 0; i < 3; ++i) engine.Frame(0.5);
    EXPECT_EQ(visual->modelAnimator->State(), c.then) << c.unit;
  }
}

TEST_F(UnitPictures, ShootersHaveALauncher) {  // otherwise projectiles would start above the head
  // The first name is not that of a unit.
  for (const std::string_view name : UnitId::Names().subspan(1)) {
    const battle::Unit& unit = stage.Spawn(0, name, {0, 0});
    const Ref<UnitVisualizer> visual = stage.VisualOf(unit);
    // Castles and towers have no picture here, and units without a projectile need no launcher.
    if (!visual || !unit.unitStats().projectileStat) continue;
    // Without muzzles of its own, a unit shoots from its right hand. The model must have a joint
    // for whichever part is used.
    const Part launcher = visual->muzzles.empty() ? Right(Role::Grip) : visual->muzzlesOn;
    const std::vector<Joint>& joints = visual->teamRenderer->model->joints;
    EXPECT_TRUE(std::ranges::any_of(joints, [&](const Joint& joint) { return launcher.Has(joint); })) << name;
  }
}

TEST_F(UnitPictures, PausesAreCounted) {
  const Ref<UnitVisualizer> visual = stage.VisualOf(stage.Spawn(0, "Swordsman", {0, 0}));
  visual->PauseAnimation();
  visual->PauseAnimation();
  // Two pauses less one leave one, so the unit is still paused.
  visual->UnpauseAnimation();
  EXPECT_TRUE(visual->AnimationPaused());
  visual->AnimateRun();
  EXPECT_FALSE(visual->playingRun) << "ignored during a pause";
  visual->UnpauseAnimation();
  // The count must stay at 0 here. If it fell to -1, the pause that follows would bring it back to
  // 0 and have no effect.
  visual->UnpauseAnimation();  // one too many
  visual->PauseAnimation();
  EXPECT_TRUE(visual->AnimationPaused());
}

TEST_F(UnitPictures, AShadowFollowsItsUnitAndHidesWithIt) {
  const Ref<UnitVisualizer> visual = stage.VisualOf(stage.Spawn(0, "Swordsman", {3000, 0}));
  for (const bool hidden : {false, true}) {
    hidden ? visual->HideUnit() : visual->UnhideUnit();
    stage.Frame();
    // A unit may have several shadows. Each has to follow the unit's visibility and stay within
    // half a unit of it.
    for (const Ref<Decal>& decal : visual->shadowMeshes) {
      EXPECT_EQ(decal->shown, !hidden);
      EXPECT_LT((decal->place.WorldPosition() - visual->place.position).Length(), 0.5f);
    }
  }
}

TEST_F(UnitPictures, AUnitThatChangesSidesChangesColour) {
  stage.teamMaterialIndex = {1, 0};  // player 0 sits here
  battle::Unit& unit = stage.Spawn(0, "Archer", {0, 0});
  const Ref<UnitVisualizer> visual = stage.VisualOf(unit);
  // The colour of the body and the shape of the ring on the ground both tell the sides apart, so
  // both have to change with the side.
  const auto looks = [&](int livery, Decal::Shape ring) {
    EXPECT_EQ(visual->teamRenderer->livery, livery);
    EXPECT_EQ(visual->teamColor->rings[0]->shape, ring);
  };
  looks(0, Decal::Shape::RoundRing);
  unit.ChangeUnitTeam(1);
  looks(1, Decal::Shape::PointedRing);
}

TEST_F(UnitPictures, AnArmadilloRollsTowardsBuildingsAndUnrollsToFight) {
  const Ref<UnitVisualizer> visual = stage.VisualOf(stage.Spawn(0, "Armadillo", {6000, 9000}));
  const auto does = [&](const char* clip) { return visual->modelAnimator->Playing(clip); };
  // The search for a clip goes on from where the previous one was found, so the three must come in
  // this order, each within 600 frames.
  for (const char* next : {"Walk", "Roll", "Bump"}) {
    for (int i = 0; i < 600 && !does(next); ++i) stage.Frame();
    EXPECT_TRUE(does(next)) << next;
  }
}

TEST_F(UnitPictures, EnemyMinesAreHiddenUntilTriggered) {
  const auto own = stage.VisualOf(stage.Spawn(1, "Landmine", {-5000, 0})),
             foes = stage.VisualOf(stage.Spawn(0, "Landmine", {5000, 0}));
  const Ref<Camera> eye = stage.lane.Make([](Site at) -> Ref<Camera> { return at.AddPlace<Camera>("Eye", {}); });
  // Gives the camera the layer of player 1, whose mine is "own". That of player 0 is the enemy's
  // for this viewer.
  eye->See(TolvarkCameraControl::OwnLayer(1));
  // Shifts the bit of the mine's layer to the lowest place: with layer 3, bit 3 of the mask
  // decides.
  const auto sees = [&](const Ref<UnitVisualizer>& mine) { return eye->layers >> mine->teamRenderer->layer & 1; };
  // An enemy mine can be seen while it is being laid, and disappears within the two seconds that
  // follow.
  EXPECT_TRUE(sees(foes));
  stage.Run(2);
  EXPECT_TRUE(sees(own));
  EXPECT_FALSE(sees(foes));
  foes->SetAnimationMode(1);
  EXPECT_TRUE(sees(foes));
}

// Neither a spell nor a rune on a hidden mine gives it away.
TEST_F(UnitPictures, NothingIsSeenOnAHiddenMine) {
  battle::Unit& mine = stage.Spawn(0, "Landmine", {0, 0});
  const Ref<UnitVisualizer> visual = stage.VisualOf(mine);
  // Lists by name what is shown on the common layer 0. Things on a layer of the owner's do not
  // count, so an empty list means that the opponent sees nothing.
  const auto seen = [&] {
    std::string all;
    for (const Ref<Drawn>& drawn : visual->object.FindAllBelow<Drawn>())
      if (drawn->shown && drawn->layer == 0) all += drawn->object.name + ", ";
    return all;
  };
  stage.Run(2);
  EXPECT_EQ(seen(), "");
  // The stage builds units but no pictures of states, so these come from the real factory, pointed
  // at the same lane.
  UnitVisualizerFactory& pictures = *stage.lane.AddComponent<UnitVisualizerFactory>();
  pictures.lane = Ref(stage.lane);
  for (int state = 1; state < int(UnitEffectId::Count); ++state) {
    if (UnitEffectId(state) == UnitEffectId::SpawnAndDie) continue;  // a mine never turns into another unit
    SCOPED_TRACE(NameOf(UnitEffectId(state)));
    battle::IUnitEffectVisualizer* effect = pictures.CreateEffectVisualizer(UnitEffectId(state), mine);
    for (int i = 0; i < 10; ++i) {
      // The tick comes in the middle of the ten frames, so the mine is watched before and after
      // it.
      if (i == 5) effect->TickEffect();
      engine.Frame(0.05);
      EXPECT_EQ(seen(), "");
    }
    effect->RemoveEffect();
  }
  // A hit reveals the mine. This also proves that the list is able to find something.
  visual->HandleDamage();
  stage.Run(0.2);
  EXPECT_NE(seen(), "");
}

TEST_F(UnitPictures, OnlyABerserkerLooksDifferentWhenItGoesBerserk) {  // a rune does this to all units
  for (const char* name : {"Landmine", "AntiAirBuilding", "SwordsmanTower", "Armadillo", "Valkyrie", "OrcBerserker"}) {
    battle::Unit& unit = stage.Spawn(0, name, {0, -45000});  // far from everything that it might charge at
    const Ref<Animator> body = stage.VisualOf(unit)->modelAnimator;
    stage.Run(4);  // the berserker arrives in a rage
    // The parts of the animator's condition that a rage might change by mistake, such as a
    // building that closes or a unit that repeats its arrival.
    const auto stance = [&] {
      return std::tuple(body->Number("AnimMode"), body->Playing("Close"), body->Playing("Spawn"));
    };
    const auto before = stance();
    auto* rage = stage.context.Make<battle::RageEffect>();
    rage->millisecondsTillEffectExpires = 1000;
    unit.AddIntrinsicEffect(rage);
    stage.Run(0.2);
    // An equality in both directions: the berserker must change its stance, the others must keep
    // theirs.
    EXPECT_EQ(stance() != before, std::string_view(name) == "OrcBerserker") << name;
    // Two seconds after a rage of one second, the former stance must have returned.
    stage.Run(1.8);
    EXPECT_EQ(stance(), before) << name;
  }
}

TEST_F(UnitPictures, AnObeliskShowsHowFullItIs) {
  battle::Unit& unit = stage.Spawn(0, "HarbingerObelisk", {0, 0});
  stage.Run(0.5);
  battle::HarbingerSpawnAndDieEffect& souls = *unit.GetUnitEffect<battle::HarbingerSpawnAndDieEffect>();
  struct {
    int64_t thousandths;
    // One claw for each quarter begun: 250 thousandths still make one, 251 make two, and 999 make
    // the fourth.
    int claws;
  } cases[] = {{0, 0}, {1, 1}, {250, 1}, {251, 2}, {999, 4}};
  float pitch = 0;
  for (const auto& c : cases) {
    // Sets the store directly instead of collecting souls, so that the limits between the quarters
    // can be hit exactly.
    souls.accumulatedManaValue = souls.stat.manaValueForSpawn * c.thousandths / 1000;
    stage.Run(0.1);
    const float hums = stage.VisualOf(unit)->object.FindAll<Speaker>().back()->pitch;
    // Compares with the pitch of the previous case and stores the new one, so the hum must not
    // fall as the obelisk fills.
    EXPECT_GE(hums, std::exchange(pitch, hums));
    int rays = 0;
    for (const Ref<Beam>& ray : stage.VisualOf(unit)->object.FindAllBelow<Beam>()) rays += ray->shown;
    // One ray is shown even when the obelisk is empty; the others belong to the claws.
    EXPECT_EQ(rays, 1 + c.claws) << c.thousandths;
  }
  EXPECT_GT(pitch, 1.2f);
  const auto stone = [&] { return stage.VisualOf(unit)->teamRenderer->JointPosition(Role::Spin).y; };
  const float high = stone();
  stage.Run(2);
  EXPECT_GT(stone(), high + 0.3f) << "rises";
}

TEST_F(UnitPictures, TurretsFaceTheirTargets) {
  for (const int side : {-1, 1}) {
    battle::Unit& tower = stage.Spawn(0, "AttackTower", {0, 0});
    battle::Unit& target = stage.Spawn(1, "ShieldKnight", {side * 7000, 0}, 20);
    target.unitMovement->SetImmobilized(target);
    stage.Run(3);
    // Multiplying by the side turns both cases into the same condition: the muzzle lies on the
    // side of the target.
    EXPECT_GT(tower.unitVisualizer->GetProjectileOffset(0).x * float(side), 0.25f);
    stage.Kill(tower), stage.Kill(target);
  }
}

TEST_F(UnitPictures, BeamsEndWhereTheyAimAndFade) {
  const Ref<TargetedLineRenderer> beam = stage.lane.Make(BuildTargetedLine, Vec3{0, 0, 0}, Colors::White, 0.5f);
  const Ref<Place> target = stage.lane.Make([](Site at) -> Ref<Place> { return at.AddPlace("Target", {{0, 0, 10}}); });
  const auto end = [&] { return beam->lineRenderer->points.back(); };
  // The points of the line are brought up to date by the frame, not by Play, so the two belong
  // together.
  const auto play = [&] { beam->Play(), engine.Frame(0.1); };
  engine.Frame(0.1);
  play();
  EXPECT_EQ(end(), (Vec3{0, 0, 0.1f})) << "without a target, straight ahead";
  // The offset shortens the beam at its far end: a target at z = 10 gives 8, and one at 20 gives
  // 18.
  beam->target = target, beam->endPointOffset = 2;
  play();
  EXPECT_EQ(end(), (Vec3{0, 0, 8}));
  target->position.z = 20;
  engine.Frame(0.1);
  EXPECT_EQ(end(), (Vec3{0, 0, 18})) << "it follows";
  play();
  // The fixed point takes precedence over the target, which is still set, and is used without the
  // offset.
  beam->useFixedEndPoint = true, beam->fixedEndPoint = {5, 0, 0};
  engine.Frame(0.1);
  EXPECT_EQ(end(), (Vec3{5, 0, 0}));
  beam->lineFadeCurve = Curve::Line(1, 0);  // over one second
  play();
  // With the frame inside play, 0.7 s have passed, which leaves about 0.3 of the opacity. Six more
  // frames go beyond the end of the curve, and the line must then be hidden.
  for (int i = 0; i < 6; ++i) engine.Frame(0.1);
  EXPECT_TRUE(beam->lineRenderer->shown && beam->lineRenderer->material.tint.a < 0.5f);
  for (int i = 0; i < 6; ++i) engine.Frame(0.1);
  EXPECT_FALSE(beam->IsVisible() || beam->lineRenderer->shown);
}

TEST_F(UnitPictures, ACannonsBeamGrows) {
  const Ref<UnitVisualizer> cannon = stage.VisualOf(stage.Spawn(0, "ManaCannon", {0, -2000}));
  battle::Unit& target = stage.Spawn(1, "ShieldKnight", {0, 3000}, 20);
  target.unitMovement->SetImmobilized(target);
  const Ref<Beam> beam = cannon->object.FindBelow<Beam>();
  // The beam has no points until the cannon fires.
  for (int i = 0; i < 600 && beam->points.empty(); ++i) stage.Frame();
  const Vec3 end = beam->points.back(), to = ToVector3(target.Position);
  EXPECT_LT(end.z, to.z - 0.3f) << "ends on the near side of its target";
  // The sparks have to sit on the end of the beam and not on the target's centre.
  EXPECT_LT((cannon->object.FindObject("Sparks")->AsPlace()->WorldPosition() - end).Length(), 0.1f);
  const float width = beam->widthFactor, pitch = cannon->object.FindAll<Speaker>().back()->pitch;
  stage.Run(3);
  EXPECT_GT(beam->widthFactor, width * 1.3f);
  EXPECT_GT(cannon->object.FindAll<Speaker>().back()->pitch, pitch * 1.1f);
}

TEST_F(UnitPictures, AWarlocksSpellFliesToItsPlace) {
  const Ref<UnitVisualizer> warlock = stage.VisualOf(stage.Spawn(0, "Warlock", {0, -9000}));
  engine.Frame(0.01);
  constexpr int Fireball = 1;
  // The move gets no target and the simulation stands still, so the picture alone has to carry the
  // spell from z = -9 to 0.
  warlock->AttackStarted(Fireball, nullptr);  // to the middle of the field
  std::vector<float> way;
  for (int i = 0; i < 120; ++i) {
    engine.Frame(1.0 / 60);
    // Records the spell while it exists. The last entry is therefore the place where it ended.
    if (const Ref<Object> spell = stage.lane.FindObject("Shot")) way.push_back(spell->AsPlace()->WorldPosition().z);
  }
  ASSERT_FALSE(way.empty());
  EXPECT_NEAR(way.front(), -9, 2);
  EXPECT_NEAR(way.back(), 0, 0.5f);
}

TEST_F(UnitPictures, AManaTrollsShockRunsAheadAndItsStormWidens) {
  const Ref<UnitVisualizer> troll = stage.VisualOf(stage.Spawn(0, "ManaTroll", {0, 0}));
  engine.Frame(0.01);
  constexpr int Storm = 1;
  troll->AttackStarted(Storm, nullptr);
  // Looks the storm up on each call; it must exist, so this is used only after the move has
  // started.
  const auto width = [&] { return troll->object.FindObject("Mana storm")->AsPlace()->scale.x; };
  engine.Frame(0.1);
  const float before = width();
  for (int i = 0; i < 60; ++i) engine.Frame(1.0 / 60);
  EXPECT_GT(width(), before * 1.2f);

  constexpr int Punch = 0;
  troll->AttackHitTarget(Punch, nullptr);
  for (int i = 0; i < 18; ++i) engine.Frame(1.0 / 60);
  const Ref<Object> shock = stage.lane.FindObject("Shock");
  ASSERT_TRUE(shock);
  // The projection on the troll's facing measures how far ahead the shock has come after 0.3 s. A
  // shock to the side or behind would not pass.
  EXPECT_GT(Dot(shock->AsPlace()->WorldPosition() - troll->place.position, troll->place.Ahead()), 4);
}

// What a move leaves on the ground shows where it hurts, and for how long.
TEST_F(UnitPictures, MovesMarkTheAreaThatTheyHurt) {
  const struct {
    const char* unit;
    int move;
    const char* mark;
    const char* radius;         // in the rules
    const char* duration = "";  // likewise
    bool begins = false;        // marks it as the move begins, not when it hits
  } cases[] = {{"ManaTroll", 1, "Mana patch", "manaPatchRadius", "manaPatchDuration"},
               {"ManaTroll", 2, "Mana wave", "secondarySplashRadius"},
               {"Phantom", 1, "Blow wave", "extraSplashRadius"},
               {"Martyr", 2, "Heal wave", "healRadius"},
               {"Martyr", 3, "Blow wave", "healRadius"},
               {"MonkeyKing", 5, "Pull wave", "pushPullRadius", "", true},
               {"MonkeyKing", 5, "Blow wave", "pushDamageRadius"},
               {"MonkeyKing", 6, "Whirl", "spinRadius", "", true},
               {"WindElemental", 1, "Pull wave", "whirlwindKnockinRadius", "", true},
               {"WindElemental", 2, "Whirl", "whirlwindDamageRadius", "", true}};
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.unit) + ": " + c.mark);
    battle::Unit &unit = stage.Spawn(0, c.unit, {0, 0}), &foe = stage.Spawn(1, "ShieldKnight", {0, 6000});
    const auto& rule = stage.context.ruleset->GetUnitRule(unit.unitStats().unitId)->Stats;
    engine.Frame(0.01);
    // Marks lie in the lane instead of below the unit, which lets them outlast it. The result is
    // null once the mark has gone.
    const auto find = [&]() -> Ref<art::effects::Effect> {
      const Ref<Object> mark = stage.lane.FindObject(c.mark);
      return mark ? mark->Find<art::effects::Effect>() : nullptr;
    };
    const Ref<UnitVisualizer> visual = stage.VisualOf(unit);
    c.begins ? visual->AttackStarted(c.move, foe.unitVisualizer) : visual->AttackHitTarget(c.move, foe.unitVisualizer);
    ASSERT_TRUE(find());
    // 3500 in the rules must appear as a radius of 3.5, so a change of the rules has to show in
    // the picture.
    EXPECT_FLOAT_EQ(find()->radius, float(rule.At(c.radius, 0)) / 1000);
    const double seconds = *c.duration ? rule.At(c.duration, 0) / 1000.0 : 0;
    // Stops half a second early: a patch of 4 s must still be there after about 3.5 s. Marks
    // without a duration are checked at once.
    for (double i = 0; i < seconds - 0.5; i += 0.1) engine.Frame(0.1);
    EXPECT_TRUE(find());
    // The mark has to end by itself, without the visualizer that made it.
    visual->object.Destroy();
    // The pointer would otherwise lead to the destroyed visualizer.
    unit.unitVisualizer = nullptr;  // the unit itself lives on
    for (double i = 0; i < 2; i += 0.1) engine.Frame(0.1);
    EXPECT_FALSE(find());
  }
}

TEST_F(UnitPictures, ASniperAimsAtWhereItsTargetStood) {
  const Ref<UnitVisualizer> sniper = stage.VisualOf(stage.Spawn(0, "Sniper", {0, -2000}));
  battle::Unit& target = stage.Spawn(1, "ShieldKnight", {0, 4000}, 20);
  const Ref<Beam> line = sniper->object.FindBelow<Beam>();
  for (int i = 0; i < 600 && line->points.empty(); ++i) stage.Frame();
  ASSERT_FALSE(line->points.empty());
  const Vec3 aim = line->points.back();
  // The height is left out, because the line ends at the body and the position is on the ground.
  EXPECT_LT((Vec3{aim.x, 0, aim.z} - ToVector3(target.Position)).Length(), 1);
  // Moves the target 3 units aside in a single stroke. The line must not follow, since it shows
  // where the shot will go.
  target.Position.X += 3000;
  stage.Run(0.1);
  EXPECT_EQ(line->points.back(), aim);
}

TEST_F(UnitPictures, ABrambleThinsOut) {
  battle::Unit& bramble = stage.Spawn(0, "Bramble", {0, 0});
  stage.Run(1.5);
  for (const char* model : {"Bramble", "Bramble thin", "Bramble bare"}) {
    EXPECT_EQ(stage.VisualOf(bramble)->teamRenderer->model->name, model);
    // Takes two fifths of what is left, so the three models are checked at 100, 60 and 36 percent
    // of the life.
    bramble.unitLife->TakeUnresistableDamage(bramble, bramble.unitLife->currentLife() * 2 / 5);
    stage.Frame();
  }
}

TEST_F(UnitPictures, WallsEndAtTheEdgesOfTheField) {
  for (const int player : {0, 1})
    for (const int x : {-9000, 0, 9000}) {
      const Ref<UnitVisualizer> wall = stage.VisualOf(stage.Spawn(player, "WallSegment", {x, 0}));
      const Ref<Object> end = wall->object.FindObject("End");
      // A segment in the middle has neighbours on both sides and needs no post.
      EXPECT_EQ(bool(end), x != 0);
      if (!end) continue;
      const Figure& post = *end->Find<Figure>();
      // Only the sign matters, so the sum over the points is not divided by their number.
      float out = 0;  // its middle, relative to that of the segment
      for (const MeshPoint& point : post.model->near.points)
        out += (post.InWorld() * point.position - wall->place.position).x;
      // Positive if the post lies on the same side of its segment as the segment does of the
      // field, that is, outwards, for either player.
      EXPECT_GT(out * float(x), 0) << player;
    }
}

TEST_F(UnitPictures, CrystalsFlyToProtectedAllies) {
  const Ref<UnitVisualizer> troll = stage.VisualOf(stage.Spawn(0, "ManaTroll", {0, 0}));
  battle::Unit* allies[] = {&stage.Spawn(0, "Archer", {3000, 0}), &stage.Spawn(0, "Archer", {-3000, 0})};
  stage.Run(1);
  auto* shell = stage.context.Make<battle::ProtectionUnitEffect>(UnitEffectId::Crystallize);
  // Outlasts the test, so the protection cannot end before the crystal has arrived.
  shell->millisecondsTillEffectExpires = 60000;
  allies[0]->AddIntrinsicEffect(shell);
  const auto crystals = [&] { return stage.lane.FindAllBelow<ManaTrollCrystalVisualizer>(); };
  constexpr int Crystallize = 2;
  troll->FireAttack(Crystallize, nullptr);
  // Two allies are near, but only the first is protected, so one crystal must fly.
  ASSERT_EQ(crystals().size(), 1u);
  stage.Run(0.45);
  EXPECT_LT((crystals()[0]->place.position - stage.VisualOf(*allies[0])->place.position).Length(), 2);
  stage.Run(1);
  // The crystal disappears after its arrival, although the protection still lasts.
  EXPECT_TRUE(crystals().empty());
}

TEST_F(UnitPictures, ACorruptedWarriorRisesWhereItFell) {
  battle::Unit& unit = stage.Spawn(0, "Corrupted", {0, 0});
  const Ref<UnitVisualizer> visual = stage.VisualOf(unit);
  stage.Run(1);
  Ref<UnitVisualizer> risen;
  // The successor is created within the killing blow, so the subscription has to be in place
  // before it.
  const Subscription birth =
      stage.context.unitFactory->OnUnitSpawned.Subscribe([&](battle::Unit& born) { risen = stage.VisualOf(born); });
  stage.Kill(unit);
  EXPECT_FALSE(visual) << "replaced by the zombie";
  // At first the successor still looks like the fallen warrior. The zombie's model replaces it
  // later, as it rises.
  EXPECT_EQ(risen->teamRenderer->model->name, "Corrupted");
  EXPECT_TRUE(risen->object.FindObject("Corruption"));
  for (int i = 0; i < 600 && !risen->modelAnimator->Playing("Rise"); ++i) stage.Frame();
  float last = risen->place.rotation.Angles().y;
  for (int i = 0; i < 120; ++i) {
    stage.Frame();
    // Checks the turning frame by frame, because a sudden jump would be lost in a comparison of
    // the first and the last angle.
    EXPECT_LT(std::abs(AngleBetween(0, risen->place.rotation.Angles().y - last, 1)), 12) << "turns in one frame";
    last = risen->place.rotation.Angles().y;
  }
  EXPECT_EQ(risen->teamRenderer->model->name, "CorruptedZombie");
  EXPECT_FALSE(risen->object.FindObject("Corruption"));
  EXPECT_FALSE(risen->modelAnimator->Playing("Fall"));
}

TEST_F(UnitPictures, AValkyrieThatIsPushedAsSheLandsStaysInTheAir) {
  battle::Unit& valkyrie = stage.Spawn(0, "Valkyrie", {0, -3000}, 20);
  for (int i = 0; i < 8; ++i) stage.Spawn(1, "Swordsman", {i * 700 - 2500, 2000}, 20);
  const Ref<UnitVisualizer> visual = stage.VisualOf(valkyrie);
  stage.Run(1);
  const auto height = [&] { return visual->sinkTransform->position.y; };
  // The height in flight, taken before the fight, to which she has to return.
  const float high = height();
  for (int i = 0; i < 1200 && !visual->modelAnimator->Playing("Land"); ++i) stage.Frame();
  stage.Run(0.2);
  // Comes 0.2 s into the landing, so the clip has begun to lower her. The push interrupts the
  // landing, and in the simulation she still counts as flying.
  valkyrie.unitMovement->ForceMovement(valkyrie, 200, {0, -3000});
  stage.Run(0.4);
  EXPECT_TRUE(valkyrie.avoidanceSearchFlags & battle::ObjectFlags::InAir);
  EXPECT_NEAR(height(), high, 0.01f);
}

TEST_F(UnitPictures, OnlyTheBodyOfAnUnsummonedUnitFades) {
  battle::Unit& unit = stage.Spawn(0, "FireElemental", {0, 0});
  const Ref<UnitVisualizer> visual = stage.VisualOf(unit);
  stage.Run(1);
  unit.HandleUnsummon();
  stage.Run(0.5);
  int seen = 0;
  // Counts what is really visible: a drawing may be shown itself and yet be below an inactive
  // object.
  for (const Ref<Drawn>& drawn : visual->object.FindAllBelow<Drawn>())
    seen += drawn->shown && drawn->object.ActiveInScene();
  EXPECT_EQ(seen, 1) << "only the body";
  stage.Run(1);
  // The picture has removed itself 1.5 s after the unit was unsummoned.
  EXPECT_FALSE(visual);
}

TEST_F(UnitPictures, UnknownUnitsGetAPlaceholder) {
  EXPECT_TRUE(BuildUnitDummy(stage.lane, 99, 0));
  EXPECT_EQ(complaints.size(), 1u);
  // The single warning is expected here. It is taken out of the list, since TearDown would
  // otherwise fail the test.
  complaints.clear();
}

}  // namespace
