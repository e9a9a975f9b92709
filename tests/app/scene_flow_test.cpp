/*
 * Follows the shell from the menu into a battle and back, through a battle that fails to load,
 * under an open alert and across a restart. The doubles below replace the simulation: the setup
 * records who fights, the battle loads and unloads two kingdoms, and the trackers note which
 * player they were given. Frames are run by hand between the steps, because scenes change over
 * several of them.
 */
#include "app/kingdom_loader.h"
#include "app/loading_ui.h"
#include "core/texts.h"
#include "shared_data/player/player.h"
#include "tests/app/offline_client.h"
#include "webapi/card_requests.h"

namespace {

// Battles without a simulation: only what the shell needs.
class TestSetup final : public IBattleSetup {
 public:
  // Stays at -1 until a trainer's fight is set up.
  int trainer = -1;
  std::array<PlayerProfile, 2> profiles;
  void SetupTrainerFight(const PlayerProfile& player, int index) override { profiles[0] = player, trainer = index; }
  void SetupTutorialFight(const PlayerProfile& player, int) override { profiles[0] = player; }
  void SetupReplay(const battle::BattleLog&, int) override {}
  void RelayTokenReceived(const BattleTokenPayload&) override {}
  const std::array<PlayerProfile, 2>& PlayerProfiles() const override { return profiles; }
};

class TestTracker final : public Component, public IKingdomAssetTracker {
 public:
  int player = -1;
  void Initialize(int playerIndex) override { player = playerIndex; }
};

class TestBattle final : public Component, public IGameCoordinator {
 public:
  bool kingdomsLoaded = false;
  Ref<KingdomLoader> loader;
  void StartBattle() override {}
  void KingdomsLoaded() override { kingdomsLoaded = true; }
  void LeaveBattle() override { Start(Leave()); }

 private:
  void WhenCreated() override {
    loader = object.AddComponent<KingdomLoader>();
    // The same kingdom for both players, the harder case: the two copies of its scene must be told
    // apart.
    loader->LoadKingdoms(3, 3);
  }
  // The kingdoms are unloaded first and awaited; the return to the menu follows only then, so that
  // no scene of theirs is left over.
  Routine Leave() {
    co_await loader->UnloadKingdoms();
    GameMaster::Now()->GoBackToMenuScene();
  }
};

struct BattleClient : OfflineClient {
  TestSetup setup;
  // The session has already started when these scenes are registered, which is early enough, as
  // they are built only when a battle loads. A test can pass its own battle, for instance one that
  // throws.
  explicit BattleClient(std::function<void(Site)> battle = [](Site at) { at.AddComponent<TestBattle>(); }) {
    engine.scenes.Register(scene::TrainerBattle, std::move(battle));
    engine.scenes.Register(scene::MiddleGround, [](Site) {});
    engine.scenes.Register(scene::Kingdom(3), [](Site at) { at.AddComponent<TestTracker>(); });
  }
  TestBattle* Battle() const { return static_cast<TestBattle*>(IGameCoordinator::Now()); }
};

TEST(SceneFlow, IntoATrainerBattleAndBack) {
  BattleClient client;
  GameMaster& root = *GameMaster::Now();
  // Compared after the return, to show that the battle has left no scene behind.
  const size_t scenes = client.engine.scenes.All().size();
  root.LoadBattleRelayScene(BattleKind::Relay);  // offline: a trainer of the player's tier
  EXPECT_EQ(client.setup.trainer, 0);
  EXPECT_TRUE(LoadingUI::Now()->Shown());
  EXPECT_FALSE(client.Menu()->shown);
  LoadingUI::Now()->backButtonHit = true;  // there is no search to cancel
  root.PlayTrainer(5);                     // ignored: another battle is loading
  EXPECT_EQ(client.setup.trainer, 0);

  client.Run(1.5);
  ASSERT_TRUE(client.Battle());
  EXPECT_TRUE(client.Battle()->kingdomsLoaded);
  EXPECT_TRUE(root.IsInABattle());
  EXPECT_FALSE(LoadingUI::Now()->Shown());
  EXPECT_FALSE(LoadingUI::Now()->backButtonHit) << "it would cancel the next search";
  // Both players have the same kingdom, so its scene is loaded twice.
  const auto& trackers = client.Battle()->kingdomAssetTrackers;
  // Each copy must have been given its own player, 0 or 1, and not the same one twice.
  for (int player : {0, 1}) {
    ASSERT_TRUE(trackers[size_t(player)]);
    EXPECT_EQ(static_cast<TestTracker&>(*trackers[size_t(player)]).player, player);
  }

  client.Battle()->LeaveBattle();
  client.Run(0.5);
  EXPECT_FALSE(client.Battle());
  EXPECT_TRUE(client.Menu()->shown);
  EXPECT_FALSE(root.IsInABattle());
  EXPECT_TRUE(root.ReadyToJoinBattle());
  EXPECT_EQ(client.engine.scenes.All().size(), scenes);
  root.PlayTrainer(99);  // the last trainer
  // An index past the end is limited to the last of the twelve trainers.
  EXPECT_EQ(client.setup.trainer, 11);
}

TEST(LoadingScreen, TellsWhoFightsAndWithWhichRune) {
  BattleClient client;
  LoadingUI& screen = *LoadingUI::Now();
  client.setup.profiles[1].DisplayName = "Ben", client.setup.profiles[1].VictoryPoints = 234;
  client.setup.profiles[1].ActiveDeck.RuneId = 2;
  // Levels count from zero, so this 6 must appear on the screen as Level 7.
  client.setup.profiles[1].ClanName = "Owls", client.setup.profiles[1].Level = 6;
  // The player's deck for the battle takes its rune level from the season's record of the selected
  // rune, here 3.
  client.Session().player->Season.Runes = {{.RuneId = 1, .Level = 3}}, client.Session().selectedRuneId = 1;
  screen.parts.status->SetText("left over from an online battle");
  GameMaster::Now()->PlayTrainer(0);
  EXPECT_EQ(screen.parts.status->Text(), "");
  EXPECT_EQ(client.setup.profiles[0].ActiveDeck.RuneLevel, 3);
  client.Frame();
  std::set<std::string> rival;
  for (const Ref<Label>& label : screen.parts.rival->FindAllBelow<Label>()) rival.insert(label->Text());
  for (const char* word : {"Ben", "Owls", "Level 7", "234", "Empower Warriors"})
    EXPECT_TRUE(rival.contains(word)) << word;
}

TEST(SceneFlow, AFailedBattleReturnsToTheMenuWithAMessage) {
  // The scene fails while it is being built, after the loading screen has appeared and the menu
  // has been hidden; both must be undone.
  BattleClient client([](Site) { throw std::runtime_error("no such land"); });
  // Otherwise the logged error would fail the test when the client is destroyed.
  client.errorsExpected = true;
  std::string notice;
  // Has to be kept in a variable, as the subscription ends with it.
  const Subscription subscription = client.Session().notices.Subscribe([&](const std::string& text) { notice = text; });
  GameMaster::Now()->PlayTrainer(0);
  client.Run(1.5);
  EXPECT_FALSE(LoadingUI::Now()->Shown());
  EXPECT_TRUE(client.Menu()->shown && GameMaster::Now()->ReadyToJoinBattle());
  EXPECT_EQ(notice, Localised("BattleUnreachable"));
}

TEST(SceneFlow, AnAlertStaysUntilItIsAnswered) {
  BattleClient client;
  bool answered = false;
  Session::Now()->alert(
      "Server", "No reply.", "Retry", [&] { answered = true; }, "", nullptr);
  GameMaster::Now()->PlayTrainer(0);
  client.Run(1.5);
  ASSERT_TRUE(client.Battle());
  // The alert is looked for among the lasting objects, since the battle has meanwhile replaced the
  // menu's scene.
  const Ref<Object> button = client.engine.scenes.Lasting().FindObject("Retry");
  ASSERT_TRUE(button);
  client.Tap(*button->AsRect());
  EXPECT_TRUE(answered);
}

// Counts the frames in which a scene exists without the root that its objects rely on.
class Dependent final : public Component {
 public:
  explicit Dependent(int& framesWithout) : framesWithout(framesWithout) {}
  int& framesWithout;
  // Adds one for each frame without a root.
  void EachFrame() override { framesWithout += !GameMaster::Now(); }
};

TEST(SceneFlow, ARestartKeepsThePlayer) {
  OfflineClient client;
  // There is no server, so the device switches the deck itself. The choice serves as the mark by
  // which the player is recognised after the restart.
  SwitchDeckWebRequest::Send(1, {});
  client.Frame();
  int framesWithout = 0;
  const Ref<Dependent> former = client.engine.scenes.Active().AddComponent<Dependent>(framesWithout);
  GameMaster::Now()->TryARestart();
  client.Run(0.5);
  EXPECT_FALSE(former);
  // The old scene is gone, and at no frame did its component run without a root, so the order of
  // the teardown is right.
  EXPECT_EQ(framesWithout, 0);
  ASSERT_TRUE(GameMaster::Now());
  EXPECT_EQ(client.Player().CurrentDeck, 1);
  EXPECT_TRUE(GameMaster::Now()->ReadyToJoinBattle());
}

}  // namespace
