// Popups while the world changes under them.
#include "app/parts/subject.h"
#include "app/screens.h"
#include "tests/flows/game.h"

namespace {

// Presses buttons whose popup is closing or has closed, and checks that the late touch neither
// answers the question nor reaches the menu behind it.
TEST(PopupFlow, ClosesWithItsSubjectEvenUnderAFinger) {
  Game game;
  game.Start();
  bool gone = false, answered = false;
  const kit::Question question{.title = "Sell it?", .text = "", .yes = "Sell"};
  const auto popup = kit::OpenPopup(game.client.engine, kit::BuildQuestion, question, [&](bool) { answered = true; });
  CloseWhen(*popup, [&] { return gone; });
  const Vec2 button = game.Reach("Sell");
  game.Press(button);
  // The popup closes between press and release, so the release must not count as a yes.
  gone = true, Session::Now()->changed.Raise();
  game.Release(button);
  EXPECT_FALSE(answered);
  EXPECT_TRUE(game.WaitFor([&] { return game.MenuIsFree(); }));
}

TEST(PopupFlow, ADoubleTapOnTheDailyGiftDoesNotLeadToTheShop) {
  for (const double pause : {0.12, 0.5}) {
    Game game;
    game.Launch();
    const Vec2 collect = game.Reach("Collect");
    game.Run(1);
    // The second tap repeats the old place, once during the closing and once later.
    for (int i = 0; i < 2; ++i) game.Press(collect), game.Release(collect), game.Run(pause);
    game.Run(1);
    EXPECT_EQ(IMainMenu::Now()->currentTierPage, kit::Tab::Battle) << pause;
    game.Tap("Shop", "Board"), game.Run(1);
    EXPECT_EQ(IMainMenu::Now()->currentTierPage, kit::Tab::Shop);
  }
}

}  // namespace
