// The components that effects are built from.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>

#include "art/parts/arrow_storm_arrow.h"
#include "art/parts/lines.h"
#include "art/parts/movers.h"
#include "art/parts/particle_modifiers.h"
#include "art/parts/trail_emitter.h"
#include "tests/engine/stage.h"

using namespace art;

namespace {

class Parts : public testing::Test {
 protected:
  Stage stage;
  template <class T, class... Args>
  Ref<T> Make(Args&&... args) {
    return stage.scene.Make([&](Site at) { return Ref<T>(at.AddPlace<T>("Part", {}, std::forward<Args>(args)...)); });
  }
  // Runs after each test, so an error that the stage has collected fails a test whose own checks
  // all passed.
  void TearDown() override { EXPECT_EQ(stage.errors, std::vector<std::string>()); }
};

TEST_F(Parts, ModifiersAdaptParticles) {
  const Ref<Particles> dust = Make<Particles>(Emission{.life = 0.5f});
  Object& at = dust->object;
  // The particles' life of 0.5 s is taken off the 2 s asked for, which leaves 1.5 s of emission.
  at.AddComponent<ParticleDurationModifier>(true)->SetParticleDuration(2, false);
  EXPECT_EQ(dust->emission.duration, 1.5f) << "the last particles disappear after two seconds";
  EXPECT_FALSE(dust->emission.playsWhenActivated);
  // Factors are limited to 0..1 before they pick a rate from the range: -1 counts as 0 and gives
  // 10, 0.5 gives 10 + 0.5 * 10 = 15, and 1.5 counts as 1 and gives 20.
  const struct { float factor, rate; } cases[] = {{-1, 10}, {0.5f, 15}, {1.5f, 20}};
  const auto rate = at.AddComponent<ParticleEmissionModifier>(Range{10, 20});
  for (const auto& c : cases) {
    rate->SetParticleEmissionRateRelative(c.factor, false);
    EXPECT_EQ(dust->emission.rate, c.rate);
  }
  at.AddComponent<ParticleStartSizeModifier>(Range{1, 3})->SetParticleStartSizeRelative(0.5f, false);
  at.AddComponent<ParticleLifetimeModifier>()->SetParticleLifetime(0.3f, false);
  at.AddComponent<ParticleDelayModifier>()->SetParticleStartDelay(0.1f, false);
  const Emission& set = dust->emission;
  EXPECT_EQ((std::array{set.size.most, set.life.least, set.delay}), (std::array{2.0f, 0.3f, 0.1f}));
  // Must not fail without particles.
  Make<Beam>()->object.AddComponent<ParticleLifetimeModifier>()->SetParticleLifetime(1, true);
  dust->Play();
  // Only new particles stop at 0.2 s. Those in the air live out their 0.3 s, so some are left at
  // 0.4 s and the last is gone by about 0.5 s.
  at.AddComponent<ParticleStopAfterDelay>()->SetStopDelay(0.2f);
  stage.Run(0.4);
  const size_t flying = dust->Flying().size();
  EXPECT_GT(flying, 0u);
  stage.Run(0.6);
  EXPECT_FALSE(dust->Playing());
}

TEST_F(Parts, TrailsAreLimitedByTheirPool) {
  const Ref<TrailEmitter> emitter = Make<TrailEmitter>();
  emitter->trailTemplate = Streak({}, 0.2f);
  // In 0.4 s the rate asks for 8 trails and none has reached its 0.5 s of life yet, so the pool of
  // 3 sets the number. After Stop, 0.8 s outlasts every trail.
  emitter->maxTrails = 3, emitter->trailsPerSecond = 20, emitter->trailLifeTime = {0.5f, 0.5f};
  const auto flying = [&] {
    const auto all = emitter->object.FindAllBelow<TrailEmitterTrail>();
    return std::ranges::count_if(all, [](const auto& trail) { return trail->Active(); });
  };
  emitter->Play();
  stage.Run(0.4);
  EXPECT_EQ(flying(), 3);
  emitter->Stop();
  stage.Run(0.8);
  EXPECT_EQ(flying(), 0);
}

TEST_F(Parts, TrailsFlyInwardsOrOutwardsAndFadeIn) {
  for (const bool outward : {false, true}) {
    const Ref<TrailEmitter> emitter = Make<TrailEmitter>();
    emitter->trailTemplate = [&](Site at) {
      auto trail = Streak({}, 0.2f)(at);
      return trail->moveOutward = outward, trail;
    };
    // With one trail that lives 1 s, `trail` is on the same flight at 0.1 s and at 0.8 s.
    emitter->maxTrails = 1, emitter->trailLifeTime = {1, 1}, emitter->radiusOffset = {2, 2};
    emitter->Play();
    stage.Run(0.1);
    const Ref<TrailEmitterTrail> trail = emitter->object.FindBelow<TrailEmitterTrail>();
    const auto state = [&] {
      return Vec2{trail->place.position.Length(), trail->object.FindBelow<Trail>()->material.tint.a};
    };
    const Vec2 early = state();
    stage.Run(0.7);
    const Vec2 late = state();
    // The path is 2 long and takes 1 s: outwards the distance is 2 * 0.1 = 0.2 and later 2 * 0.8 =
    // 1.6, inwards 2 - 0.2 = 1.8 and later 2 - 1.6 = 0.4.
    EXPECT_NEAR(early.x, outward ? 0.2f : 1.8f, 0.15f);
    EXPECT_NEAR(late.x, outward ? 1.6f : 0.4f, 0.15f);
    EXPECT_GT(late.y, early.y);
  }
}

TEST_F(Parts, TrailsStartOnTheirShape) {
  const Ref<TrailEmitter> emitter = Make<TrailEmitter>();
  emitter->radiusOffset = {1, 2};
  for (int i = 0; i < 50; ++i) {
    const auto point = [&](TrailEmitterShape shape) { return emitter->shape = shape, emitter->GetEmissionPoint(); };
    const float away = point(TrailEmitterShape::Sphere).Length();
    EXPECT_TRUE(away >= 0.99f && away <= 2.01f);
    EXPECT_GE(point(TrailEmitterShape::Hemisphere).y, 0);
    EXPECT_EQ(point(TrailEmitterShape::Circle).y, 0);
    const Vec3 ahead = point(TrailEmitterShape::Line);
    EXPECT_TRUE(ahead.x == 0 && ahead.y == 0 && ahead.z >= 1);
  }
}

TEST_F(Parts, RotatorsTurnTheirOwnPlace) {
  const Ref<RotateObject> plain = Make<RotateObject>(), wheel = Make<RotateObject>();
  plain->rotationSpeed = 90;  // about its own z axis
  wheel->rotation = {0, 45, 0}, wheel->useRotateFunction = true;
  stage.Run(1);
  // 90 degrees in one second take x to y; 45 degrees about y take z to (sin 45, 0, cos 45).
  EXPECT_LT((plain->place.rotation * Vec3{1, 0, 0} - Vec3{0, 1, 0}).Length(), 0.05f);
  EXPECT_LT((wheel->place.rotation * Vec3{0, 0, 1} - Vec3{0.707f, 0, 0.707f}).Length(), 0.05f);
}

TEST_F(Parts, ArrowsFlyAlongAnArcAndStick) {
  const Ref<ArrowStormArrow> arrow = Make<ArrowStormArrow>();
  arrow->arcPosition = {0, 10, 0}, arrow->endPosition = {0, 0, 8};
  arrow->Initialize();
  stage.Run(0.5);
  // Half of the flight's one second has passed. On a curve from the origin, pulled towards
  // arcPosition, that gives y = 2 * 0.5 * 0.5 * 10 = 5 and z = 0.5 * 0.5 * 8 = 2.
  EXPECT_NEAR(arrow->place.position.y, 5, 0.2f);
  EXPECT_NEAR(arrow->place.position.z, 2, 0.2f);
  stage.Run(1);
  const Vec3 rests = arrow->place.position;
  EXPECT_NEAR(rests.z, 8, 1.2f);
  stage.Run(0.2);
  EXPECT_EQ(arrow->place.position, rests);
}

TEST_F(Parts, LinesFollowTheirAnchorsAndCollapse) {
  const Ref<Beam> line = Make<Beam>();
  const Ref<LineRendererMover> mover = line->object.AddComponent<LineRendererMover>();
  const Ref<Beam> walker = Make<Beam>();
  mover->SetMaxPositions(2);
  mover->AddPosition(0, {}, {1, 0, 0}), mover->AddPosition(1, walker->place, {});
  walker->place.position = {0, 0, 5};
  stage.Frame();
  // Point 0 has no anchor, so its offset is its position. Point 1 reads the walker's place in this
  // frame, after it moved, and lies 1 above it.
  EXPECT_EQ(line->points, (std::vector<Vec3>{{1, 0, 0}, {0, 1, 5}}));
  walker->object.Destroy();
  stage.Frame();
  EXPECT_EQ(line->points[1], (Vec3{0, 1, 5})) << "it stays at its last position";

  const Ref<Beam> way = Make<Beam>();
  way->object.AddComponent<CollapsingTrail>()->StartCollapse({0, 0, 10});
  stage.Run(0.25);
  EXPECT_NEAR(way->points[1].z, 5, 0.5f);
  stage.Run(0.5);
  EXPECT_FALSE(way->shown);
}

TEST_F(Parts, FloatingSpeedDoesNotDependOnHeight) {
  const Ref<FloatingObject> high = stage.scene.Make([](Site at) {
    auto made = at.AddPlace<FloatingObject>("Part", {});
    made->heightMagnitude = 0.2f, made->heightFrequency = 2, made->useRandomTimeOffset = false;
    return Ref<FloatingObject>(made);
  });
  float most = 0, when = 0;
  for (int i = 0; i < 360; ++i) {
    stage.Frame();
    if (high->place.position.y > most) most = high->place.position.y, when = float(stage.engine.clock.game);
  }
  // The height fits 0.2 * (1 - cos 2t): it rises from 0 to twice the magnitude at t = pi / 2,
  // about 1.57 s. A random time offset would shift that moment.
  EXPECT_NEAR(most, 0.4f, 0.01f);
  EXPECT_NEAR(when, 1.57f, 0.05f);
}

}  // namespace
