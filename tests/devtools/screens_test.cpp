// The screens that only developers see, used by keys and taps.
#include "battle/coordinators/battle_setup.h"
#include "battle/presentation/battle_view.h"
#include "battle/simulation/context/deck_dealer.h"
#include "battle/simulation/context/unit_tracker.h"
#include "devtools/debug_options.h"
#include "devtools/debug_view.h"
#include "devtools/mock_gameplay_ui.h"
#include "devtools/unit_parade.h"
#include "engine/figure/animator.h"
#include "engine/window/resolution.h"
#include "shared_data/player/player.h"
#include "tests/app/offline_client.h"
#include "tests/engine/stage.h"

namespace {

// Works with anything that has an engine, Run and Frame, so both the client and the plain stage
// can use it. The frame after the release lets the screen see the key go up before the next one is
// pressed.
template <class Player>
void HoldKey(Player& player, Key key, char letter = 0, double seconds = 0.05) {
  player.engine.interface.keys.Press(key, letter), player.Run(seconds);
  player.engine.interface.keys.Release(key, letter), player.Frame();
}

// An offline client whose battles show the mock screen. The factory and both scenes must be
// registered before a test starts a battle or a replay.
struct MockScreenClient : OfflineClient {
  MockScreenClient() {
    engine.Use<BattleSetup>();
    engine.Use<UIFactory>().gameplayUI = BuildMockGameplayUI;
    AddBattleGrounds(engine);
    engine.scenes.Register(scene::TrainerBattle, BuildWithView<TrainerGameCoordinator>);
    engine.scenes.Register(scene::Replay, BuildWithView<ReplayGameCoordinator>);
  }
  // Being a static template, it gives a plain function for each coordinator, which can be
  // registered as the builder of a scene.
  template <class Coordinator>
  static void BuildWithView(Site scene) {
    BuildBattleScene<Coordinator>(scene), BuildBattleView(scene);
  }
  // The component must sit on an object that has a rectangle, since the result is dereferenced
  // unchecked.
  static Rect& RectOf(Component& component) { return *component.object.AsRect(); }
};

TEST(MockGameplayUI, PlaysTroopsAndCardsAndTellsWhoHasWon) {
  MockScreenClient client;
  GameMaster::Now()->PlayTrainer(0);
  client.Run(25);  // until the mana is full
  // The cast holds because the constructor of the client has made the mock screen the one that is
  // built.
  MockGameplayUI& screen = *static_cast<MockGameplayUI*>(IGameplayUI::Now());
  GameSimulationContext& battle = *GameCoordinator::Now()->Context();
  EXPECT_EQ(screen.manaText->Text(), "10");

  const size_t units = battle.unitTracker->activePlayerUnits[0].size();
  HoldKey(client, Key::Letter, 'Q');
  // The mana is gone as soon as the key is released, while the troop itself takes up to two
  // seconds to appear. A troop that costs 3 would leave 7.
  EXPECT_EQ(std::stoi(screen.manaText->Text()), 10 - std::stoi(screen.units[0].cost->Text()));
  client.Run(2);
  EXPECT_GT(battle.unitTracker->activePlayerUnits[0].size(), units);

  // Each case taps these cards and then the field. A second tap on a card drops the choice, and a
  // tap on another card replaces it.
  const struct {
    const char* what;
    std::vector<size_t> taps;
    bool plays;
  } cases[] = {{"no card", {}, false}, {"a card, tapped twice", {1, 1}, false}, {"another card", {0, 1}, true}};
  for (const auto& c : cases) {
    // A played card makes room for another one, so a change in the slot shows that it was played.
    // The slot is read anew for each case.
    const int card = battle.deckDealer->GetCardInSlot(0, 1);
    for (const size_t slot : c.taps) client.Tap(client.RectOf(*screen.cards[slot].button));
    client.Tap(*screen.object.FindObject("Playfield")->AsRect());
    client.Run(4);
    EXPECT_EQ(battle.deckDealer->GetCardInSlot(0, 1) != card, c.plays) << c.what;
  }

  EXPECT_FALSE(screen.errorPanel->object.Active());
  // The castle of the second player falls, so the local player, who has index 0, wins.
  battle.CastleDestroyed(1), battle.EndGameSimulation(BattleCompletedReason::GameComplete);
  client.Run(1);
  EXPECT_EQ(screen.errorText->Text(), "Game Over!!\nYou Won!");
  client.Tap(client.RectOf(*screen.errorPanel));
  client.Run(3);
  EXPECT_FALSE(GameMaster::Now()->IsInABattle());
}

TEST(DebugOptions, ShowThePlayerAndTheMatchAndChangeTheView) {
  // Asked before there is a client: the answer must be empty and not fail.
  EXPECT_EQ(DebugOptions::PlayerID(), "");
  MockScreenClient client;
  // Made in the lasting scene, so that the options survive the change to the replay.
  const Ref<DebugOptions> options = client.engine.scenes.Lasting().Make(BuildDebugOptions);
  const std::string player = client.Session().player->PublicProfileID = std::string("wren");
  client.Run(0.1);
  EXPECT_EQ(options->ids->Text(), player);
  // The test runs at 60 frames per second, and 1000 / 60 is 16.7.
  EXPECT_TRUE(options->rate->Text().ends_with(" fps  16.7 ms")) << options->rate->Text();

  // The log needs the version of the current rules and a last frame that is far enough away for
  // the replay still to run after ten seconds.
  BattleLog log;
  log.header.matchGUID = std::string("duel");
  log.header.players = std::array{client.Session().GetPlayerProfile(), client.Session().GetPlayerProfile()};
  log.rulesetId = client.Session().battleRuleset->RulesetVersion, log.lastSimulationFrame = 1000;
  GameMaster::Now()->OnReplayLogDownloaded(log, 0);
  client.Run(10);
  EXPECT_TRUE(options->ids->Text().starts_with(player + "\nduel\n")) << options->ids->Text();
  EXPECT_NE(options->ids->Text().find("ms since step"), std::string::npos) << options->ids->Text();

  // False must come first: the key then does nothing and the bars stay. Afterwards the same key
  // hides them.
  for (const bool developer : {false, true}) {
    client.engine.Use<ClientSettings>().developerKeys = developer;
    HoldKey(client, Key::Letter, 'B');
    EXPECT_EQ(GameMaster::Now()->hideHealthBars, developer);
  }

  client.Tap(options->rect);
  ASSERT_TRUE(options->choices->Active());
  // Every choice is tapped once, and the checks below look at the sum of their effects.
  for (const Ref<Button>& choice : options->choices->FindAllBelow<Button>()) client.Tap(client.RectOf(*choice));
  EXPECT_EQ(client.engine.Use<Resolution>().part, 0.5f);
  EXPECT_TRUE(client.engine.Use<DebugView>().noSkin);
  EXPECT_TRUE(client.engine.Use<DebugView>().freeCamera);
}

TEST(UnitParade, ShowsAnyNumberOfAnyUnitAndMovesThem) {
  Stage stage;
  stage.scene.Make([](Site at) { BuildUnitParade(at); });
  stage.Frame();
  // Searches again at each call, because the keys change which bodies there are.
  const auto bodies = [&] { return stage.scene.FindObject("Units")->FindAllBelow<Animator>(); };
  ASSERT_EQ(bodies().size(), 1u);
  EXPECT_EQ(bodies()[0]->object.name, "Swordsman");

  // Together the two keys lead from one swordsman to ten dragonlings.
  HoldKey(stage, Key::Right), HoldKey(stage, Key::Up);
  ASSERT_EQ(bodies().size(), 10u);
  const Ref<Animator> last = bodies().back();
  EXPECT_EQ(last->object.name, "Dragonling");

  const Vec3 start = last->place.position;
  HoldKey(stage, Key::Letter, 'W', 1);
  // Two metres in one second. The tolerance leaves room for the frame in which the key is
  // released.
  EXPECT_NEAR((last->place.position - start).Length(), 2, 0.1);
  for (const auto& [key, clip] : {std::pair('F', "Spit"), {'X', "Fall"}}) {
    // Gives the clip before it time to end, so that the state read below belongs to this key.
    stage.Run(3);
    HoldKey(stage, Key::Letter, key);
    EXPECT_EQ(last->State(), clip);
  }
  EXPECT_EQ(stage.errors, std::vector<std::string>());
}

}  // namespace
