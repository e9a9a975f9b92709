/*
 * Tests the whole main menu in an offline client: swiping between pages, navigation by text
 * commands, the announcement of a tier and the developer keys. Input goes in through the simulated
 * pointer and keys or through direct calls to the menu, then time runs, and the result is read
 * from the menu or from what it has opened.
 */
#include "app/parts/celebration.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "tests/ui/menu/menu_client.h"
#include "ui/collection/decks/deck_building_ui.h"

namespace {

TEST(MainMenu, CannotBeSwipedByATouchOnTheSplashScreen) {
  // Not a MenuClient, since that lets half a second pass first and the touch has to begin while
  // the splash screen is up.
  OfflineClient client("", BuildMainMenu);
  const auto swipe = [&] {
    Pointer& finger = client.engine.interface.pointer;
    finger.Press({600, 900}), client.Frame();
    // Ten steps of 50 with a frame after each, so that the menu sees a drag and not a jump.
    for (float x = 550; x >= 100; x -= 50) finger.Move({x, 900}), client.Frame();
    finger.Release({100, 900}), client.Run(0.5);
    return IMainMenu::Now()->currentTierPage;
  };
  EXPECT_EQ(swipe(), kit::Tab::Battle) << "the touch began on the splash screen";
  EXPECT_EQ(swipe(), kit::Tab::Clan);
}

TEST(MainMenu, OpensThePlaceChosenDuringTheBattle) {
  MenuClient client;
  // A hidden menu stands for a running battle. The request made meanwhile is kept, and opens its
  // popup only after the menu is shown and activated again.
  client.Menu().SetShown(false);
  client.Menu().DoAppNavigation("LEADERBOARDS"), client.Run(1);
  EXPECT_FALSE(kit::TopPopup(client.engine)) << "the battle is not over";
  client.Menu().SetShown(true), client.Menu().OnMenuSceneActivated(false), client.Run(1);
  EXPECT_TRUE(kit::TopPopup(client.engine));
}

TEST(MainMenu, OpensTheHalfOfTheDeckPageThatIsMeant) {
  MenuClient client;
  for (const bool troops : {true, false}) {
    client.Menu().DoAppNavigation(troops ? "DECK:WARRIORS:COMINGSOON" : "DECK:SPELLS:COMINGSOON"), client.Run(1);
    EXPECT_EQ(DeckBuildingUI::Now()->warriorTabUI->Active(), troops);
  }
}

TEST(MainMenu, AnnouncesATierOnlyIfItHasReleasedCards) {
  for (const bool released : {true, false}) {
    MenuClient client;
    // The rules are copied before they are changed, and the copy is handed to the session before
    // the change is raised, so that the menu redraws with the new dates.
    auto rules = std::make_shared<MetaRuleset>(*client.Session().metaRuleset);
    PlayerProgress& has = client.Session().player->PlayerProgress;
    // One point short of the threshold at index 2, which the label calls Tier 3 because it counts
    // from one.
    has.HighestTier = 1, has.VictoryPoints = rules->TierRules[2] - 1, has.CurrentChests = {};
    for (MetaCardRule& card : rules->Cards)
      if (!released) card.ReleaseDate = client.Session().ClientTimeUTC() + TimeSpan::Days(1);
    client.Session().metaRuleset = rules;
    client.Session().changed.Raise(), client.Run(0.2);
    const auto says = [](const Ref<Label>& text) { return text->Text() == "Almost Tier 3: new cards!"; };
    EXPECT_EQ(std::ranges::any_of(client.Menu().object.FindAllBelow<Label>(), says), released);
  }
}

TEST(MainMenu, OnlyObeysLettersOfDevelopers) {
  for (const bool developer : {false, true}) {
    MenuClient client;
    // The same keys are pressed in both passes; without this setting they must have no effect.
    client.engine.Use<ClientSettings>().developerKeys = developer;
    for (const char letter : {'U', 'K'}) client.engine.interface.keys.Press(Key::Letter, letter);
    client.Run(0.2);
    EXPECT_EQ(GameMaster::Now()->hideGameUI, developer);
    EXPECT_EQ(bool(Celebration::Now()), developer) << "of the newest card";
  }
}

}  // namespace
