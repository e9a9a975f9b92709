// Everything on the field besides units.
#include "app/game_ui.h"
#include "app/sound/audio_manager.h"
#include "art/effects/effect.h"
#include "battle/presentation/battle_view.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/camera/minimap_camera.h"
#include "battle/presentation/health_bars/camera_health_bars.h"
#include "battle/presentation/kingdoms/kingdom_visualizers.h"
#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/context/extensions.h"
#include "catalogue/cards.h"
#include "core/format.h"
#include "tests/battle/presentation/unit_stage.h"
#include "tests/engine/stage.h"

namespace {

// A screen with no behaviour of its own. The camera tests set its playfieldClick by hand, as they
// need a touch that began on the field.
struct Touched final : Component, IGameplayUI {};

class BattleField : public ::testing::Test {
 protected:
  // The stage must be declared before the view, which is built in its scene as the members are
  // initialised.
  Stage stage;
  Ref<BattleView> view = stage.scene.Make(BuildBattleView);
};

// A battle that also shows spells and projectiles.
class SeenBattle : public BattleField {
 protected:
  UnitStage battle{stage.engine};
  // Every test starts as seen by player 0. Those that need the other end call LookFrom again.
  void SetUp() override { view->Attach(battle.context), view->LookFrom(0); }
};

}  // namespace

// Each spell is cast among units of both sides, and runs on long after its end, when the simulation may still call its
// visual.
TEST_F(SeenBattle, EverySpellIsShownAndDisappears) {
  for (const CardRule& card : battle.context.ruleset->Cards) {
    if (card.CardType != CardType::Spell) continue;
    SCOPED_TRACE(std::string(CardId::NameOf(card.CardId)));
    // Three knights a side stand at x -1500, 0 and 1500, with player 0's row at y -800 and player
    // 1's at 800, so a spell at the centre has friends and foes close by.
    for (int i = 0; i < 3; ++i)
      for (const int player : {0, 1}) battle.Spawn(player, "ShieldKnight", {i * 1500 - 1500, player * 1600 - 800});
    for (const int player : {0, 1}) battle.context.cardFactory->AddCard(player, card, 0).Play(battle.context, {0, 0});
    battle.Run(0.3);
    EXPECT_TRUE(view->lane->FindBelow<art::effects::Effect>());
    // This adds 15 seconds. An effect without a body that began with the cast is then over 15
    // seconds old and fails the limit of 12, while younger ones started by the fighting may
    // remain.
    for (int i = 0; i < 300; ++i) battle.Frame(0.05);
    for (const auto& effect : view->lane->FindAllBelow<art::effects::Effect>())
      EXPECT_TRUE(effect->body || effect->Age() < 12) << "still on the ground";
  }
  // Errors gather over all spells, so one check at the end covers the whole loop.
  EXPECT_EQ(stage.errors, std::vector<std::string>());
}

// Neither the viewer's end nor the owner's colour decides which way a spell goes.
TEST_F(SeenBattle, SpellsTravelAwayFromTheirOwner) {
  // The piece is the name of the object looked up below the lane, and its movement stands for that
  // of the whole spell.
  const struct {
    int card;
    const char* piece;
  } spells[] = {{CardId::TidalWave, "Tidal wave"},
                {CardId::Boulder, "Stone"},
                {CardId::Fireball, "Comet"},
                {CardId::ArrowStorm, "Arrow"}};
  for (const int viewer : {0, 1})
    for (const int owner : {0, 1})
      for (const auto& spell : spells) {
        SCOPED_TRACE(Format("{0} of player {1}, seen by player {2}", spell.piece, owner, viewer));
        view->LookFrom(viewer);
        const CardRule& rule = *battle.context.ruleset->GetCardRule(spell.card);
        // Each owner casts on its own half, at y -3000 for player 0 and 3000 for player 1, which
        // leaves the spell room to travel.
        battle.context.cardFactory->AddCard(owner, rule, 0).Play(battle.context, {0, owner ? 3000 : -3000});
        battle.Run(0.2);
        // Held as a Ref, since the piece may be destroyed while the loop below still runs.
        const Ref<Place> piece(*view->lane->FindObject(spell.piece)->AsPlace());
        const float start = piece->WorldPosition().z;
        float way = 0;
        // The way keeps the last distance measured while the piece existed. A z of exactly 0 is
        // not taken as a measurement.
        for (int i = 0; i < 200; ++i, battle.Frame(0.05))
          if (piece && piece->WorldPosition().z != 0) way = piece->WorldPosition().z - start;
        // Player 1's spells travel towards negative z, so the sign is turned: a way of -5 counts
        // as 5 and passes.
        EXPECT_GT(owner ? -way : way, 3);
      }
}

TEST_F(SeenBattle, ASpellsSignFacesTheViewer) {
  const CardRule& rule = *battle.context.ruleset->GetCardRule(CardId::Fireball);
  for (const int viewer : {0, 1})
    for (const int owner : {0, 1}) {
      view->LookFrom(viewer);
      battle.context.cardFactory->AddCard(owner, rule, 0).Play(battle.context, {0, 0});
      battle.Run(0.3);
      // Looks the piece up by name on each call, so it refers to the current cast and holds
      // nothing from an earlier one.
      const auto z = [&](const char* piece) { return view->lane->FindObject(piece)->AsPlace()->WorldPosition().z; };
      // Player 0 looks from the negative end, so the sign must have the smaller z for that viewer
      // and the larger for player 1. The owner has no part in the expected value.
      EXPECT_EQ(z("Flame sign") > z("Medal"), viewer == 1) << owner;
      // Gives the pieces time to go before the next cast, as the lookup by name could otherwise
      // find the old ones.
      battle.Run(4);
    }
}

TEST_F(SeenBattle, BodiesReturnToNormalAfterASpell) {
  const auto play = [&](int cardId) {
    const CardRule& rule = *battle.context.ruleset->GetCardRule(cardId);
    battle.context.cardFactory->AddCard(0, rule, 0).Play(battle.context, {0, -3000});
  };
  // Advances in frames of 0.05 seconds, so 0.1 seconds are two frames.
  const auto run = [&](double seconds) {
    for (double left = seconds; left > 0; left -= 0.05) battle.Frame(0.05);
  };
  constexpr int Swordsmen = 1, Grow = 19, Portal = 64;
  // Both cards are played at the same spot, the portal first, and the swordsmen are then expected
  // to come up from below the ground.
  play(Portal), play(Swordsmen);
  run(0.1);
  // One body is followed through the whole test, so the later checks compare the same unit before,
  // during and after the spells.
  const Ref<UnitVisualizer> first = view->lane->FindBelow<UnitVisualizer>();
  EXPECT_LT(first->sinkTransform->position.y, -1) << "still underground";
  run(2);
  EXPECT_NEAR(first->sinkTransform->position.y, 0, 1e-3);
  play(Grow);
  run(1.2);
  EXPECT_GT(first->place.scale.y, 1.1f);
  // Long enough for the growth to wear off. The unit must still exist then, which is why the Ref
  // is asserted before it is used again.
  run(20);
  ASSERT_TRUE(first);
  EXPECT_NEAR(first->place.scale.y, 1, 1e-3);
}

TEST_F(SeenBattle, AUnitPetrifiedInTheAirStillLands) {
  battle::Unit& unit = battle.Spawn(0, "Swordsman", {0, 0});
  battle.Run(0.1);
  // Only 0.1 seconds after the spawn the arrival is still under way, so the petrification catches
  // the unit in mid-air.
  battle.context.extensions.effects->Petrify(unit, 3000);
  battle.Run(4);
  EXPECT_NEAR(SceneOf(unit.unitVisualizer)->shakeTransform()->position.y, 0, 0.05f);
}

TEST_F(SeenBattle, AnAreaEffectSoundsForAsLongAsItLasts) {
  std::vector<float> recording;
  ASSERT_TRUE(stage.engine.Use<Sounds>().OpenFor(recording));
  stage.scene.AddComponent<AudioManager>();
  // Only loops that are playing count. The single sounds of the cast would otherwise be taken for
  // the hum.
  const auto hums = [&] {
    return std::ranges::any_of(view->lane->FindAllBelow<Speaker>(),
                               [](const Ref<Speaker>& speaker) { return speaker->loops && speaker->IsPlaying(); });
  };
  const CardRule& well = *battle.context.ruleset->GetCardRule(CardId::GravityWell);
  battle.context.cardFactory->AddCard(0, well, 0).Play(battle.context, {0, 0});
  battle.Run(1);
  EXPECT_TRUE(hums());
  // In all 13 seconds have passed since the cast, and by then no loop may be left running.
  battle.Run(12);
  EXPECT_FALSE(hums());
}

TEST_F(SeenBattle, ProjectilesComeFromAGrowingPool) {
  constexpr int Archer = 11;
  ProjectileVisualizerFactory& factory = *view->projectileVisualizerFactory;
  battle::Unit &archer = battle.Spawn(0, "Archer", {0, -4000}), &target = battle.Spawn(1, "Swordsman", {0, 4000});
  std::vector<battle::Projectile*> shots;
  for (int i = 0; i < 33; ++i)
    shots.push_back(&battle.context.projectileFactory->SpawnProjectile(0, archer, target, 22000, archer.Position));
  // 33 shots in use and 31 spare make a pool of 64, and the later check expects all 64 back. A
  // pool of 32 would have been one short.
  EXPECT_EQ(factory.Unavailable(Archer, 0), 33u);
  EXPECT_EQ(factory.Available(Archer, 0), 31u);
  for (battle::Projectile* shot : shots) {
    shot->projectileVisualizer->ApplyHitEffect();
    shot->projectileVisualizer->DestroyVisualizer();
  }
  // A visual need not be back at once after its hit effect, so the pool is counted only after 1.2
  // seconds.
  stage.Run(1.2);
  EXPECT_EQ(factory.Available(Archer, 0), 64u);
  // The second key has a pool of its own, and nothing was ever asked of it here.
  EXPECT_EQ(factory.Available(Archer, 1), 0u);
}

TEST_F(SeenBattle, AProjectileStartsAtTheMouth) {
  battle::Unit &dragon = battle.Spawn(0, "Dragonling", {0, -4000}), &target = battle.Spawn(1, "Swordsman", {0, 8000});
  battle::Projectile& shot =
      battle.context.projectileFactory->SpawnProjectile(0, dragon, target, 12000, dragon.Position, false);
  const Place& flame = static_cast<ProjectileVisualizer&>(*shot.projectileVisualizer).place;
  // Copied by value, because the flame's own position changes with the next frame.
  const Vec3 mouth = flame.position;
  // The start must be well away from the unit's own position, and one frame later the flame must
  // still be within 0.3 of it: a jump back to the simulated start would show here.
  EXPECT_GT((mouth - ToVector3(dragon.Position)).Length(), 3);
  stage.Frame();
  EXPECT_LT((flame.position - mouth).Length(), 0.3f);
}

TEST_F(SeenBattle, AProjectileHasItsOwnersColourAndPointsWhereItFlies) {
  for (const int player : {0, 1}) {
    // Player 1 shoots towards negative y, so both places are mirrored: its archer stands at 6000
    // and its target at -6000.
    const int ahead = player ? -1 : 1;
    battle::Unit &archer = battle.Spawn(player, "Archer", {0, -6000 * ahead}),
                 &target = battle.Spawn(1 - player, "Swordsman", {0, 6000 * ahead});
    battle::Projectile& shot =
        battle.context.projectileFactory->SpawnProjectile(0, archer, target, 12000, archer.Position, false);
    const auto& arrow = static_cast<ProjectileVisualizer&>(*shot.projectileVisualizer);
    // The livery is compared with that of the archer's body rather than with a fixed value, so the
    // test holds whichever colour a player is given.
    EXPECT_EQ(arrow.mainEffect->Find<Figure>()->livery, SceneOf(archer.unitVisualizer)->unitTeamRenderer()->livery);
    // The shot points up at first. After it has flown until it is no longer alive, the same
    // direction must point down.
    EXPECT_GT(arrow.place.Ahead().y, 0.1f) << "rises";
    while (shot.Alive) battle.Frame();
    EXPECT_LT(arrow.place.Ahead().y, -0.1f) << "falls";
  }
}

TEST_F(SeenBattle, AProjectileBurstsWhereItHits) {
  battle::Unit &mortar = battle.Spawn(0, "Mortar", {0, -4000}), &target = battle.Spawn(1, "Swordsman", {0, 8000});
  battle::Projectile& shot =
      battle.context.projectileFactory->SpawnProjectile(0, mortar, target, 12000, mortar.Position, false);
  while (shot.Alive) battle.Step();
  // The simulation was stepped without drawing frames, so the place must come from the hit itself
  // and not from the flight shown before it.
  const Vec3 burst = static_cast<ProjectileVisualizer&>(*shot.projectileVisualizer).place.position;
  EXPECT_LT((burst - ToVector3(shot.Position)).Length(), 0.05f);
}

TEST_F(SeenBattle, BuildingsMoveOnlyWhenTheyReleaseAUnit) {
  battle::Unit &tower = battle.Spawn(0, "SwordsmanTower", {0, -4000}),
               &grave = battle.Spawn(0, "PhantomGrave", {4000, 0});
  const auto releases = [](const battle::Unit& unit) {
    return static_cast<UnitVisualizer&>(*unit.unitVisualizer).modelAnimator->Playing("Spawn");
  };
  battle.Run(0.5);
  EXPECT_FALSE(releases(tower) || releases(grave));
  // Calling the visual directly plays the release without waiting for the simulation to produce a
  // unit.
  tower.unitVisualizer->HandleRelease();
  battle.Run(0.1);
  EXPECT_TRUE(releases(tower) && !releases(grave));
  battle::Unit* phantom = nullptr;
  // Remembers the latest unit born. The subscription has to stay in scope for as long as births
  // are to be noticed.
  const Subscription birth =
      battle.context.unitFactory->OnUnitSpawned.Subscribe([&](battle::Unit& born) { phantom = &born; });
  bool climbs = false;
  // The clip is read before each frame, so after the loop climbs tells whether the grave was
  // releasing just before it died. The limit of 1200 frames ends the loop if it does not die.
  for (int i = 0; i < 1200 && grave.Alive; ++i) climbs = releases(grave), battle.Frame();
  ASSERT_TRUE(climbs && phantom);
  // One more frame lets the phantom's visual take its place before its depth is read.
  battle.Frame();
  EXPECT_LT(static_cast<UnitVisualizer&>(*phantom->unitVisualizer).sinkTransform->position.y, 0)
      << "it climbs out of the grave";
  for (const auto& bar : CameraHealthBars::Now()->Bars()) EXPECT_NE(bar.unit, &grave) << "it died undamaged";
}

TEST_F(SeenBattle, StatesAreShownWhileTheyLast) {
  battle::Unit& tower = battle.Spawn(0, "BoarTower", {0, -4000});
  // Counts every effect below the lane, not just those of the tower, so nothing else may be
  // showing one when it is called.
  const auto states = [&] { return view->lane->FindAllBelow<art::effects::Effect>().size(); };
  battle.Run(3);
  EXPECT_EQ(states(), 0u) << "an undamaged tower does not burn";
  // Nine tenths of the life leaves the tower badly hurt but standing, which must show exactly one
  // effect.
  tower.unitLife->TakeDamage(tower, tower.unitLife->currentLife() * 9 / 10);
  battle.Run(3);
  EXPECT_EQ(states(), 1u);
  // Twice the remaining life is sure to exceed it. The 6 seconds that follow separate this tower
  // from the next part of the test.
  tower.unitLife->TakeDamage(tower, tower.unitLife->currentLife() * 2);
  battle.Run(6);

  battle.Spawn(0, "MonkeyKing", {0, -4000});  // hastes its allies on and off
  battle::Unit& ally = battle.Spawn(0, "ShieldKnight", {2000, -4000});
  battle.Run(2);
  // The search starts at the ally's own body, so effects on the king himself are not mistaken for
  // the haste.
  Object& body = SceneOf(ally.unitVisualizer)->unitTeamRenderer()->object;
  // The Ref keeps hold of this one effect. If each renewal of the haste replaced it, the check 2
  // seconds later would fail.
  const Ref<art::effects::Effect> wings = body.FindBelow<art::effects::Effect>();
  ASSERT_TRUE(wings);
  battle.Run(2);
  EXPECT_TRUE(wings && !wings->Ended());
}

TEST_F(BattleField, DraggingMovesTheGroundWithTheFingerAndThenGlides) {
  Touched& screen = *stage.scene.AddComponent<Touched>();
  view->LookFrom(0);
  TolvarkCameraControl& eye = *TolvarkCameraControl::Seeing();
  ASSERT_TRUE(eye.isMain);
  const Vec2 from{360, 900}, to{360, 700};
  // Follows the ray through a point of the screen down to height 0 and returns the z it meets
  // there.
  const auto ground = [&](Vec2 at) { return eye.theCamera->Through(at).AtHeight(0)->z; };
  const float grabbed = ground(from);
  // Without this the press would not count as one on the field. It is set before the press and
  // cleared before the release.
  screen.playfieldClick = from;
  stage.Press(from);
  // The finger goes down through 860, 820, 780, 740 and 700, one frame each. The ground first
  // under 900 must then lie under 700.
  for (int i = 1; i <= 5; ++i) stage.engine.interface.pointer.Move(Mix(from, to, float(i) / 5)), stage.Frame();
  EXPECT_NEAR(ground(to), grabbed, 0.3f);
  const float released = eye.place.position.z;
  screen.playfieldClick.reset();
  stage.Release(to);
  // The finger is up, so any further movement is the glide: it must cover more than 1 within half
  // a second.
  stage.Run(0.5);
  EXPECT_GT(eye.place.position.z, released + 1);
  stage.Run(3);
  // The bounds are flat, so their y limits the camera's z. Even a long glide has to stop there.
  EXPECT_LE(eye.place.position.z, eye.bounds.max.y);
}

TEST_F(BattleField, TheCameraMovesToAPlaceAndReportsItsArrival) {
  for (const int player : {0, 1}) {
    view->LookFrom(player);
    TolvarkCameraControl& eye = *TolvarkCameraControl::Seeing();
    bool arrived = false;
    eye.SetChaseObjectPosition({3, 0, 10}, [&] { arrived = true; });
    // The callback must wait for the arrival and not be called from within the request.
    EXPECT_FALSE(arrived);
    stage.Run(2);
    EXPECT_TRUE(arrived);
    // The camera stays 14 behind its target on the viewer's side: 10 - 14 = -4 for player 0 and 10
    // + 14 = 24 for player 1.
    EXPECT_NEAR(eye.place.position.z, player == 0 ? -4 : 24, 0.5f);
    // A point to the listener's right must also be to the right of the centre on the screen, for
    // both ends of the lane.
    const Vec3 right = stage.engine.Use<Sounds>().facing * Vec3{1, 0, 0};
    EXPECT_GT(eye.theCamera->ToScreen(right).x, eye.theCamera->ToScreen({}).x)
        << "sounds come from where things are seen";
    // Only the active camera scrolls.
    for (const auto& rig : TolvarkCameraControl::tolvarkCameras)
      for (int i = 0; i < 30; ++i) rig->ScrollUp(), stage.Frame();
    // Forward is towards smaller z for player 1: at 20 it has gone (20 - 24) * -1 = 4, which is
    // more than 3.
    EXPECT_GT((eye.place.position.z - (player == 0 ? -4 : 24)) * (player == 0 ? 1 : -1), 3);
    TolvarkCameraControl::ShakeCameras(1, 100, 1);
    std::array<float, 6> strengths{};  // of each fifth of a second
    for (int i = 0; i < 72; ++i) {
      stage.Frame();
      // Twelve frames share a slot, which keeps the strongest jolt of them, since a single frame
      // may happen to be near zero. Frames 0 to 11 fill slot 0 and frames 48 to 59 slot 4.
      float& strongest = strengths[size_t(i) / 12];
      strongest = std::max(strongest, eye.theCamera->jolt.Length());
    }
    EXPECT_GT(strengths[0], 0);
    EXPECT_LT(strengths[4], strengths[0] * 0.7f) << "it fades";
    // The jolt must be exactly zero at the end, or the camera would stay slightly displaced after
    // each shake.
    EXPECT_EQ(eye.theCamera->jolt, Vec2{});
  }
}

// Both players see their own castle at the bottom, so everything is mirrored for player 1.
TEST_F(BattleField, TheCameraGoesWhereItIsSent) {
  for (const int player : {0, 1}) {
    view->LookFrom(player);
    TolvarkCameraControl& eye = *TolvarkCameraControl::Seeing();
    const auto ahead = [&] { return player ? -eye.place.position.z : eye.place.position.z; };
    float last = -1000;
    using Move = void (TolvarkCameraControl::*)(float, std::function<void()>);
    // Listed from the viewer's own castle to the opponent's. Each stop has to be more than 2
    // further ahead than the one before, so the order matters.
    for (const Move move : {&TolvarkCameraControl::MoveToPlayerCastle, &TolvarkCameraControl::MoveToPlayerTowers,
                            &TolvarkCameraControl::MoveToCenter, &TolvarkCameraControl::MoveToOpponentTowers,
                            &TolvarkCameraControl::MoveToOpponentCastle}) {
      bool done = false;
      (eye.*move)(0.5f, [&] { done = true; });
      stage.Run(2);
      EXPECT_TRUE(done);
      EXPECT_GT(ahead(), last + 2);
      last = ahead();
    }
    // The last stop lies on the edge of the bounds. For player 1 that is the minimum, negated just
    // as ahead does it.
    EXPECT_NEAR(last, player ? -eye.bounds.min.y : eye.bounds.max.y, 0.1f);
  }
}

TEST_F(BattleField, TheWheelScrollsAndAPressStopsTheGlideUnlessScrollingIsLocked) {
  Touched& screen = *stage.scene.AddComponent<Touched>();
  Pointer& pointer = stage.engine.interface.pointer;
  for (const int player : {0, 1}) {
    view->LookFrom(player);
    TolvarkCameraControl& eye = *TolvarkCameraControl::Seeing();
    // Runs for a while and returns how far the camera went towards the opponent, so both players
    // can share the same limits.
    const auto moved = [&](double seconds) {
      const float from = eye.place.position.z;
      stage.Run(seconds);
      return (eye.place.position.z - from) * (player ? -1 : 1);
    };
    // A quick drag down by 100 in four frames, then a release. The camera is left gliding ahead if
    // it may scroll.
    const auto fling = [&] {
      screen.playfieldClick = {360, 900};
      stage.Press({360, 900});
      for (int i = 1; i <= 4; ++i) pointer.Move({360, 900 - 25.0f * float(i)}), stage.Frame();
      screen.playfieldClick.reset();
      stage.Release({360, 800});
    };
    pointer.Move({360, 640});
    stage.Run(1);
    // Locked comes first, so scrolling is allowed again for the last fling below.
    for (const bool locked : {true, false}) {
      eye.SetScrollingState(!locked);
      pointer.Wheel(2);
      // Comparing with !locked checks both cases in one line: the camera moves more than 1 when
      // free, and does not when locked.
      EXPECT_EQ(moved(1) > 1, !locked);
      fling();
      EXPECT_EQ(moved(0.1) > 0.5f, !locked);
    }
    fling();
    screen.playfieldClick = {360, 900};
    stage.Press({360, 900});
    // The press comes while the fling is still gliding and must hold the camera still, though the
    // finger does not move.
    EXPECT_NEAR(moved(0.3), 0, 0.01f);
    // Ends the touch so that the next player starts without a finger down.
    screen.playfieldClick.reset();
    stage.Release({360, 900});
  }
}

TEST_F(BattleField, TheMinimapCameraSeesTheWholeLane) {
  for (const int player : {0, 1}) {
    const Ref<Camera> eye = stage.scene.Make(BuildMinimapCamera, player, Vec2{0.1f, 0.2f}, 0.5f);
    stage.Frame();
    const Vec2 strip = eye->Area().Size();
    EXPECT_NEAR(strip.y / strip.x, 7, 0.01f);
    const float own = player == 0 ? -70.0f : 70.0f;
    // The corners tested are 18 apart across the lane and 140 along it, and both must fall inside
    // the strip.
    EXPECT_TRUE(eye->Area().Contains(eye->ToScreen({9, 0, own})) && eye->Area().Contains(eye->ToScreen({-9, 0, -own})));
    // The y of the screen grows upwards, so the smaller value is the lower one.
    EXPECT_LT(eye->ToScreen({0, 0, own}).y, eye->ToScreen({0, 0, -own}).y)
        << "the player's own castle is at the bottom";
  }
}

TEST_F(BattleField, HealthBarsAreSubmittedEachFrame) {
  using Type = CameraHealthBars::HealthBarType;
  view->LookFrom(0);
  const auto bars = view->object.FindBelow<CameraHealthBars>();
  // A reference to the list that is drawn. It changes only as frames pass, while Bars() already
  // tells what has been submitted.
  const std::vector<Gauges::Bar>& seen = bars->views[0].gauges->bars;
  // The third argument is not the owner: for viewer 0, a bar given 1 looks like the player's own
  // and one given 0 like an opponent's.
  const auto add = [](float health, Type type) { CameraHealthBars::AddHealthBar({}, health, 1, type, 0); };
  add(1, Type::Warrior), add(0.5f, Type::Warrior), add(0.5f, Type::None);
  // Three were submitted, but the one of type None makes no bar.
  EXPECT_EQ(bars->Bars().size(), 2u);
  stage.Frame();
  ASSERT_EQ(seen.size(), 2u);
  EXPECT_LT(seen[0].size.x, seen[1].size.x) << "the hurt stand out";
  stage.Frame();
  EXPECT_EQ(bars->Bars().size(), 2u) << "nothing new was submitted";
  // The first submission after a frame starts a new list, and a bar without health is not added to
  // it, so none remain.
  add(0, Type::Castle);
  EXPECT_EQ(bars->Bars().size(), 0u);
  // Both have the same position and the same offset of 2, so the difference in height below comes
  // from the side alone.
  for (const int side : {0, 1}) CameraHealthBars::AddHealthBar({}, 1, side, Type::Warrior, 0, nullptr, {0, 2});
  stage.Frame();
  EXPECT_GT(seen[0].at.y, 2) << "over an opponent's head";
  EXPECT_LT(seen[1].at.y, 1) << "at one's own feet";
}

TEST_F(BattleField, TwoPlayersAtOneDeviceEachSeeTheBarsInFrontOfTheTowers) {
  // Gives each player a camera, the main one to player 0, as when both play at one device.
  for (const auto& rig : TolvarkCameraControl::tolvarkCameras) rig->AssignPlayerIndex(rig->isMain ? 0 : 1);
  const auto bars = view->object.FindBelow<CameraHealthBars>();
  CameraHealthBars::AddHealthBar({}, 1, 1, CameraHealthBars::HealthBarType::Tower, 0);
  stage.Frame();
  for (const int player : {0, 1}) {
    const Gauges& gauges = *bars->views[size_t(player)].gauges;
    ASSERT_EQ(gauges.bars.size(), 1u);
    // A single submission appears in both views, each time moved towards the viewer: to negative z
    // for player 0 and positive z for player 1.
    EXPECT_GT(gauges.bars[0].at.z * (player == 0 ? -1 : 1), 0);
    // Tests the bit of the gauge's layer in the camera's mask. It must be set for the player whose
    // gauges they are and clear for the other.
    for (const int viewer : {0, 1})
      EXPECT_EQ(TolvarkCameraControl::Of(viewer)->theCamera->layers >> gauges.layer & 1, uint32_t(viewer == player));
  }
}

TEST_F(BattleField, ABarTellsWhoseItIsAndWhatIsLeftOfHealthAndArmour) {
  using Type = CameraHealthBars::HealthBarType;
  view->LookFrom(0);
  const auto& bars = view->object.FindBelow<CameraHealthBars>()->views[0].gauges->bars;
  CameraHealthBars::AddHealthBar({-3, 0, 0}, 0.5f, 1, Type::Warrior, 0);
  CameraHealthBars::AddHealthBar({3, 0, 0}, 0.25f, 0, Type::Titan, 0.75f);
  stage.Frame();
  // Two submissions make three bars, because armour above zero adds one, placed before the health
  // bar it belongs to.
  ASSERT_EQ(bars.size(), 3u);
  const Gauges::Bar &own = bars[0], &armour = bars[1], &foes = bars[2];
  EXPECT_FLOAT_EQ(own.part, 0.5f);
  EXPECT_FLOAT_EQ(armour.part, 0.75f);
  EXPECT_FLOAT_EQ(foes.part, 0.25f);
  EXPECT_GT(own.fill.b, own.fill.r);
  EXPECT_GT(foes.fill.r, foes.fill.b);
  EXPECT_TRUE(foes.pointed && !own.pointed) << "for those who can't tell colours";
  EXPECT_GT(foes.size.x, own.size.x) << "a titan's is larger";
  EXPECT_GT(armour.at.y, foes.at.y);
}

TEST_F(BattleField, BarsInACrowdDoNotOverlap) {
  view->LookFrom(0);
  const std::vector<Gauges::Bar>& bars = view->object.FindBelow<CameraHealthBars>()->views[0].gauges->bars;
  // Supplies real units to submit the bars with. They are passed along so that the bars can be
  // told apart from frame to frame.
  UnitStage battle{stage.engine};
  const battle::Unit* knights[] = {&battle.Spawn(1, "ShieldKnight", {0, 0}), &battle.Spawn(1, "ShieldKnight", {0, 0})};
  // Both bars are submitted at the same point every time. The 60 frames give them time to move
  // apart, by more than one bar's height in the end.
  for (int i = 0; i < 60; ++i) {
    for (const battle::Unit* knight : knights)
      CameraHealthBars::AddHealthBar({}, 0.5f, 0, CameraHealthBars::HealthBarType::Warrior, 0, knight, {0, 2});
    stage.Frame();
  }
  ASSERT_EQ(bars.size(), 2u);
  const Gauges::Bar &first = bars[0], &second = bars[1];
  EXPECT_GT((second.at - first.at).Length(), first.size.y);
}

TEST_F(BattleField, AKingdomIsTurnedAndColouredAndFallsOnce) {
  for (const int player : {0, 1}) {
    const auto build = [](Site at) { return BuildKingdom(at, art::Necropolis); };
    Object& scene = stage.engine.scenes.Open("Kingdom");
    scene.Make(build);
    KingdomAssetTracker& land = *scene.FindBelow<KingdomAssetTracker>();
    land.Initialize(player);
    const float end = player == 0 ? -1.0f : 1.0f;
    // The opponent's view comes first, so the castle is seen to change its model and ends up as
    // the player's own.
    for (const int viewer : {1 - player, player}) {  // a player's own castle is low
      land.castle->SeenFrom(viewer);
      EXPECT_EQ(land.castle->body->model->name, viewer == player ? "Necropolis home" : "Necropolis castle");
    }
    EXPECT_NEAR(land.castle->place.WorldPosition().z, 70 * end, 0.01f);
    // The land is turned around, not just moved: the front tower is at x 9 for player 0 and at -9
    // for player 1.
    EXPECT_NEAR(land.frontTower->place.WorldPosition().x, -9 * end, 0.01f);
    EXPECT_EQ(land.frontTower->body->livery, player == 0) << "without a battle, player 1 is blue";
    // The ring's shape tells the sides apart as well as the colour does.
    EXPECT_EQ(land.frontTower->teamEffect->shape, player ? Decal::Shape::RoundRing : Decal::Shape::PointedRing);
    land.frontTower->ShowHealth(0.3f);
    EXPECT_EQ(land.frontTower->body->model->name, "Necropolis tower damaged");
    land.frontTower->DisplayDeath();
    // Counted after the first fall, so that a second call which added more rubble would raise it.
    const size_t rubble = scene.ChildCount();
    land.frontTower->DisplayDeath();
    EXPECT_EQ(scene.ChildCount(), rubble);
    stage.Run(3);
    EXPECT_EQ(land.frontTower->body->model->name, "Necropolis tower fallen");
    EXPECT_EQ(land.frontTower->object.ChildCount(), 1u) << "the walls are gone";
  }
  EXPECT_EQ(stage.errors, std::vector<std::string>());
}
