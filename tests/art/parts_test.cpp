// The components that effects are built from.
#include <gtest/gtest.h>

#include <algorithm>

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
  void TearDown() override { EXPECT_EQ(stage.errors, std::vector<std::string>()); }
};

TEST_F(Parts, ModifiersAdaptParticles) {
  const Ref<Particles> dust = Make<Particles>(Emission{.life = 0.5f});
  Object& at = dust->object;
  at.AddComponent<ParticleDurationModifier>(true)->SetParticleDuration(2, false);
  EXPECT_EQ(dust->emission.duration, 1.5f) << "the last particles disappear after two seconds";
  EXPECT_FALSE(dust->emission.playsWhenActivated);
  const struct { float factor, rate; } cases[] = {{-1, 10}, {0.5f, 15}, {1.5f, 20}};
  const auto rate = at.AddComponent<ParticleEmissionModifier>(Range{10, 20});
  for (const auto& c : cases) {
    rate->SetParticleEmissionRateRelative(c.factor, false);
    EXPECT_EQ(dust->emission.rate, c.rate);
  }
  // Must not fail without particles.
  Make<Beam>()->object.AddComponent<ParticleLifetimeModifier>()->SetParticleLifetime(1, true);
  dust->Play();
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

TEST_F(Parts, ArrowsFlyAlongAnArcAndStick) {
  const Ref<ArrowStormArrow> arrow = Make<ArrowStormArrow>();
  arrow->arcPosition = {0, 10, 0}, arrow->endPosition = {0, 0, 8};
  arrow->Initialize();
  stage.Run(0.5);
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
  EXPECT_NEAR(most, 0.4f, 0.01f);
  EXPECT_NEAR(when, 1.57f, 0.05f);
}

}  // namespace
