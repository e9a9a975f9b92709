/*
 * Checks how pads are divided between two players. Presses and releases are reported to the
 * engine's pads, and the input manager is then asked what each player wants. A frame ends the time
 * in which a press or a release counts as new, so the order of reports, questions and frames
 * matters. The checks build on each other: a pad assigned in one step is used in the next.
 */
#include <gtest/gtest.h>

#include "devtools/game_input_manager.h"
#include "engine/object/scenes.h"

namespace {

struct TwoPeople {
  Engine engine;
  Ref<GameInputManager> input =
      engine.scenes.Open("Table").Make([](Site at) { return at.AddComponent<GameInputManager>(); });
  Pads& pads = engine.Use<Pads>();
  void Press(size_t pad, PadButton button) { pads.Report(pad, button, true); }
};

TEST(GameInputManager, SeparatesTwoPlayers) {
  TwoPeople table;
  const auto wants = [&](int player) { return table.input->GetKeyDown(InputKey::SpawnUnit1, player); };
  table.Press(1, PadButton::West);
  EXPECT_TRUE(wants(0) && !wants(1)) << "the first player starts with the second pad";
  table.engine.Frame(0.1);
  EXPECT_FALSE(wants(0)) << "held, but not pressed again";
  EXPECT_TRUE(table.input->GetKey(InputKey::SpawnUnit1, 0));
  table.pads.Report(1, PadButton::West, false);
  table.engine.Frame(0.1);
  EXPECT_TRUE(table.input->GetKeyUp(InputKey::SpawnUnit1, 0));
  table.engine.Frame(0.1);
  EXPECT_FALSE(table.input->GetKeyUp(InputKey::SpawnUnit1, 0));

  // Pads and players count from zero: holding Back and pressing the right shoulder gives the third
  // pad to the second player.
  table.Press(2, PadButton::Back), table.Press(2, PadButton::RightShoulder);
  EXPECT_FALSE(table.input->GetKeyDown(InputKey::PlayCard, 1)) << "this assigns the pad and plays nothing";
  table.engine.Frame(0.1);
  table.pads.Report(2, PadButton::Back, false), table.Press(2, PadButton::West);
  EXPECT_TRUE(wants(1) && !wants(0));

  // One axis serves two keys. At -1, the key for left reads 1 and the key for right reads 0, never
  // a negative amount.
  table.pads.pads[2].axes[size_t(PadAxis::LeftX)] = -1;
  EXPECT_EQ(table.input->GetAxis(InputKey::MoveCameraLeft, 1), 1);
  EXPECT_EQ(table.input->GetAxis(InputKey::MoveCameraRight, 1), 0);
}

}  // namespace
