// What lies on top of what: alerts above everything, and nothing of the menu above a battle.
#include "app/game_master.h"
#include "app/loading_ui.h"
#include "app/parts/victory_reward_ui.h"
#include "app/splash_loading_ui.h"
#include "battle/presentation/kingdoms/kingdom_visualizers.h"
#include "catalogue/cards.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "tests/flows/pupil.h"
#include "ui/collection/decks/deck_building_ui.h"
#include "ui/menu/main_menu_ui.h"
#include "webapi/session_requests.h"

namespace {

// A single ping gets status 500 and is sent at once instead of waiting for the client's own.
// Errors that mention it must be forgiven beforehand, since ~Game fails the test on logged errors.
void FailAPing(Game& game) {
  game.Forgive("ping");
  game.Fail("ping");
  ServerPingWebRequest::Send();
}

// The last match wins, so this relies on Canvases() and Drawn() both running from back to front.
// Inverse takes the screen point into the item's own coordinates, and fully transparent items
// don't count. Null means that nothing is drawn there. Unlike the interface's Hit, it tells what
// is seen, not what a touch would meet.
const Rect* TopAt(const Game& game, Vec2 at) {
  const Rect* top = nullptr;
  for (const Canvas* canvas : game.client.engine.interface.Canvases())
    for (const DrawItem& item : canvas->Drawn())
      if (item.alpha > 0 && item.area.Contains(item.place.Inverse(at))) top = &item.widget->rect;
  return top;
}

TEST(LayersFlow, AnAlertAndItsConnectionTestLieAboveTheSearch) {
  Game game;
  game.Start();
  game.Tap("Battle", "Row");
  game.Reach("Cancel");
  FailAPing(game);
  ASSERT_TRUE(game.Shows("Cannot reach"));
  // With the alert on top, the back key must not cancel the search, so the loading screen has to
  // be there still.
  game.Back();
  EXPECT_TRUE(LoadingUI::Now()->Shown()) << "the back key does not reach the search";
  game.Tap("Test connection");
  EXPECT_TRUE(game.Shows("20 of 20"));
  // Taken before the tap, because "Try Again" must begin a new session and not merely close the
  // alert.
  const int runs = Session::Runs();
  game.Tap("Try Again");
  EXPECT_GT(Session::Runs(), runs);
}

TEST(LayersFlow, MessagesDuringTheSearchAreReadAfterItAndLeaveNoLock) {
  Game game;
  game.Start();
  game.Tap("Battle", "Row");
  game.Reach("Cancel");
  const auto messages = {"You have been promoted", "You have been removed"};
  for (const char* message : messages) Session::Now()->messages.Raise(message, "Clan");
  // Tapping a position, unlike tapping by name, does not wait for animations to end. The test
  // needs the very moment at which the search disappears, before the menu has faded in.
  game.Tap(game.Reach("Cancel"));
  ASSERT_TRUE(game.WaitFor([] { return !LoadingUI::Now()->Shown(); }));
  const Rect* top = TopAt(game, game.client.engine.interface.screen.size / 2);
  EXPECT_TRUE(top && top->name == "Dark") << "the emptied scene isn't seen";
  // The messages were raised while the search covered the menu. They must come out in the same
  // order, the second after "OK" has closed the first.
  for (const char* message : messages) {
    EXPECT_TRUE(game.Shows(message));
    game.Tap("OK");
  }
  EXPECT_TRUE(game.WaitFor([&] { return game.MenuIsFree(); }));
}

// One game goes through all cases, so each must end with a free menu or the next begins under a
// leftover popup.
TEST(LayersFlow, WhatIsWonAsABattleBeginsIsShownAfterIt) {
  // The 37 copies are the text looked for after the battle. With gold in the gift, the cards have
  // to wait until the coins have been shown.
  const auto winCards = [](int gold) {
    Session::Now()->gained.Raise(
        {.gold = gold, .cards = {{.CardId = Mine().PlayerProgress.Cards[0].CardId, .Quantity = 37}}});
  };
  const struct {
    const char* what;
    std::function<void()> win;
    const char* shown;
  } cases[] = {{"a reveal that is open", [&] { winCards(0); }, "37"},
               {"a reveal that waits for its coins", [&] { winCards(500); }, "37"},
               {"a new level", [] { Session::Now()->levelUpPending = true; }, "Continue"}};
  Game game;
  game.Start();
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    // A tenth of a second is enough for the reveal to begin but not to finish, so the battle
    // starts in the middle of it.
    c.win(), game.Run(0.1);
    GameMaster::Now()->PlayTrainer(0);
    ASSERT_TRUE(game.WaitFor([] { return !LoadingUI::Now()->Shown(); }, 20));
    game.Run(3), game.Back();
    // Asks what a touch in the middle would meet, as even an unseen popup could block the battle.
    // Null is fine: then nothing takes the touch.
    const Rect* hit = game.client.engine.interface.Hit(game.client.engine.interface.screen.size / 2);
    EXPECT_TRUE(!hit || hit->FindAbove<Canvas>()->rect.name != "Popups");
    GameMaster::Now()->GoBackToMenuScene();
    game.Run(0.1);
    EXPECT_EQ(TopAt(game, game.client.engine.interface.screen.size / 2)->name, "Dark") << "it fades in with the menu";
    EXPECT_TRUE(game.Shows(c.shown));
    game.Run(1), game.Back();
    // The back key must have closed what was won, and no lock from the interrupted reveal may
    // remain on the menu.
    EXPECT_TRUE(game.WaitFor([&] { return game.MenuIsFree(); }, 3)) << game.Screen();
  }
}

TEST(LayersFlow, NothingCoversWhatIsWonOnItsWayHome) {
  Pupil me(Tutorial::TutorialFirstMatch);
  me.FollowUntil([&] { return me.CanTap("Continue"); });
  // Taps the position so as not to wait for animations: the chest's flight to the menu is what the
  // test looks at.
  me.Tap(me.Reach("Continue"));
  const auto* menu = dynamic_cast<MainMenuUI*>(IMainMenu::Now());
  ASSERT_TRUE(me.WaitFor([&] { return menu->rect.Active(); }));
  const Ref<Rect> chest = VictoryRewardUI::Now()->chest;
  const Rect* top = TopAt(me, chest->ScreenMiddle());
  // IsBelow speaks of the tree of objects, not of what is drawn underneath: the topmost thing at
  // the chest's middle must be part of the chest.
  EXPECT_TRUE(top->IsBelow(*chest)) << top->name;
  EXPECT_FALSE(me.Seen("Skip"));
  ASSERT_TRUE(me.WaitFor([&] { return !chest->Active(); }));
  // Says looks at the present frame without waiting, so the slot must already offer the chest when
  // the flying one goes.
  EXPECT_TRUE(me.Says("Tap to open")) << "it vanishes as it lands";
}

TEST(LayersFlow, TheTeachersWordsLeaveTowersAndSkipInSight) {
  for (const Vec2 screen : {Vec2{720, 1280}, {1000, 800}, {1280, 800}}) {
    SCOPED_TRACE(std::to_string(screen.x) + " x " + std::to_string(screen.y));
    Pupil me(Tutorial::TutorialFirstMatch, {.screen = screen});
    ASSERT_TRUE(me.Shows(Localised("DefendTowers"), 20));
    me.Run(1.5);  // until the camera is there
    EXPECT_TRUE(TopAt(me, me.Place("Skip"))->IsBelow(*me.Seen("Skip")));
    const KingdomAssetTracker& land = *KingdomAssetTracker::Of(0);
    for (const auto& tower : {land.frontTower, land.backTower}) {
      // The offset lifts the point from the tower's base to where projectiles aim. The player's
      // own camera then turns it into a screen position, which depends on the window's shape.
      const Vec3 middle = tower->place.World().position + tower->GetProjectileTargetOffset();
      const Rect* top = TopAt(me, GameplayUI::Now()->OwnSeat().camera->ToScreen(middle));
      EXPECT_NE(top->FindAbove<Canvas>()->rect.name, "Tutorial");
    }
  }
}

TEST(LayersFlow, TheTeachersHintLeavesTheCardsInSight) {
  for (const Vec2 screen : {Vec2{720, 1280}, Vec2{1280, 800}}) {
    Pupil me(Tutorial::TutorialSecondMatch, {.screen = screen});
    me.fights = true;
    me.FollowUntil([&] { return me.Says(Localised("SpellsTip")); }), me.Run(0.5);
    for (const char* name : {"Card 0", "Card 1", "Card 2", "Troop 0", "Troop 1", "Troop 2", "Troop 3"}) {
      const Rect& card = *me.Seen(name);
      // Looks nine tenths of the way up, where a hint from above would first cover a card: one
      // that reaches from y 0 to 200 is checked at 180.
      const Vec2 nearTop{card.Area().Center().x, Mix(card.Area().min.y, card.Area().max.y, 0.9f)};
      EXPECT_TRUE(TopAt(me, card.ToScreen() * nearTop)->IsBelow(card)) << name;
    }
  }
}

// Whether nothing is drawn over this text, as far as its middle and 100 pixels to each side are concerned.
bool CanBeRead(Game& game, const std::string& part) {
  // Follows the order of drawing: a matching text adds three spots, and each visible image drawn
  // later removes those it covers. Images drawn earlier lie behind the text and remove nothing.
  // Exactly three must remain, so a missing text fails with 0, and one that is drawn twice in the
  // open fails with 6.
  std::vector<Vec2> free;
  for (const Canvas* canvas : game.client.engine.interface.Canvases())
    for (const DrawItem& item : canvas->Drawn())
      if (item.label && item.label->Text().find(part) != part.npos)
        for (const float aside : {-100, 0, 100}) free.push_back(item.place * item.area.Center() + Vec2{aside, 0});
      else if (item.image && item.alpha > 0)
        std::erase_if(free, [&](Vec2 spot) { return item.area.Contains(item.place.Inverse(spot)); });
  return free.size() == 3;
}

TEST(LayersFlow, NothingHidesTitlesAndContentsInAWideWindow) {
  for (const Vec2 screen : {Vec2{1280, 800}, Vec2{1024, 768}}) {
    Game game({.screen = screen});
    game.SetLevel(12);
    // Set before the start, while the record can be edited freely. The state has no wins, hence "0
    // of 7 wins" below.
    game.Record().ChallengeState = {.id = "CHALLENGE_WINTERFEAST"};
    game.Start();
    game.Tap("Challenges");
    for (const char* text : {"Winter Feast", "Next win", "0 of 7 wins"}) EXPECT_TRUE(CanBeRead(game, text)) << text;
    Session::Now()->cardReleased.Raise(CardId::Archer);
    EXPECT_TRUE(game.Shows("Found in chests")), game.Run(2);
    for (const char* text : {"A new card", "Archer", "Found in chests"}) EXPECT_TRUE(CanBeRead(game, text)) << text;
  }
}

TEST(LayersFlow, TheStartsAlertHidesNoneOfItsOwnTitle) {
  Game game;
  game.Start();
  SplashLoadingUI::Now()->ShowInitialLoad(0.5f);
  std::string notice;
  // Twelve lines make the alert tall, which is when its text or frame could run into the title.
  for (int line = 1; line <= 12; ++line) notice += "We repair the bridge.\n";
  GameMaster::Now()->ShowNativeAlert("Maintenance", notice, "OK", nullptr);
  game.Run(1);
  EXPECT_TRUE(CanBeRead(game, "Maintenance"));
}

TEST(LayersFlow, ThePlaceForACardIsAskedForInSight) {
  for (const Vec2 screen : {Vec2{720, 1280}, {768, 1024}, {1024, 768}, {1200, 800}, {1280, 800}, {1280, 720}}) {
    SCOPED_TRACE(std::to_string(screen.x) + " x " + std::to_string(screen.y));
    Game game({.screen = screen});
    game.Record().GetCardById(CardId::Boulder, true);
    game.Start();
    game.Tap("Decks");
    // Calls the button's handler directly, which leads straight to the question for a place
    // without opening the card's sheet.
    DeckBuildingUI::Now()->OnUseButtonPress(CardId::Boulder);
    game.Run(1);
    EXPECT_TRUE(game.CanTap("Cancel"));
    EXPECT_TRUE(CanBeRead(game, "Tap its place in the deck"));
    // Being visible isn't enough: a touch in the middle of each slot must reach that very slot,
    // not the prompt or a neighbour.
    for (const Ref<DeckBuildingCardUI>& slot : DeckBuildingUI::Now()->spellTabUI->deckCards) {
      const Rect* hit = game.client.engine.interface.Hit(slot->rect.ScreenMiddle());
      EXPECT_TRUE(hit && hit->FindAbove<DeckBuildingCardUI>() == slot);
    }
  }
}

}  // namespace
