// Online battles: the search, the result, and a line that fails on the way.
#include "tests/flows/game.h"

namespace {

TEST(BattleFlow, TheResultIsShownAndCounted) {
  Game game;
  game.Start();
  for (const auto& [ending, word] :
       {std::pair{Ending::Victory, "Victory"}, {Ending::Defeat, "Defeat"}, {Ending::Draw, "Draw"}}) {
    game.Tap("Battle");
    game.EndBattle(ending);
    EXPECT_TRUE(game.Says(word)) << game.Screen();
    game.CloseAll();
  }
  const PlayerStats& stats = Mine().Stats;
  EXPECT_EQ((std::array{stats.Wins, stats.Losses, stats.Draws}), (std::array{1, 1, 1}));
  EXPECT_EQ(Mine().PlayerProgress.VictoryPoints, game.Record().PlayerProgress.VictoryPoints);
}

}  // namespace
