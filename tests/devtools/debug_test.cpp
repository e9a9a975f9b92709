// Debug views of a battle.
#include <gtest/gtest.h>

#include <set>

#include "battle/presentation/units/unit_visualizer.h"
#include "battle/simulation/cards/card_factory.h"
#include "catalogue/cards.h"
#include "devtools/debug_view.h"
#include "devtools/mock_spell_visuals.h"
#include "devtools/splat_map_painter.h"
#include "engine/draw/decal.h"
#include "engine/draw/line.h"
#include "engine/ui/interface.h"
#include "tests/battle/presentation/unit_stage.h"

namespace {

// The keys stay pressed during the whole loop, so every frame moves the camera further up and
// forward.
TEST(DebugView, MovesFreelyAndRestoresTheCamera) {
  Engine engine;
  Object& scene = engine.scenes.Open("Lane");
  const Ref<Camera> camera = scene.Make([](Site at) { return at.AddPlace<Camera>("Camera", {{0, 10, 0}}); });
  DebugView& view = engine.Use<DebugView>();
  view.freeCamera = true;
  engine.Frame(0.1);
  engine.interface.keys.Press(Key::Letter, view.freeCameraConfig.moveCameraUpKey);
  engine.interface.keys.Press(Key::Letter, view.freeCameraConfig.raiseCameraKey);
  // The position is set back before each frame. The camera can only get this far if the view keeps
  // its own position and does not add to the one it finds.
  for (int i = 0; i < 5; ++i) {
    camera->place.position = {0, 10, 0};  // as other code that moves the camera would do
    engine.Frame(0.1);
  }
  EXPECT_GT(camera->place.position.z, 5);
  EXPECT_GT(camera->place.position.y, 15);
  EXPECT_NEAR(camera->place.position.x, 0, 1e-3f);
  view.freeCamera = false;
  engine.Frame(0.1);
  // Leaving the free camera must bring back the position that the other code set last, not the one
  // that was flown to.
  EXPECT_EQ(camera->place.position, (Vec3{0, 10, 0}));
}

// Each case names the exact set of shapes that its spell shows. A shape too many fails as well as
// a missing one.
TEST(MockSpellVisuals, ShowTheAreaOfASpellWhileItLasts) {
  const struct {
    const char* what;
    int card;
    std::vector<const char*> shows;
  } cases[] = {{"a circle", CardId::Fireball, {"Reach", "Held"}},
               {"a wave", CardId::TidalWave, {"Reach"}},
               {"a chain", CardId::ChainLightning, {"Reach", "Fork"}}};
  for (const auto& c : cases) {
    Engine engine;
    UnitStage stage(engine);
    stage.context.spellVisualizerFactory =
        stage.lane.Make([](Site at) { return at.AddComponent<MockSpellVisualizerFactory>(); }).Get();
    // The knights stand at -2000, -500, 1000 and 2500, so that a chain finds several targets in a
    // row.
    for (int i = 0; i < 4; ++i) stage.Spawn(1, "ShieldKnight", {i * 1500 - 2000, 0}, 15);
    stage.Run(1.5);
    for (const CardRule& card : stage.context.ruleset->Cards)
      if (card.CardId == c.card) stage.context.cardFactory->AddCard(0, card, 0).Play(stage.context, {0, -2500});
    std::set<std::string> seen;
    // Collects names over time: a shape counts even if it was visible in a single frame.
    const auto look = [&](std::set<std::string>& into) {
      for (const char* name : {"Reach", "Held", "Fork"})
        if (stage.lane.FindObject(name)) into.insert(name);
    };
    // 900 frames in all, which must be enough for the spell to end, because nothing may be left
    // afterwards.
    for (int i = 0; i < 15 * 60; ++i) stage.Frame(), look(seen);
    EXPECT_EQ(seen, std::set<std::string>(c.shows.begin(), c.shows.end())) << c.what;
    std::set<std::string> left;
    look(left);
    EXPECT_TRUE(left.empty()) << c.what << " is over";
  }
}

TEST(SplatMapPainter, PaintsOnACopyAndRestoresTheOriginal) {
  Engine engine;
  engine.scenes.Open("Table").Make([](Site at) { BuildSplatMapPainter(at); });
  SplatMapPainter& painter = *engine.scenes.Active().FindBelow<SplatMapPainter>();
  // Four pixels of four bytes each, all zero.
  const auto before = std::make_shared<const Bitmap>(Bitmap{2, 2, std::vector<uint8_t>(16)});
  // Painting is off while the bitmap is exchanged, so that the painter starts from this one and
  // gives this one back.
  painter.DisablePainting();
  painter.target->splat = before;
  painter.EnablePainting();
  painter.cover = SplatMapPainter::Leaves;
  painter.PaintAt({-7, 0, 32});  // the centre of the first pixel
  // The third byte of the first pixel is the channel for leaves. The shared original must not
  // change with it.
  EXPECT_EQ(painter.target->splat->pixels[2], 255);
  EXPECT_EQ(before->pixels[2], 0);
  painter.DisablePainting();
  // This compares pointers: the very same bitmap must be back, not an equal copy.
  EXPECT_EQ(painter.target->splat, before);
}

}  // namespace
