// Two complete clients without graphics, each in its own process: they start, log in, find each other and fight a short
// battle to its end, although one loses its connection for a moment. The relay compares their states after every turn.
#include <unistd.h>

#include "app/boot.h"
#include "app/clan_connection.h"
#include "app/client_settings.h"
#include "app/game_master.h"
#include "app/game_ui.h"
#include "battle/coordinators/battle_relay_status_display.h"
#include "battle/coordinators/battle_setup.h"
#include "core/log.h"
#include "core/random.h"
#include "core/texts.h"
#include "servers/battle_relay_server.h"
#include "servers/clan_chat_server.h"
#include "servers/matchmaking.h"
#include "servers/web_server.h"
#include "tests/app/offline_client.h"
#include "tests/battle/coordinators/test_screen.h"
#include "tests/servers/relay_player.h"
#include "tests/stepped_time.h"
#include "tests/temporary_folder.h"
#include "tests/wait_for_thread.h"
#include "tests/wait_until.h"
#include "webapi/session_requests.h"
#include "webapi/web_api_request.h"

namespace {

// A complete client for the given servers, with a test menu and a test screen for its UI. The
// constructor fills in the clock, the settings and the factories before StartClient; after that,
// frames run only inside RunUntil, so between two calls the client stands still.
class OnlineClient {
 public:
  explicit OnlineClient(const ServerSettings& servers) {
    engine.clock.realSource = SecondsSinceStart;
    ClientSettings& settings = engine.Use<ClientSettings>();
    settings.servers = servers;
    settings.dataFolder = folder.path;
    UIFactory& factory = engine.Use<UIFactory>();
    factory.mainMenuUI = [](Site at) -> Ref<IGameUI> {
      return at.Add<Canvas>("Canvas", {}, Vec2{720, 1280}).AddComponent<OfflineClient::TestMenu>();
    };
    factory.gameplayUI = BuildTestScreen;
    // The builder keeps `this`, so a client must stay where it was made. Each opening of the scene
    // also replaces `status`, which therefore shows the latest battle.
    engine.scenes.Register(scene::RelayBattle, [this](Site at) {
      at.AddComponent<BattleRelayGameCoordinator>();
      status = BuildBattleRelayStatus(at);
    });
    engine.Use<BattleSetup>();
    StartClient(engine);
  }

  // Runs frames until done() holds and tells whether it did within the given seconds. As done() is
  // asked again and again, callers can also let the servers work in it, which keeps client and
  // servers in step on one thread.
  bool RunUntil(const std::function<bool()>& done, double seconds = LongEnough) {
    double before = SecondsSinceStart();
    const auto frame = [&] {
      const double now = SecondsSinceStart();
      // exchange() hands over the time of the previous frame and stores this one: after 2.00, a
      // frame at 2.02 lasts 0.02. Time spent between two calls of RunUntil is not made up.
      engine.Frame(now - std::exchange(before, now));
      if (Battle()) WaitForNetworkThread(engine);
    };
    return WaitUntil(done, seconds, frame, 0.001);
  }
  // Null while there is no battle. The cast is unchecked, so only relay battles may be opened in
  // this client.
  BattleRelayGameCoordinator* Battle() const {
    return static_cast<BattleRelayGameCoordinator*>(IGameCoordinator::Now());
  }

  // Declared before the engine and so destroyed after it, as the engine's parts may still use the
  // folder at their end.
  const TemporaryFolder folder;
  Engine engine;
  Ref<BattleRelayStatusDisplay> status;
};

// The servers that clients need for a battle.
class Online : public testing::Test {
 protected:
  Online() {
    engine.clock.realSource = SecondsSinceStart;
    Introduce(realm, relay);
  }
  SteppedTime time{0.02};
  Engine engine;
  RealmState realm;
  WebServer web{engine, realm};
  BattleRelayServer relay{engine};
};

// Whenever the player cancels, the menu returns, and the server drops the search.
TEST_F(Online, ASearchCanBeCancelledAtAnyTime) {
  OnlineClient client(web.Settings());
  bool answers = true;
  const auto run = [&](const std::function<bool()>& done) {
    const auto serve = [&] {
      engine.Frame(0.001);
      // Requests stay unanswered while this is false, which holds the client at the step that
      // waits for the web server.
      if (answers) web.Process();
      relay.Process();
    };
    return client.RunUntil([&] { return serve(), done(); });
  };
  const auto inMenu = [&] { return GameMaster::Now() && GameMaster::Now()->ReadyToJoinBattle() && !client.Battle(); };
  ASSERT_TRUE(run(inMenu));
  const struct {
    const char* what;
    CoordinatorState state;
    int refusals;
  } cases[] = {{"before the server has answered", CoordinatorState::GettingTokenFromWeb, 0},
               {"while there is no opponent", CoordinatorState::WaitingForOpponent, 0},
               {"after the server has refused", CoordinatorState::WaitingForOpponent, 1}};
  for (const auto& c : cases) {
    // The count limits the refusals: with 1, the first cancelbattle gets a 404; with 0, none does.
    web.ReplaceAnswers("cancelbattle", {.status = 404}, c.refusals);
    answers = c.state != CoordinatorState::GettingTokenFromWeb;
    GameMaster::Now()->LoadBattleRelayScene(BattleKind::Relay);
    ASSERT_TRUE(run([&] { return client.Battle() && client.Battle()->State() == c.state; })) << c.what;
    const char* text = c.state == CoordinatorState::WaitingForOpponent ? "Waiting for Opponent" : "Starting Up";
    EXPECT_TRUE(run([&] { return client.status->connectionStatusValueText->Text() == Localised(text); })) << c.what;
    EXPECT_TRUE(client.status->disablerObject->Active()) << c.what;
    answers = true;
    // One attempt for each refusal and one that succeeds.
    for (int i = 0; i <= c.refusals; ++i) {
      client.Battle()->CancelMatchmaking();
      // An attempt ends either with the menu or, after a refusal, with a battle that is no longer
      // cancelling and can be cancelled again.
      EXPECT_TRUE(run([&] { return client.Battle() ? !client.Battle()->IsCancelling() : inMenu(); })) << c.what;
    }
    EXPECT_TRUE(inMenu()) << c.what;
    EXPECT_TRUE(run([&] { return realm.matches.empty(); })) << c.what;
  }
}

TEST_F(Online, ARefusedBattleIsReportedOnce) {
  for (const bool early : {true, false}) {  // before the battle's scene is loaded, or after
    OnlineClient client(web.Settings());
    bool answers = true;
    const auto run = [&](const std::function<bool()>& done) {
      return client.RunUntil([&] { return engine.Frame(0.001), answers ? web.Process() : void(), done(); });
    };
    const auto inMenu = [&] { return GameMaster::Now() && GameMaster::Now()->ReadyToJoinBattle() && !client.Battle(); };
    ASSERT_TRUE(run(inMenu));
    int messages = 0;
    // A refusal could reach the player as an alert or as a notice; both are counted, so reporting
    // it in both ways gives 2 and fails.
    Session::Now()->alert = [&](const auto&...) { ++messages; };
    const Subscription subscription = Session::Now()->notices.Subscribe([&](const auto&) { ++messages; });
    web.ReplaceAnswers("joinbattle", {.status = 403});
    // An immediate answer can overtake the loading of the scene. Otherwise the answer is held back
    // until Battle() exists.
    answers = early;
    GameMaster::Now()->LoadBattleRelayScene(BattleKind::Relay);
    ASSERT_TRUE(run([&] { return early || client.Battle(); }));
    answers = true;
    EXPECT_TRUE(run([&] { return messages > 0 && inMenu(); })) << early;
    EXPECT_EQ(messages, 1) << early;
  }
}

// The client was killed during the battle, and returns when it has just ended.
TEST_F(Online, APlayerWhoReturnsTooLateLearnsThatTheBattleIsOver) {
  // With no overtime and a limit derived from LastTurn, the battle is over when the relay player
  // below has played its turns.
  realm.battle.MatchRuleset.TimeLimit = LastTurn * 400, realm.battle.MatchRuleset.OvertimeTimeLimit = 0;
  OnlineClient client(web.Settings());
  const auto serve = [&] { engine.Frame(0.001), web.Process(), relay.Process(); };
  const auto run = [&](const std::function<bool()>& done) { return client.RunUntil([&] { return serve(), done(); }); };
  const auto inMenu = [&] { return GameMaster::Now() && GameMaster::Now()->ReadyToJoinBattle() && !client.Battle(); };
  ASSERT_TRUE(run(inMenu));
  Session& session = *Session::Now();
  Account &own = *realm.Find(session.player->PublicProfileID), &other = realm.Add(realm.NewPlayer());
  other.bot = true;
  own.matchGUID = "duel";
  const Match& match = realm.matches["duel"] = {.bracket = "ranked", .players = {&own, &other}};
  const BattleTokenPayload token{.battleToken = realm.relayToken(own, match, "duel")};
  // Plays the client's part up to the end, under the same token and secret that are stored for the
  // client afterwards.
  RelayPlayer killed(token.battleToken, own.player->PublicProfileID, "secret");
  ASSERT_TRUE(killed.Plays([&] { return serve(), killed.awarded; }));
  session.TheStore().Set("CurrentBattle", token.battleToken), session.TheStore().Set("CurrentBattleSecret", "secret");

  std::vector<std::string> messages;
  const Subscription subscription =
      session.notices.Subscribe([&](const std::string& text) { messages.push_back(text); });
  GameMaster::Now()->LoadBattleRelayScene(BattleKind::Relay, &token);
  EXPECT_TRUE(run([&] { return !messages.empty() && inMenu(); }));
  EXPECT_EQ(messages, std::vector{Localised("Match Over")});
  // The client saw no turn of the battle, yet its record must include the game that the server has
  // counted.
  EXPECT_EQ(session.player->Stats.TotalGames, 1);
}

TEST_F(Online, ClanChatIsLoadedAndAnOfferCanBeWithdrawn) {
  ClanChatServer chat(engine, realm);
  OnlineClient client(web.Settings());
  const auto run = [&](const std::function<bool()>& done) {
    return client.RunUntil([&] { return engine.Frame(0.001), web.Process(), chat.Process(), done(); });
  };
  ASSERT_TRUE(run([] { return GameMaster::Now() && GameMaster::Now()->ReadyToJoinBattle(); }));
  Session& session = *Session::Now();
  ClanConnection& line = *ClanConnection::Now();
  Account& account = *realm.Find(session.player->PublicProfileID);
  // The clan is set up on the server's account only. The client learns of it from the copy passed
  // to RefreshRemotePlayer, which starts the loading of the chat.
  account.player->ClanID = realm.clans["owls"].id = "owls";
  realm.clans["owls"].Members[account.player->PublicProfileID] = ClanRank::Leader;
  const auto say = [&](const std::string& text) {
    chat.Act(account, {.messageType = ClanMessageType::Chat, .MessageText = text});
  };
  for (int i = 0; i < 40; ++i) say(std::to_string(i));
  int news = 0;
  const Subscription subscription = session.clanMessageArrived.Subscribe([&](const auto&) { ++news; });
  const auto& talk = session.clanTalk.GetMessageHistory();
  const auto complete = [&] { return session.readyForNewMessages; };

  session.RefreshRemotePlayer(std::make_shared<Player>(*account.player));
  ASSERT_TRUE(run(complete));
  // The 40 messages are "0" to "39" and the first load brings the latest 30, so the oldest is
  // "10"; the second load adds the other ten in front.
  EXPECT_EQ(talk.front().MessageText, "10");
  EXPECT_TRUE(line.GetOldClanMessages());
  EXPECT_FALSE(line.GetOldClanMessages()) << "already requested";
  ASSERT_TRUE(run(complete));
  EXPECT_EQ(talk.front().MessageText, "0");
  // Loaded history must not count as news; the next message, which arrives live, must.
  EXPECT_EQ(news, 0);
  say("new");
  EXPECT_TRUE(run([&] { return news == 1; }));
  EXPECT_EQ(talk.back().MessageText, "new");

  const auto& offers = chat.rooms["owls"].offers;
  line.CreateFriendlyBattle("{}");
  ASSERT_TRUE(run([&] { return !session.friendlyOffers.empty(); }));
  EXPECT_TRUE(session.waitingForFriendlyBattle);
  line.CancelFriendlyBattle();
  EXPECT_FALSE(session.waitingForFriendlyBattle);
  EXPECT_TRUE(run([&] { return offers.empty(); }));

  // Withdrawn before the server has answered.
  line.CreateFriendlyBattle("{}"), line.CancelFriendlyBattle();
  // An empty queue means that both requests have been handled, so an offer could no longer appear
  // after the check.
  EXPECT_TRUE(run([] { return QueuedWebAPIRequest::queuedRequests.empty(); }));
  EXPECT_TRUE(offers.empty());
}

constexpr size_t TooManyEmotes = 50;  // within one moment; most of them are not passed on

// Plays one client from login until it is back in the menu. It runs in its own process, where a
// failed EXPECT would not reach the test, so each stage that times out returns false.
bool FightsABattle(const ServerSettings& servers) {
  OnlineClient client(servers);
  const auto session = [] { return Session::Now(); };
  if (!client.RunUntil([&] { return session() && session()->player; })) return false;
  SetPlayerNameWebRequest::Send("Wren " + std::to_string(getpid()), {});
  if (!client.RunUntil([] { return GameMaster::Now() && GameMaster::Now()->ReadyToJoinBattle() && IMainMenu::Now(); }))
    return false;
  GameMaster::Now()->LoadBattleRelayScene(BattleKind::Relay);
  const auto battling = [&] { return client.Battle() && client.Battle()->State() == CoordinatorState::Battling; };
  if (!client.RunUntil(battling)) return false;
  // The process number gives the two clients different random orders, as it gave them different
  // names.
  Random chance{uint64_t(getpid())};
  auto* screen = static_cast<TestScreen*>(IGameplayUI::Now());
  for (size_t i = 0; i < TooManyEmotes; ++i) client.Battle()->Context()->networkMessenger->SendEmoteMessage(0, 3);
  const auto playing = [&] {
    if (screen->forwarder && chance.Chance(0.01f)) screen->forwarder->PlayerActionSpawnUnit(chance.Whole(0, 4));
    return screen->ended;
  };
  if (!client.RunUntil(playing) || !screen->gatesOpened) return false;
  client.Battle()->LeaveBattle();
  return client.RunUntil([&] { return !client.Battle() && GameMaster::Now()->ReadyToJoinBattle(); });
}

TEST_F(Online, TwoClientsFightTheSameBattle) {
  const size_t limit = realm.battleText.text.find("\"TimeLimit\":");
  ASSERT_NE(limit, std::string::npos);
  // Replaces what stands between the key and the next comma. The quote in front of TimeLimit keeps
  // a key such as OvertimeTimeLimit from matching. The text and the parsed rules are separate
  // copies, so both must get the same limit.
  realm.battleText.text.replace(limit, realm.battleText.text.find(',', limit) - limit, "\"TimeLimit\":30000");
  realm.battle.MatchRuleset.TimeLimit = 30000;
  const ServerSettings servers = web.Settings();
  bool cut = false;
  const auto serve = [&] {
    engine.Frame(0.001);
    web.Process(), relay.Process();
    // Tried in each round from turn 20 on, until DropConnection reports success; then `cut`
    // prevents a second loss.
    if (!cut && !realm.matches.empty() && relay.OutcomeOf(realm.matches.begin()->first).turns >= 20)
      cut = relay.DropConnection(realm.matches.begin()->first, 0);
  };
  EXPECT_TRUE(time.RunTwo([&] { return FightsABattle(servers); }, serve));
  EXPECT_TRUE(cut);
  ASSERT_EQ(realm.matches.size(), 1u);
  const auto outcome = relay.OutcomeOf(realm.matches.begin()->first);
  EXPECT_TRUE(outcome.over);
  EXPECT_GT(outcome.hashesCompared, 50);  // a battle that one side leads at the limit has no overtime
  EXPECT_EQ(outcome.hashesDifferent, 0);

  // Replays include connection losses and emotes.
  const battle::BattleLog& log = realm.battleLogs.back();
  std::vector<std::pair<int, bool>> lines;
  for (const auto& event : log.playerConnectionEvents) lines.emplace_back(event.playerIndex, event.disconnect);
  EXPECT_EQ(lines, (std::vector<std::pair<int, bool>>{{0, true}, {0, false}}));
  EXPECT_GE(log.playerEmoteEvents.size(), 2u);
  // The two clients send 100 emotes in all; fewer than 50 in the log shows that most were held
  // back.
  EXPECT_LT(log.playerEmoteEvents.size(), TooManyEmotes);
}

}  // namespace
