// Popups while the world changes under them.
#include "app/parts/subject.h"
#include "tests/flows/game.h"

namespace {

TEST(PopupFlow, ClosesWithItsSubjectEvenUnderAFinger) {
  Game game;
  game.Start();
  bool gone = false, answered = false;
  const kit::Question question{.title = "Sell it?", .text = "", .yes = "Sell"};
  const auto popup = kit::OpenPopup(game.client.engine, kit::BuildQuestion, question, [&](bool) { answered = true; });
  CloseWhen(*popup, [&] { return gone; });
  const Vec2 button = game.Reach("Sell");
  game.Press(button);
  gone = true, Session::Now()->changed.Raise();
  game.Release(button);
  EXPECT_FALSE(answered);
  EXPECT_TRUE(game.WaitFor([&] { return game.MenuIsFree(); }));
}

}  // namespace
