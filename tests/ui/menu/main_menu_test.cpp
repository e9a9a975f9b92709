#include "app/parts/celebration.h"
#include "tests/ui/menu/menu_client.h"

namespace {

TEST(MainMenu, CannotBeSwipedByATouchOnTheSplashScreen) {
  OfflineClient client("", BuildMainMenu);
  const auto swipe = [&] {
    Pointer& finger = client.engine.interface.pointer;
    finger.Press({600, 900}), client.Frame();
    for (float x = 550; x >= 100; x -= 50) finger.Move({x, 900}), client.Frame();
    finger.Release({100, 900}), client.Run(0.5);
    return IMainMenu::Now()->currentTierPage;
  };
  EXPECT_EQ(swipe(), kit::Tab::Battle) << "the touch began on the splash screen";
  EXPECT_EQ(swipe(), kit::Tab::Clan);
}

TEST(MainMenu, OpensThePlaceChosenDuringTheBattle) {
  MenuClient client;
  client.Menu().SetShown(false);
  client.Menu().DoAppNavigation("LEADERBOARDS"), client.Run(1);
  EXPECT_FALSE(kit::TopPopup(client.engine)) << "the battle is not over";
  client.Menu().SetShown(true), client.Menu().OnMenuSceneActivated(false), client.Run(1);
  EXPECT_TRUE(kit::TopPopup(client.engine));
}

TEST(MainMenu, ShowsTheNewestCardAgain) {
  MenuClient client;
  client.engine.interface.keys.Press(Key::Letter, 'K');
  client.Run(0.2);
  EXPECT_TRUE(Celebration::Now());
}

}  // namespace
