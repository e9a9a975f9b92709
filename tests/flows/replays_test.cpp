// Replays, from the browser to the end screen, and runes in battle.
#include "app/replays.h"

#include <filesystem>

#include "app/battles.h"
#include "battle/coordinators/battle_relay_game_coordinator.h"
#include "battle/presentation/battle_view.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/session/game_replayer.h"
#include "battle/session/witness.h"
#include "battle/simulation/cards/rune_factory.h"
#include "battle/simulation/context/mana_manager.h"
#include "catalogue/runes.h"
#include "core/files.h"
#include "engine/draw/pictures.h"
#include "tests/flows/game.h"
#include "tests/temporary_folder.h"
#include "ui/battle/end_game_ui.h"
#include "ui/battle/gameplay_ui.h"
#include "ui/kit/popup.h"
#include "ui/menu/replays/replay_row.h"

namespace {

// Records battles straight into the realm's logs, then has the client list, watch and share them,
// and ends with a live battle in which a rune is played. RecordBattle gives the first player
// nothing but an avalanche, so the second one wins and each test knows the result beforehand.
// ShownBattle reads the simulation behind the screen, which lets the tests wait for a frame and
// not for a time. The avalanche is due 21 seconds into the battle.
constexpr int AvalancheFrame = 21 * battle::GameConstants::GameFramesPerSecond;

// Adds a battle to the server's logs. The first player only starts an avalanche, and loses to the second one's troops.
battle::BattleLog RecordBattle(Game& game, const Account& first, const Account& second) {
  RealmState& realm = game.realm.state;
  battle::BattleLog log;
  // Two hours back, which the browser later shows as "2h 0m ago".
  log.header.matchTime = DateTime::UtcNow() - TimeSpan::Hours(2);
  log.header.matchBracket = "ranked", log.header.matchGUID = realm.random.Guid();
  log.header.players = std::array{realm.ProfileOf(first), realm.ProfileOf(second)};
  // The rune goes into the log's copy of the profile, not into the account, and has to be there
  // before the witness is made from the log.
  log.header.players[0].ActiveDeck.RuneId = RuneId::Avalanche;
  battle::Witness witness(log, realm.battle);
  // The avalanche is handed over with the first turn, though it is meant for a much later frame.
  std::vector<battle::GameAction> actions{
      {.targetSimulationFrame = AvalancheFrame, .actionId = 2, .actionType = ActionType::PlayRune}};
  witness.Seat(1, {.act = [&](const battle::GameAction& action) { actions.push_back(action); }});
  while (!witness.Over()) {
    battle::ComboCommand turn;
    // Takes the waiting actions and leaves an empty list. What the second seat does while the turn
    // runs is gathered there for the next turn.
    turn.gameActions = std::exchange(actions, {});
    witness.RunTurn(turn);
  }
  // The caller gets a copy, which stays valid when the log list grows or is cleared.
  return realm.battleLogs.emplace_back(witness.Record());
}

battle::GameSimulationContext* ShownBattle() {
  // Null while no battle is on the screen, so callers that wait have to ask again each time.
  return IBattleMotion::Now() ? IBattleMotion::Now()->Context() : nullptr;
}

bool WaitForFrame(Game& game, int64_t frame) {
  // At least this frame, since the simulation may pass several between two looks.
  return game.WaitFor([&] { return ShownBattle() && ShownBattle()->lockstepSimulation->SimulationFrame() >= frame; },
                      90);
}

// Waits for a boulder, and returns how far it rolls along the lane in half a second.
float WayOfBoulder(Game& game) {
  Ref<Object> stone;
  const auto rolls = [&] {
    stone = static_cast<BattleView*>(IBattleView::Now())->lane->FindObject("Stone");
    // A stone with no height is not yet rolling, even if the object exists.
    return stone && stone->AsPlace()->World().scale.y > 0;
  };
  if (!game.WaitFor(rolls)) return 0;
  const float start = stone->AsPlace()->WorldPosition().z;
  game.Run(0.5);
  // The sign tells the direction along the lane. The result is 0 if no stone came or if it
  // vanished meanwhile, so a test for more than 1 fails in both cases.
  return stone ? stone->AsPlace()->WorldPosition().z - start : 0;
}

TEST(ReplayFlow, IsWatchedFromBothSidesToItsEnd) {
  Game game;
  Account& ben = game.AddPerson("Ben");
  RecordBattle(game, ben, game.Me());
  // Has to come before the next recording, while back() is still this battle. Our player sits
  // second here and so gets the +31.
  game.realm.state.battleLogs.back().header.playerVictoryPointDelta = std::array{-28, 31};
  const battle::BattleLog log = RecordBattle(game, game.Me(), ben);
  game.Start();
  game.Tap("Replays");
  ASSERT_TRUE(game.Shows("Defeat"));
  const std::vector<Ref<ReplayRow>> rows = game.client.engine.scenes.Active().FindAllBelow<ReplayRow>();
  EXPECT_EQ(rows.at(0)->result->Text(), "Defeat") << "the latest";
  const auto isBlue = [](const Image& plate) {
    const Color colour = dynamic_cast<const Plate&>(*plate.picture).pieces.back().top;
    return colour.b > colour.r;
  };
  // Ties colour to result in each row: a blue bar for a victory, another for a defeat.
  for (const Ref<ReplayRow>& row : rows) EXPECT_EQ(row->result->Text(), isBlue(*row->bar) ? "Victory!" : "Defeat");
  EXPECT_TRUE(game.ShowsRow("Victory! 3 - 0 [Cup] +31"));
  game.Tap("Watch", "Defeat");
  ASSERT_TRUE(game.Shows("Replay: Wren", 15));
  ASSERT_TRUE(WaitForFrame(game, 20));

  game.Tap("Sign Gear"), game.Tap("Sign Pause");
  const int64_t paused = ShownBattle()->lockstepSimulation->SimulationFrame();
  // Swapped while paused, so that names, colours and camera can be seen to change without the
  // battle moving on by a frame.
  game.Tap("Sign Swap");
  EXPECT_TRUE(game.Says("Replay: Ben"));
  EXPECT_FALSE(isBlue(*game.Seen("Troop 0")->FindBelow<kit::Playable>()->rect.Find<Image>()));
  EXPECT_FALSE(TolvarkCameraControl::Seeing()->isMain);
  EXPECT_EQ(ShownBattle()->lockstepSimulation->SimulationFrame(), paused);

  game.Tap("Sign Play");
  ASSERT_TRUE(WaitForFrame(game, AvalancheFrame));
  EXPECT_GT(WayOfBoulder(game), 1) << "away from its owner";

  game.Tap("Sign Gear"), game.Tap("Sign Fast");
  const int64_t before = ShownBattle()->lockstepSimulation->SimulationFrame();
  game.Run(1);
  // At normal speed one second would add one second's frames. More than twice as many shows that
  // it runs fast.
  EXPECT_GT(ShownBattle()->lockstepSimulation->SimulationFrame(),
            before + 2 * battle::GameConstants::GameFramesPerSecond);
  ASSERT_TRUE(game.Shows("Victory", 120)) << "Ben's";
  const EndGameUI& end = *GameplayUI::Now()->parts.endGame;
  EXPECT_EQ(end.Won().shields, log.header.playerDestructionPoints[1]);
  EXPECT_FALSE(isBlue(*end.sides[1].plate->Find<Image>()));
  // The replay ends on the very frame on which the recorded battle ended.
  EXPECT_EQ(ShownBattle()->lockstepSimulation->SimulationFrame(), log.lastSimulationFrame);
  game.Tap(game.Reach("Continue"));
  ASSERT_TRUE(game.WaitFor([] { return !ShownBattle(); }));
  EXPECT_TRUE(game.Shows("Defeat", 0.3)) << "the browser fades in with the menu";
  // Watching fast must not leave the menu running fast.
  EXPECT_EQ(game.client.engine.clock.scale, 1);
  game.Run(1);
  // This is the first recording, in which our player has the second seat. The replay still opens
  // from that player's side.
  game.Tap("Watch", "Victory!");
  EXPECT_TRUE(game.Shows("Replay: Wren", 15)) << "also from the second seat";
  EXPECT_FALSE(TolvarkCameraControl::Seeing()->isMain);
}

TEST(ReplayFlow, OfOthersHidesItsResultUntilWatchedAndIsSharedOnce) {
  Game game;
  game.PutInClan();
  const battle::BattleLog log = RecordBattle(game, game.Person("Ben"), game.Person("Cleo"));
  game.Start();
  game.Tap("Replays");
  ASSERT_TRUE(game.Shows("Who wins?"));
  EXPECT_TRUE(game.ShowsRow("Who wins? 2h 0m ago"));
  // The first side is the blue one, though it stands on the right.
  const auto& [blue, red] = game.client.engine.scenes.Active().FindAllBelow<ReplayRow>().at(0)->sides;
  EXPECT_EQ(red.name->Text() + " against " + blue.name->Text(), "Ben against Cleo") << "as in the replay";
  EXPECT_LT(red.name->rect.ScreenMiddle().x, blue.name->rect.ScreenMiddle().x);
  // Sharing is held back until the battle has been watched. The same button works after the
  // replay.
  EXPECT_FALSE(game.CanTap("Share"));
  game.Tap("Mine");
  EXPECT_TRUE(game.Says("No battles yet"));
  game.Tap("Featured"), game.Tap("Watch");
  ASSERT_TRUE(game.Shows("Replay: Cleo", 15));
  ASSERT_TRUE(WaitForFrame(game, 20));
  // The further presses arrive while the replay is already leaving and must not close anything
  // more.
  for (int i = 0; i < 4; ++i) game.PressKey(Key::Back), game.Run(0.2);
  ASSERT_TRUE(game.Shows("Cleo won")) << "it leaves once";

  // Blanks alone do not count as a message.
  game.Tap("Share"), game.Type("  "), game.Tap("Send");
  EXPECT_TRUE(game.Says("Write a message first."));
  game.Type("Look!"), game.Tap("Send");
  EXPECT_TRUE(game.Shows("Look!"));
  game.Tap("Battle", "Footer"), game.Tap("Replays"), game.Tap("Share");
  EXPECT_TRUE(game.Shows("You have shared this replay already."));
  // Counts the messages in the clan's history that carry this battle's id, so the refused second
  // attempt must not have added one.
  EXPECT_EQ(std::ranges::count(game.realm.chat.rooms[game.Record().ClanID].history, log.header.matchGUID,
                               &ClanMessage::ReplayID),
            1);

  const std::string other = RecordBattle(game, game.Person("Ben"), game.Person("Cleo")).header.matchGUID;
  // Sent through the server as Ben, so here the player meets a replay that somebody else has
  // shared.
  game.realm.chat.Act(game.Person("Ben"), Replays::ForClan(other, log.header.players, "Another"));
  game.CloseAll(), game.Tap("Clan"), game.Tap("Ben: Another");
  EXPECT_TRUE(game.Shows("Who wins?") && game.ShowsRow("[Emblem 1 1 1] Ben Testers"));

  const battle::BattleLog own = RecordBattle(game, game.Person("Ben"), game.Me());
  game.realm.chat.Act(game.Person("Ben"), Replays::ForClan(own.header.matchGUID, own.header.players, "Good game"));
  game.Back(), game.Tap("Ben: Good game");
  for (const Ref<Label>& name : kit::TopPopup(game.client.engine)->object.FindAllBelow<Label>())
    EXPECT_NE(name->Text(), name->color.b > name->color.r ? "Wren" : "Ben") << "Ben is blue, as in the replay";
}

TEST(ReplayFlow, IsNotOfferedToAClanThatThePlayerHasLost) {
  Game game;
  const Clan& clan = game.PutInClan();
  Account& ben = game.Person("Ben");
  RecordBattle(game, game.Me(), ben);
  game.Start();
  game.Forgive("ClanChat connection");
  game.Tap("Replays"), game.Tap("Share");
  // The player is put out of the clan while the window for the message is open, so that its Send
  // button has to go.
  game.realm.chat.Act(ben, clan.GenerateKickPlayerMessage(*ben.player, game.Record().PublicProfileID));
  game.Run(1);
  EXPECT_FALSE(game.CanTap("Send"));
}

TEST(ReplayFlow, ThatCannotBePlayedLeavesThePlayerInTheMenu) {
  const struct {
    const char* what;
    void (*spoil)(std::vector<battle::BattleLog>&);
  } cases[] = {{"the server has forgotten it", [](auto& logs) { logs.clear(); }},
               {"its rules are gone", [](auto& logs) { logs[0].rulesetId = "0"; }}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Game game;
    RecordBattle(game, game.Me(), game.AddPerson("Ben"));
    game.Start();
    game.Forgive("Unreadable reply"), game.Forgive("(404)");
    game.Tap("Replays");
    // Spoilt after the browser has its list, so there is still a row to tap and the failure comes
    // with the request for the log.
    c.spoil(game.realm.state.battleLogs);
    game.Tap("Watch");
    EXPECT_TRUE(game.Shows("This replay is no longer available.", 30));
    game.CloseAll();
  }
}

TEST(ReplayFlow, ThatArrivesLateGivesWayToABattle) {
  for (const bool duel : {true, false}) {
    Game game;
    game.PutInClan();
    RecordBattle(game, game.Me(), game.Person("Ben"));
    game.Start();
    // The delay decides where the log arrives: 5 is long enough for the player to offer a duel
    // first, 1.7 brings it in just after Battle is tapped.
    game.Delay("getbattlelogwithversion", duel ? 5 : 1.7);  // during the wait, or while the swords fly
    for (const char* thing : {"Replays", "Watch", "Close"}) game.Tap(thing);
    if (duel) game.Tap("Clan"), game.Tap("Duel");
    game.Tap(duel ? Localised("OfferDuel") : "Battle");
    game.Run(duel ? 3 : 1);
    // Cancel is still there, so the late replay has not pushed the waiting battle aside.
    EXPECT_TRUE(game.CanTap("Cancel")) << game.Screen();
  }
}

TEST(ReplayFlow, ALogFromTheServerYieldsTheHashOfEachFrame) {
  Game game;
  const std::string guid = RecordBattle(game, game.Me(), game.AddPerson("Ben")).header.matchGUID;
  Read<battle::BattleLog> log(game.Call(game.Me(), "getbattlelogwithversion/" + guid + "/1").body);
  ASSERT_TRUE(log);
  const TemporaryFolder folder;
  std::filesystem::create_directories(folder.path);
  const auto before = std::filesystem::current_path();
  // The replayer writes its hashes into the working directory. It is changed for this test and set
  // back at the end, after the files have been read.
  std::filesystem::current_path(folder.path);
  // The second id is no proper one and would lead out of the folder. It must be replaced in the
  // file's name by the fixed bad id.
  const std::pair<std::string, std::string> names[] = {{guid, guid},
                                                       {"../away", "badGUID_00000000-0000-0000-0000-000000000000"}};
  for (const auto& [match, name] : names) {
    log->header.matchGUID = match;
    battle::GameReplayer replayer;
    EXPECT_TRUE(replayer.ReplayGame(*log, game.realm.state.battle, true));
    std::string lines;
    for (size_t i = 0; i < replayer.frameHashes.size(); ++i)
      lines += std::to_string(i) + ": " + std::to_string(replayer.frameHashes[i]) + "\n";
    // Compared inside EXPECT_TRUE, so that a difference does not print both long texts.
    EXPECT_TRUE(ReadFile("ReplayHashLog_" + name + ".txt") == lines) << match;
    // One line for each simulated frame, counted from 0.
    EXPECT_EQ(std::ranges::count(lines, '\n'), log->lastSimulationFrame);
  }
  std::filesystem::current_path(before);
}

TEST(RuneInBattleFlow, AnAvalancheIsUsedOnceAndThenRests) {
  Game game;
  game.SetLevel(6);
  Player& record = game.Record();
  record.PlayerProgress.HighestTier = 3, record.Season.RunePointsSpent = 100;
  for (const SeasonRuneInfo& rune : game.realm.state.meta.SeasonRule.RuneInfo)
    if (int(rune.Rank) == 1 || rune.RuneId == RuneId::Avalanche) record.Season.Runes.push_back({.RuneId = rune.RuneId});
  // A card from the player's own deck, so that it can be played in the battle.
  game.realm.state.calendar.cardOfTheDay = record.Decks[0].TroopCards[0];
  game.Start();
  // Marks the news as seen, so that no popup about runes comes between the taps that follow.
  for (const char* news : {"RuneHelpSeen", "Unlock1Seen", "Unlock2Seen"}) Session::Now()->TheStore().Set(news, 99);
  for (const char* thing : {"Battle", "Avalanche", "Take into battle", "Battle"}) game.Tap(thing);
  ASSERT_TRUE(WaitForFrame(game, 20));
  // Kept now, because the result is looked up after the battle has gone from the screen.
  const std::string match = IGameCoordinator::Now()->MatchGUID();
  // The player may get either seat. The rune's state, the mana and the boulder's direction all
  // depend on it.
  const int seat = ShownBattle()->playerProfiles[0].PlayerProfileID == record.PublicProfileID ? 0 : 1;
  const auto played = [&] { return ShownBattle()->runeFactory->runePlayed[size_t(seat)]; };

  game.Tap("Disc", "Rune"), game.Tap("Use"), game.Run(2);
  // A tap before the avalanche may be used must leave it unspent, or the later use could not
  // succeed.
  EXPECT_FALSE(played()) << "it is too early";
  BattleRelayGameCoordinator::Now()->CommandForwarder()->PlayerActionSpawnUnit(0);  // the card of the day

  ASSERT_TRUE(WaitForFrame(game, AvalancheFrame));
  game.Tap("Disc", "Rune"), game.Tap("Use");
  ASSERT_TRUE(game.WaitFor(played));
  // From a full 10 the cost leaves 6. The bound of 7 allows for a little that has grown back
  // since.
  EXPECT_LT(ShownBattle()->manaManager->playerMana(seat), 7) << "it costs 4 of 10";
  // The second seat looks down the lane the other way, so its boulder rolls towards smaller z and
  // the sign is turned.
  EXPECT_GT(WayOfBoulder(game) * (seat == 0 ? 1 : -1), 1);
  ASSERT_TRUE(game.Shows("Used", 10));
  game.Run(1);
  EXPECT_FALSE(game.CanTap("Disc", "Rune"));

  ASSERT_TRUE(game.Shows("Continue", 320));
  // Client and server agreed on the state throughout, with the rune included.
  EXPECT_EQ(game.realm.relay.OutcomeOf(match).hashesDifferent, 0);
  EXPECT_TRUE(game.realm.state.battleLogs.back().header.playerUsedRune[size_t(seat)]);
  game.CloseAll();
  game.Tap("Battle");
  // The rune rests for five hours, counted from this battle, so just under that is left.
  EXPECT_TRUE(game.Shows("4h 59m"));
}

}  // namespace
