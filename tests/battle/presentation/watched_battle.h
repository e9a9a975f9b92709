// A battle as its player sees and hears it, without graphics. An error in the log fails the test.
#pragma once

#include "app/sound/audio_manager.h"
#include "battle/presentation/battle_view.h"
#include "tests/battle/presentation/senses.h"
#include "tests/battle/presentation/unit_stage.h"
#include "tests/engine/stage.h"

class WatchedBattle : public testing::Test {
 protected:
  Stage stage;
  const bool hears = stage.engine.Use<Sounds>().OpenMuted();
  const Ref<AudioManager> audio = stage.scene.AddComponent<AudioManager>();
  const Ref<BattleView> view = stage.scene.Make(BuildBattleView);
  UnitStage battle{stage.engine};
  Senses& senses = stage.engine.Use<Senses>();

  void SetUp() override { view->Attach(battle.context), view->LookFrom(0); }
  void TearDown() override { EXPECT_EQ(stage.errors, std::vector<std::string>()); }
};
