/*
 * Plays a battle for two people at one screen, the first with the keyboard and the second with a
 * pad. The scene is loaded directly, and keys and pad reports then go through the engine as real
 * input would. The effects are read from the simulation: units, mana and the winner. Leaving the
 * battle must start another one without further input.
 */
#include "devtools/two_players.h"

#include "battle/coordinators/game_coordinator.h"
#include "battle/presentation/battle_view.h"
#include "battle/simulation/context/mana_manager.h"
#include "battle/simulation/context/unit_tracker.h"
#include "engine/object/scenes.h"
#include "engine/window/pads.h"
#include "tests/app/offline_client.h"

namespace {

TEST(TwoPlayers, PlayWithKeyboardAndPadAndStartAgain) {
  OfflineClient client;
  AddBattleGrounds(client.engine);
  client.engine.scenes.Register(TwoPlayersScene, BuildTwoPlayers);
  client.engine.scenes.LoadAlone(TwoPlayersScene);
  // Asks for the battle at each use, because leaving it brings a new one with another context.
  const auto battle = [] { return GameCoordinator::Now()->Context(); };
  client.Run(9);  // until the gates are open
  ASSERT_TRUE(battle() && battle()->gameRunning);

  const auto units = [&](size_t player) { return battle()->unitTracker->activePlayerUnits[player].size(); };
  const size_t before[] = {units(0), units(1)};
  client.engine.interface.keys.Press(Key::Letter, '1');
  client.engine.Use<Pads>().Report(0, PadButton::West, true);
  client.Run(4);
  EXPECT_GT(units(0), before[0]);
  EXPECT_GT(units(1), before[1]);

  const auto mana = [&](int player) { return battle()->manaManager->playerMana(player); };
  constexpr int NearlyFull = 9;
  // Each of these keys fills the mana of one player. The second must still be short of it after
  // the first key, or the check for the other key would prove nothing.
  client.engine.interface.keys.Press(Key::Letter, 'T');
  client.Run(0.1);
  EXPECT_TRUE(mana(0) >= NearlyFull && mana(1) < NearlyFull) << mana(0) << ", " << mana(1);
  client.engine.interface.keys.Press(Key::Letter, 'Y');
  client.Run(0.1);
  EXPECT_GE(mana(1), NearlyFull);

  client.engine.interface.keys.Press(Key::Letter, '=');
  client.Run(0.1);
  EXPECT_EQ(battle()->winner, WinningPlayer::Player1);
  GameCoordinator::Now()->LeaveBattle();
  client.Run(9);
  EXPECT_TRUE(battle() && battle()->gameRunning);
}

}  // namespace
