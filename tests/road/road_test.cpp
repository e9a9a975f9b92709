// The whole game, played like a new player would.
#include <gtest/gtest.h>

#include "app/game_master.h"
#include "app/loading_ui.h"
#include "app/parts/victory_reward_ui.h"
#include "app/player_model_coordinator.h"
#include "app/screens.h"
#include "catalogue/cards.h"
#include "core/record.h"
#include "programs/skarnfall/client.h"
#include "programs/walk/fight.h"
#include "shared_data/player/player.h"
#include "tests/temporary_folder.h"
#include "ui/battle/end_game_ui.h"
#include "webapi/card_requests.h"

namespace {

// A driver with the game already prepared on the given folder. Errors gathered during a test are
// checked when the game is destroyed, so every test checks for them without asking.
struct Game : Driver {
  explicit Game(const std::string& folder) { PrepareSkarnfall(client, folder); }
  ~Game() { EXPECT_TRUE(errors.empty()) << errors.front(); }
  bool MenuReady() {
    return WaitFor([] { return IMainMenu::Now() && GameMaster::Now()->ReadyToJoinBattle(); }, 2);
  }
  const Player& Record() { return *Session::Now()->player; }
};

TEST(Road, MenuOpensAndItsPagesTurn) {
  Game game("");
  ASSERT_TRUE(game.MenuReady());
  game.Run(1);  // until the animations have ended
  // The last page does not turn.
  for (const kit::Tab tab : {kit::Tab::Clan, kit::Tab::Challenges, kit::Tab::Challenges}) {
    // Dragging from x 600 to 120 moves the finger left and brings the next page; the run after it
    // gives the page time to settle.
    game.Drag({600, 900}, {120, 900});
    game.Run(0.6);
    EXPECT_EQ(IMainMenu::Now()->currentTierPage, tab);
  }
  game.Picture();
}

// All changes to cards and decks survive a restart.
TEST(Road, CardsAndDecksAreSaved) {
  const TemporaryFolder folder;
  // Compares everything that progress and decks write as JSON, so a change that gets lost shows up
  // without being named here.
  const auto cards = [](Game& game) {
    return WriteJson(game.Record().PlayerProgress) + WriteJson(game.Record().Decks);
  };
  std::string left;
  {
    Game game(folder.path);
    ASSERT_TRUE(game.MenuReady());
    game.Run(0.5);
    const auto tap = [&](const char* name) { game.Tap(name), game.Run(0.5); };
    // Each tap needs what the one before it brought up, so the order matters and half a second
    // passes after each.
    for (const char* name : {"Decks", "Deck 2", "Phantom", "Use", "Orc Thrasher", "Sort"}) tap(name);
    EXPECT_EQ(game.Record().Decks[1].SpellCards[2], CardId::Phantom);
    // The first deck must still hold the card that was exchanged in the second, as decks are
    // changed separately.
    EXPECT_EQ(game.Record().Decks[0].SpellCards[2], CardId::OrcThrasher);
    for (const char* name : {"Troops", "Swordsman", "Upgrade"}) tap(name);
    EXPECT_EQ(game.Record().GetCardById(CardId::Swordsman)->DisplayLevel(), 2);
    // Closes the reward animation and the card's page.
    for (int i = 0; i < 2; ++i) game.PressKey(Key::Back), game.Run(0.5);
    game.Drag({120, 900}, {600, 900}), game.Run(0.6);
    EXPECT_EQ(IMainMenu::Now()->currentTierPage, kit::Tab::Shop);
    // Taken as the last step before the block ends the game, so that the next one has to read the
    // same state from the folder.
    left = cards(game);
  }
  Game again(folder.path);
  ASSERT_TRUE(again.MenuReady());
  EXPECT_TRUE(cards(again) == left);
}

// Start, swap a card, fight, win or lose, return, and start again.
TEST(Road, TwoBattlesAndARestart) {
  const TemporaryFolder folder;
  {
    Game game(folder.path);
    ASSERT_TRUE(game.MenuReady());
    game.Run(0.5);
    // The result is looked at only at the very end, after two battles and a restart.
    SwapCardWebRequest::Send(0, CardType::Troop, CardId::Boar, 0, {});
    // The first round plays no card and must not be won, the second plays whatever it can. Both
    // have to lead back to a menu that is ready for a battle.
    for (const bool fights : {false, true}) {
      game.Tap("Battle");
      game.Run(0.2);
      const GameplayUI& screen = *GameplayUI::Now();
      ASSERT_TRUE(game.WaitFor([&] { return screen.OwnSeat() && screen.OwnSeat().context->gameRunning; }, 12));
      EXPECT_FALSE(LoadingUI::Now()->Shown());
      int played = 0;
      // Gives the battle at most 600 times 0.4, or 240 seconds, and stops earlier once the
      // player's seat is gone.
      for (int i = 0; i < 600 && screen.OwnSeat(); ++i) {
        game.Run(0.4);
        if (fights && BattleRuns()) played += PlaySomething(game);
      }
      ASSERT_TRUE(
          game.WaitFor([] { return bool(GameplayUI::Now()->parts.endGame->closeButton->object.Active()); }, 15));
      // Works for both rounds: an idle player has 0 and must not exceed 5, a fighting one needs at
      // least 6.
      EXPECT_EQ(played > 5, fights);  // some battles are short
      EXPECT_TRUE(fights || screen.parts.endGame->winState != EndGameUI::WinState::Win);
      game.Tap("Continue");
      // The reward window may still lie over the menu, so being ready for a battle is not enough
      // for the next tap.
      ASSERT_TRUE(
          game.WaitFor([] { return GameMaster::Now()->ReadyToJoinBattle() && !VictoryRewardUI::Now()->Shown(); }, 8));
      EXPECT_FALSE(GameMaster::Now()->IsInABattle());
    }
    game.Picture();
  }
  Game game(folder.path);
  ASSERT_TRUE(game.MenuReady());
  EXPECT_EQ(game.Record().Decks[0].TroopCards[0], CardId::Boar);
}

}  // namespace
