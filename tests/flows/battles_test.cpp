// Online battles: the search, the result, and a line that fails on the way.
#include "app/battles.h"

#include "app/client_settings.h"
#include "app/loading_ui.h"
#include "battle/coordinators/battle_relay_game_coordinator.h"
#include "battle/simulation/context/mana_manager.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/unit.h"
#include "catalogue/cards.h"
#include "catalogue/runes.h"
#include "catalogue/units.h"
#include "core/format.h"
#include "programs/walk/services_double.h"
#include "replies/battle_payloads.h"
#include "shared_data/rules/find.h"
#include "tests/battle/presentation/senses.h"
#include "tests/flows/game.h"
#include "tests/servers/relay_player.h"
#include "ui/battle/end_game_ui.h"
#include "ui/battle/gameplay_ui.h"
#include "ui/battle/mana_bar.h"
#include "ui/battle/rune_activation_ui.h"
#include "ui/kit/words.h"
#include "webapi/session_requests.h"
#include "webapi/web_api_request.h"

namespace {

// There is no coordinator outside a battle, so a missing one counts as not searching.
bool Searches() {
  const IGameCoordinator* battle = IGameCoordinator::Now();
  return battle && battle->State() == CoordinatorState::WaitingForOpponent;
}

// Then only people can be opponents.
void SendTownsfolkAway(Game& game) {
  for (const auto& [id, account] : game.realm.state.accounts) account->bot = false;
}

// Ben is a person, too, but has only a line to the relay, and his troops stay at home.
std::unique_ptr<RelayPlayer> LetBenSearch(Game& game) {
  SendTownsfolkAway(game);
  Account& account = game.AddPerson("Ben");
  // Ben joins by a web call as a client would, and the token in the reply lets him connect to the
  // relay.
  const std::string reply = game.Call(account, "player/$/joinbattle/0").body;
  auto ben = std::make_unique<RelayPlayer>(Read<BattleTokenPayload>(reply)->battleToken,
                                           account.player->PublicProfileID, "secret");
  // The function that was set before is kept and called first, then Ben gets his turn. The lambda
  // holds only a reference to him, so the caller must keep the returned player for as long as the
  // game runs frames.
  game.afterFrame = [&ben = *ben, serve = game.afterFrame] { serve(), ben.engine.Frame(0), ben.Process(); };
  return ben;
}

// The sides are indexed by the flag itself: 1 is the player's own side and 0 the opponent's.
int ShieldsShown(bool own) {
  const auto& shields = GameplayUI::Now()->parts.endGame->sides[own].shields;
  return int(std::ranges::count_if(shields, [](const Ref<Rect>& shield) { return shield->Active(); }));
}

TEST(BattleFlow, TheResultIsShownAndCounted) {
  Game game;
  const Clan& clan = game.PutInClan();
  game.ChangeRules(
      [](MetaRuleset& rules) { rules.askReviewRuleset = ReviewAskCriteriaRules{.MinimumWinsSession = 1}; });
  game.client.engine.Use<Services>().store = std::make_unique<TestStore>();
  game.Record().Stats.Wins = game.Record().Stats.TotalGames = 20;
  game.Start();
  // The reward comes eight seconds late. The result must be on the screen before it, together with
  // the notice about the connection.
  game.Delay("getmatchreward", 8);
  Senses& senses = game.client.engine.Use<Senses>();
  for (const auto& [ending, word] : {std::pair{Ending::Draw, "Draw"}, {Ending::Victory, "Victory"}}) {
    game.Tap("Battle");
    game.WaitForBattle();
    BattleRelayGameCoordinator::Now()->CommandForwarder()->PlayerActionSpawnUnit(0);
    game.Run(4);
    // Forgets what was seen so far, so that a cheer found below belongs to the end of the battle.
    senses.Forget();
    game.EndBattle(ending);
    EXPECT_TRUE(game.Says(word)) << game.Screen();
    EXPECT_TRUE(game.Said(kit::Wording().connectionLost)) << "the result is late";
    game.Lose("joinbattle"), game.Lose("getmatchreward");
    // The player can have either seat, so the index is taken from the connector. Cheering troops
    // of the opponent must not count.
    const int own = BattleRelayGameCoordinator::Now()->Connector().localPlayerIndex();
    const bool cheer = std::ranges::any_of(senses.lately.clips, [&](const auto& clip) {
      return clip.first == "Cheer" && clip.second && clip.second->playerIndex() == own;
    });
    EXPECT_EQ(cheer, ending == Ending::Victory) << senses.lately;
    if (ending == Ending::Victory) game.Tap("Continue"), game.Tap("No, thanks");
    game.CloseAll();
    EXPECT_EQ(game.Said(Localised("RateAppTitle")), ending == Ending::Victory) << "only winners are asked to rate";
  }
  const PlayerStats& stats = Mine().Stats;
  // Twenty wins were entered at the start, and the victory adds one. The draw counts only as a
  // draw, even though replies were delayed and lost on the way.
  EXPECT_EQ((std::array{stats.Wins, stats.Losses, stats.Draws}), (std::array{21, 0, 1}));
  EXPECT_EQ(Mine().PlayerProgress.VictoryPoints, game.Record().PlayerProgress.VictoryPoints);
  EXPECT_GT(clan.Score, 0);
  EXPECT_EQ(clan.Score, Mine().PlayerProgress.VictoryPoints) << "the others have no points";
}

TEST(BattleFlow, ASearchWidensStartsAgainAndIsCancelled) {
  Game game;
  game.Start();
  SendTownsfolkAway(game);
  const auto& matches = game.realm.state.matches;
  game.Tap("Battle");
  ASSERT_TRUE(game.PassUntil(Searches, 5));

  // An opponent who never connects is replaced.
  const std::string first = game.Me().matchGUID;
  // Ben joins by a web call but never connects to the relay. The match must be given up, and the
  // player must be waiting in a new one.
  game.Call(game.AddPerson("Ben"), "player/$/joinbattle/0");
  game.Pass(12);
  EXPECT_FALSE(matches.contains(first));
  EXPECT_TRUE(game.realm.relay.OutcomeOf(game.Me().matchGUID).present[0]);

  // The server has forgotten the search.
  game.realm.state.matches.clear();
  // Two things must come together: the server knows a match again, and the client is searching
  // again.
  ASSERT_TRUE(game.PassUntil([&] { return !matches.empty() && Searches(); }, 45));
  EXPECT_EQ(game.Calls("joinbattle"), 2);
  EXPECT_GT(game.Calls("2"), 0) << "the second range";

  // If the reply is lost, the button comes back, and works.
  game.Lose("cancelbattle");
  // The reply to the first tap never comes. After 21 seconds the button must react again, and the
  // second tap ends the search.
  game.Tap("Cancel");
  game.Pass(21);
  game.Tap("Cancel");
  EXPECT_TRUE(game.WaitFor([&] { return game.MenuIsFree(); })) << game.Screen();
  EXPECT_TRUE(matches.empty());
}

// The moments lie before and after the client asks the server for a match. Each round must end in
// a free menu and without a match on the server.
TEST(BattleFlow, TheBackKeyCancelsASearchThatHasJustBegun) {
  Game game;
  game.Start();
  for (const double after : {0.0, 0.3, 0.8, 1.1}) {
    game.Tap(game.Reach("Battle", "Row"));
    game.Run(after), game.PressKey(Key::Back);
    EXPECT_TRUE(game.WaitFor([&] { return game.MenuIsFree(); })) << after << game.Screen();
    EXPECT_TRUE(game.realm.state.matches.empty()) << after;
    // Up to half a second after the tap, the request must not have been sent at all. Later it may
    // have been, and the search is then cancelled on the server.
    EXPECT_TRUE(after > 0.5 || game.Calls("joinbattle") == 0) << "a waiting opponent would have been found";
  }
}

TEST(BattleFlow, ACancelledSearchDoesNotDisturbTheNext) {
  Game game;
  game.Start();
  for (const bool lost : {false, true}) {
    // The answer to the first search comes six seconds late in one round and gets lost in the
    // other, while the second search is already under way.
    lost ? game.Lose("joinbattle") : game.Delay("joinbattle", 6);
    for (const char* thing : {"Battle", "Cancel", "Battle"}) game.Tap(thing);
    // The id of the match is read again at each check, since the second search may bring another
    // one.
    ASSERT_TRUE(game.PassUntil([&] { return game.realm.state.hasBegun(game.Me().matchGUID); }, 25)) << game.Screen();
    game.EndBattle(Ending::Draw);
    EXPECT_FALSE(game.Said(kit::Wording().connectionLost)) << "the result is late";
    game.CloseAll();
  }
}

TEST(BattleFlow, ADeviceWithoutItsSecretAsksLessAndLess) {
  Game game;
  game.Start();
  for (const char* expected : {"connection must have closed", "rejects the match token"}) game.Forgive(expected);
  game.Tap("Battle");
  game.WaitForBattle();
  // Without the secret, the relay refuses the device after the restart, although the server still
  // has the match. The client can then only ask again and again.
  game.client.engine.Use<ClientSettings>().Store().Remove("CurrentBattleSecret");
  game.Restart();
  game.CloseAll();
  const int before = game.Calls("joinbattle");
  game.Tap("Battle");
  game.Pass(30);
  // Between three and nine calls in thirty seconds: the client keeps trying, but not in every
  // second or frame.
  EXPECT_GT(game.Calls("joinbattle"), before + 2) << game.Screen();
  EXPECT_LT(game.Calls("joinbattle"), before + 10);
  game.Tap("Cancel");
  EXPECT_TRUE(game.WaitFor([&] { return game.MenuIsFree(); })) << game.Screen();
}

TEST(BattleFlow, NoAlertCoversABattleThatGoesOn) {
  Game game;
  game.Start();
  for (const char* expected : {"connection must have closed", "ping"}) game.Forgive(expected);
  game.Tap("Battle");
  game.WaitForBattle();
  // The condition has an effect: each check cuts the line again, until the client has noticed and
  // is reconnecting.
  const auto isCutOff = [&] {
    game.realm.relay.DropConnection(game.Me().matchGUID, 0);
    return IGameCoordinator::Now()->State() == CoordinatorState::ReconnectingToRelay;
  };
  ASSERT_TRUE(game.WaitFor(isCutOff));
  // The failed ping raises an alert while the line is down. It must be gone once the battle goes
  // on, or it would cover the troops and keep later alerts away.
  game.Fail("ping");
  ServerPingWebRequest::Send();
  ASSERT_TRUE(game.Shows("Cannot reach"));
  game.WaitForBattle();
  game.Run(1);
  // Counts the turns that the relay has given out and the client has not yet played. The id of the
  // match is fixed here, while the simulation is looked up at each call.
  const auto turnsBehind = [&, match = IGameCoordinator::Now()->MatchGUID()] {
    const ISimulationManager& driver = *BattleRelayGameCoordinator::Now()->Context()->simulationManager;
    return game.realm.relay.OutcomeOf(match).turns - driver.LockStepTurnID;
  };
  const int usual = turnsBehind();
  // Only the servers run for four seconds, so turns pile up. The client then has ten seconds to
  // come within one turn of its usual distance.
  game.RunServers(4);
  EXPECT_GT(turnsBehind(), usual + 5);
  EXPECT_TRUE(game.WaitFor([&] { return turnsBehind() <= usual + 1; }, 10)) << turnsBehind();
  EXPECT_TRUE(game.CanTap("Troop 0")) << game.Screen();
  EXPECT_FALSE(WebAPIRequest::HasAlerted()) << "the next one could not be shown";
}

TEST(BattleFlow, TroopsWalkEvenlyAndSoonCatchUpAfterALateTurn) {
  Game game;
  game.Start();
  const auto ben = LetBenSearch(game);
  game.Tap("Battle");
  game.WaitForBattle();
  BattleRelayGameCoordinator& battle = *BattleRelayGameCoordinator::Now();
  const auto& units = battle.Context()->unitTracker->activePlayerUnits[size_t(battle.Connector().localPlayerIndex())];
  const size_t buildings = units.size();
  battle.CommandForwarder()->PlayerActionSpawnUnit(0);
  // The newest unit is at the back of the list. It is the troop as soon as the list is longer than
  // it was with the buildings alone.
  ASSERT_TRUE(game.WaitFor([&] { return units.size() > buildings; }));
  game.Run(2);
  std::vector<float> ways;  // from one frame to the next
  // Measures the way the troop is drawn to walk in each of thirty frames. These are the positions
  // between two simulation steps, as the player sees them.
  const auto walk = [&] {
    ways.clear();
    for (int i = 0; i < 30; ++i) {
      const Vec3 from = battle.GetInterpolatedUnitPosition(*units.back());
      game.Run(game.step);
      ways.push_back((battle.GetInterpolatedUnitPosition(*units.back()) - from).Length());
    }
  };
  walk();
  const float usual = ways[0];
  // No frame may differ from the first by more than a tenth, or the troop would be seen to
  // stutter.
  for (const float way : ways) EXPECT_NEAR(way, usual, usual / 10);

  // However late a turn is, the battle soon runs on time again, or cards would come later than usual.
  const auto behind = [&] {
    // How many simulation frames the battle is behind the clock. The value includes the time
    // before the battle, so only its change means something.
    const double frames = SecondsSinceStart() * battle::GameConstants::GameFramesPerSecond;
    return frames - double(battle.Context()->lockstepSimulation->SimulationFrame());
  };
  const double before = behind();
  for (const double late : {0.9, 3.0}) {
    // A turn of a billion milliseconds stops the relay in effect. The old pace is kept and put
    // back after the delay.
    const double pace = std::exchange(game.realm.relay.turnMilliseconds, 1e9);
    game.Run(late);
    game.realm.relay.turnMilliseconds = pace;
    walk();
    // A delay of 0.9 seconds must pass without a jump. After three seconds, the troop has to make
    // up for it, with at least one step over four times the usual length.
    EXPECT_EQ(std::ranges::max(ways) > 4 * usual, late > 1) << late;
    EXPECT_LT(behind(), before + 6) << late;
  }
}

TEST(BattleFlow, ABattleThatWasGivenUpIsCounted) {
  Game game;
  game.Start();
  game.Forgive("connection must have closed");
  game.Tap("Battle");
  game.WaitForBattle();
  // Cuts the line at every check, so that no attempt to reconnect can last. It is fulfilled when
  // the client has given up and left the battle.
  const auto cutOff = [&] { return game.realm.relay.DropConnection(game.Me().matchGUID, 0), !IGameCoordinator::Now(); };
  ASSERT_TRUE(game.PassUntil(cutOff, 60));
  EXPECT_TRUE(game.Shows(Localised("BattleLineLost")));
  game.Pass(5);
  // The battle is decided on the server alone, after the client has left it.
  game.DecideBattle(Ending::Victory);
  game.Pass(35);  // a ping, and the call that follows it
  EXPECT_EQ(Mine().Stats.Wins, 1);
  // Compares everything in the two records, not only the win: the client must have fetched the
  // whole new state.
  EXPECT_EQ(WriteJson(Mine()), WriteJson(game.Record()));
}

// The client is stopped until the battle has been decided, so its simulation never reaches the end.
TEST(BattleFlow, TheServerTellsHowAMissedBattleEnded) {
  Game game;
  game.Start();
  game.Forgive("No incoming message from relay server"), game.Forgive("connection must have closed");
  // The numbers are the shields shown for the player and for the opponent. Defeat must stay the
  // last case, because its screen is left open for the steps after the loop.
  const struct {
    Ending ending;
    const char* word;
    int own, other;
  } cases[] = {{Ending::Victory, "Victory", 3, 0}, {Ending::Draw, "Draw", 3, 3}, {Ending::Defeat, "Defeat", 0, 3}};
  game.SetLevel(game.realm.state.challenges.MinPlayerLevel + 1);
  game.Record().ChallengeState = {.id = "CHALLENGE_WINTERFEAST"};  // no victory points give the result away
  game.Sync(), game.CloseAll();
  for (const auto& c : cases) {
    game.Tap("Challenges"), game.Tap("Challenge battle");
    game.WaitForBattle();
    // The servers play ten seconds without the client, decide the battle, and only then does the
    // client come back from its suspension.
    game.RunServers(10);
    game.DecideBattle(c.ending);
    game.Suspend(45);
    ASSERT_TRUE(game.PassUntil([&] { return game.CanTap("Continue"); }, 20)) << game.Screen();
    EXPECT_TRUE(game.Says(c.word)) << game.Screen();
    // Twenty simulation frames make a second, so 200 frames are shown as 00:10. The fixed minutes
    // hold as long as the battle is shorter than one minute.
    EXPECT_TRUE(game.Says(Format("00:{0:00}", game.realm.state.battleLogs.back().lastSimulationFrame / 20)));
    EXPECT_EQ(std::pair(ShieldsShown(true), ShieldsShown(false)), std::pair(c.own, c.other));
    if (c.ending != Ending::Defeat) game.CloseAll();
  }
  for (const char* thing : {"Train", "OK", "Battle"}) game.Tap(thing);  // as advised, with a rune
  EXPECT_TRUE(game.PassUntil([] { return Session::Now()->battle.kind == BattleKind::Trainer; }, 20)) << game.Screen();
  const ChallengeState& run = game.Record().ChallengeState;
  EXPECT_EQ(std::pair(run.Wins, run.Losses), std::pair(1, 1)) << "a draw counts for neither";
}

TEST(BattleFlow, TwoPlayersSeeAndMissEachOther) {
  Game game;
  game.Start();
  const std::unique_ptr<RelayPlayer> opponent = LetBenSearch(game);
  RelayPlayer& ben = *opponent;
  game.Tap("Battle");
  const auto prepares = [] {
    return IGameCoordinator::Now() && IGameCoordinator::Now()->State() == CoordinatorState::PreparingForBattle;
  };
  EXPECT_TRUE(game.PassUntil([&] { return prepares() && game.Says("Ben"); }, 30)) << game.Screen();
  const auto rival = LoadingUI::Now()->parts.rival->FindAllBelow<Label>();
  EXPECT_TRUE(std::ranges::any_of(rival, [](const Ref<Label>& label) { return label->Text() == "Ben"; }));
  game.WaitForBattle();
  EXPECT_TRUE(game.Said(Localised("Get Ready")));
  // Emotes in both directions: Ben's must appear and go away again, and the player's must reach
  // Ben. It is used once during the battle and once after its end.
  const auto greet = [&] {
    ben.connector.SendEmoteMessage(0, 3);
    EXPECT_TRUE(game.WaitFor([&] { return game.Seen("Emote"); }));
    EXPECT_TRUE(game.WaitFor([&] { return !game.Seen("Emote"); }));
    ben.heard = "";
    game.Tap("Show emotes"), game.Tap("Emote 5");
    EXPECT_TRUE(game.WaitFor([&] { return ben.heard == "5 "; })) << ben.heard;
  };
  greet();

  ben.connector.DisconnectFromBattleRelay();
  EXPECT_TRUE(game.Shows(Localised("OpponentDisconnected")));
  ben.Connect();
  EXPECT_TRUE(game.Shows(Localised("OpponentReconnected")));
  EXPECT_TRUE(game.WaitFor([&] { return !game.Says(Localised("OpponentReconnected")); }));

  // A card that was lost with the player's own line gives its mana back.
  game.Forgive("connection must have closed");
  game.Forgive("NotifyPlayersOfConfirmationCalled");  // a datagram may overtake the message that the battle goes on
  const auto& mana = *BattleRelayGameCoordinator::Now()->Context()->manaManager;
  const int own = BattleRelayGameCoordinator::Now()->Connector().localPlayerIndex();
  // Enters three mana as spent though no card was sent, as if the card had been lost with the
  // line. After the reconnection, the pending amount must be back at zero.
  BattleRelayGameCoordinator::Now()->Context()->manaManager->RecordPendingSpentMana(own, 3, 9999);
  ASSERT_TRUE(game.realm.relay.DropConnection(game.Me().matchGUID, own));
  EXPECT_TRUE(game.Shows(Localised("Rejoining")));
  EXPECT_TRUE(game.WaitFor([&] { return mana.playerSpentMana(own) == 0; }));
  game.WaitForBattle();

  // Without new turns the screen must say that the connection is lost, although the line itself is
  // still open. The message goes when the turns come again.
  const double pace = std::exchange(game.realm.relay.turnMilliseconds, 1e9);
  EXPECT_TRUE(game.Shows(kit::Wording().connectionLost));
  game.realm.relay.turnMilliseconds = pace;
  EXPECT_TRUE(game.WaitFor([&] { return !game.Says(kit::Wording().connectionLost); }));

  game.EndBattle(Ending::Draw);
  // A single call, however many times the line was cut before.
  EXPECT_EQ(game.Calls("battleexperience"), 1);
  EXPECT_TRUE(game.PassUntil([&] { return ben.awarded; }, 20));
  greet();
  ben.connector.DisconnectFromBattleRelay();
  game.Run(2);
  EXPECT_FALSE(game.Says(Localised("OpponentDisconnected"))) << "after the end, anyone may leave";
}

TEST(BattleFlow, ARuneThatCannotBeUsedSaysWhyOnce) {
  Game game;
  game.SetLevel(game.realm.state.meta.RuneUnlockLevel + 1);
  game.Start();
  // The order matters: in the first round the player has no rune. The end of that round adds one
  // that has just been used, so the second round meets the cooldown.
  for (const char* why : {"RuneLockedAgain", "RuneInCooldown"}) {
    game.Tap("Battle");
    game.CloseRuneNews();
    Session::Now()->selectedRuneId = 1;  // as if it had been ready when the player chose it
    game.Tap("Battle");
    EXPECT_TRUE(game.Shows(Localised(why)));
    game.CloseAll();
    game.Record().Season.Runes = {RuneStat{.RuneId = 1, .Level = 0, .LastUsed = DateTime::UtcNow()}};
  }
  EXPECT_FALSE(game.Said(Localised("BattleUnreachable")));
}

TEST(BattleFlow, AfterARestartNothingPlaysAgain) {
  Game game;
  game.ChangeBattleRules([](BattleRuleset& rules) {  // the player loses both towers, and then nothing more can fall
    const auto setHealth = [&](int unit, int health) {
      std::ranges::fill(FindBy(rules.Units, &UnitRule::UnitId, unit)->Stats.at("maxHealth"), health);
    };
    // The towers are weak enough to fall, and the castles so strong that the battle cannot end
    // before the restarts.
    setHealth(UnitId::KingdomTower, 500'000), setHealth(UnitId::KingdomCastle, 1'000'000'000);
  });
  game.SetLevel(game.realm.state.meta.RuneUnlockLevel + 1);
  Append(game.Record().Season.Runes, &RuneStat::RuneId, int(RuneId::LongReign));
  game.Start();
  game.Tap("Battle");
  game.CloseRuneNews();
  Session::Now()->selectedRuneId = RuneId::LongReign;
  game.Tap("Battle");
  game.WaitForBattle();
  EXPECT_EQ(game.client.engine.clock.scale, 1);
  const auto towersFell = [] {
    const GameSimulationContext& battle = *BattleRelayGameCoordinator::Now()->Context();
    // Either side may be the one that loses its towers, so the smaller of the two counts is taken.
    return std::min(battle.redTowerCount, battle.blueTowerCount) == 0;
  };
  ASSERT_TRUE(game.PassUntil(towersFell, 200));
  game.Run(5);
  GameplayUI::Now()->PlayRune();
  game.Run(1);
  // Each round wraps this original function, so the wrappers do not pile up.
  const std::function<void()> after = game.afterFrame;
  const double usual = game.step;
  for (const double first : {usual, 0.4}) {  // on a slow device, a picture takes long while the battle catches up
    // The clock runs faster than 1 while the battle catches up. At normal speed a frame lasts as
    // long as the round says, so in the second round catching up begins with a frame of 0.4
    // seconds.
    game.afterFrame = [&, first] {
      after();
      game.step = game.client.engine.clock.scale == 1 ? first : usual;
    };
    game.Restart();
    game.WaitForBattle();
    game.Run(0.1);
    const GameplayUI& screen = *GameplayUI::Now();
    // The rune was played before the restart. It must be shown as active and lie in its place at
    // once, without its animation or mana flying across the screen.
    EXPECT_TRUE(screen.OwnSeat().RuneActive(true));
    EXPECT_EQ(screen.parts.runes[1]->contentRoot->position, Vec2{});
    EXPECT_EQ(screen.parts.mana->flights->ChildCount(), 0u);
    const Senses& senses = game.client.engine.Use<Senses>();
    game.Run(0.1);
    // The towers fell long ago, so their fall must not be seen or heard again after the restart.
    EXPECT_FALSE(senses.now.Sees("Tower falls")) << senses.now;
    EXPECT_EQ(game.client.engine.clock.scale, 1);
  }
  game.afterFrame = after, game.step = usual;

  // But the battle goes on, and can be heard again.
  BattleRelayGameCoordinator& battle = *BattleRelayGameCoordinator::Now();
  battle.CommandForwarder()->PlayerActionSpawnUnit(0);
  // The mana of a command counts as spent until the simulation has carried it out. It must
  // therefore be pending right after the command and zero a little later.
  const auto isPlayed = [&] {
    return battle.Context()->manaManager->playerSpentMana(battle.Connector().localPlayerIndex()) == 0;
  };
  EXPECT_FALSE(isPlayed());
  EXPECT_TRUE(game.WaitFor(isPlayed));
  game.Run(2), game.heard.clear();
  // Taps the card again at each check, because other sounds may lower the volume for a while. The
  // sounds heard earlier were cleared, so only new ones count.
  const auto isLoud = [&] { return game.Tap("Card 0"), game.heard["stageCardSfx"].volume == 1; };
  EXPECT_TRUE(game.WaitFor(isLoud, 30)) << "though the opponent's spells hush it";
}

TEST(BattleFlow, ABattleCanBeLeftWhileItCatchesUp) {
  Game game;
  game.Start();
  game.Tap("Battle");
  game.WaitForBattle();
  game.Run(10);
  bool left = false;
  game.afterFrame = [&, after = game.afterFrame] {
    after();
    // A scale above 1 means that the battle is catching up. The flag makes sure that it is left
    // only once, in the first such frame.
    if (!left && game.client.engine.clock.scale > 1) left = true, BattleRelayGameCoordinator::Now()->LeaveBattle();
  };
  game.Restart();
  EXPECT_TRUE(game.WaitFor([&] { return left; }));
  // The second that follows shows that the client goes on after leaving in the middle of a frame.
  game.Run(1);
}

TEST(BattleFlow, ASpellOutlastsALineThatIsLostForSeconds) {
  Game game;
  std::vector<int>& spells = game.Record().Decks[0].SpellCards;
  // Every slot of the deck gets the same card, so slot 0 is sure to hold it.
  spells.assign(spells.size(), CardId::Sludge);  // so that it is in the first slot, however the cards are dealt
  game.Record().GetCardById(CardId::Sludge, true);
  game.Start();
  game.Tap("Battle");
  game.WaitForBattle();
  game.Forgive("connection must have closed");
  const Senses& senses = game.client.engine.Use<Senses>();
  BattleRelayGameCoordinator& battle = *BattleRelayGameCoordinator::Now();
  game.Run(20);
  battle.CommandForwarder()->PlayerActionPlayCard(0, {0, 0});  // for eight seconds
  ASSERT_TRUE(game.WaitFor([&] { return senses.now.Sees("Puddle"); }));
  const int own = battle.Connector().localPlayerIndex();
  ASSERT_TRUE(game.realm.relay.DropConnection(game.Me().matchGUID, own));
  // The servers go on for 4.5 of the eight seconds that the spell lasts. It still has time left
  // when the client returns, so the puddle must be there again.
  game.RunServers(4.5);
  ASSERT_TRUE(game.Shows(Localised("Rejoining")));
  game.WaitForBattle();
  EXPECT_TRUE(senses.now.Sees("Puddle")) << senses.now;
}

}  // namespace
