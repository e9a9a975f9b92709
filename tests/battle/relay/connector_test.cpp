/*
 * Plays the relay for a BattleRelayConnector, over TCP and UDP on the same machine, and checks the
 * events, errors, states and outgoing messages that result. Player is both the event handler and
 * the log of its connector: callbacks become words in one string, and errors become lines in
 * another. Incoming data takes effect when Process is called, which Receives does while it runs
 * frames. Tests start with Join or JoinBattle, which bring the connector to WaitingForOpponent or
 * Battling. Time passes when a test gives Frame a duration, so timeouts need no real waiting.
 */
#include "battle/relay/battle_relay_connector.h"
#include "relay_stage.h"

namespace {

using Type = NetworkMessage::MessageType;
using State = BattleRelayConnector::ConnectionState;

// Records each event as one word.
struct Player : RelayStage, IRelayConnectionEventHandler, ILog {
  // Declared before the connector, which gets a reference to this object: the strings exist before
  // it can call back and outlive it.
  std::string events, errors;
  BattleRelayConnector connector{engine, *this};
  std::unique_ptr<UdpSocket> datagrams;

  // The space after each word is part of the expected strings, which therefore end with one.
  void Note(const std::string& word) { events += word + " "; }
  std::string TakeEvents() { return std::exchange(events, {}); }

  ILog& log() override { return *this; }
  void Log(std::string_view) override {}
  void LogWarning(std::string_view) override {}
  void LogError(std::string_view text) override { errors += std::string(text) + "\n"; }

  void MarkWaitForBattleStartTime() override { Note("waiting"); }
  void SetPlayerIds(std::array<std::string, 2> ids) override { Note(ids[0] + "," + ids[1]); }
  // Writes for example "game1/5/42" for player index 1, seed 5 and boosted card 42. The index is
  // read from the connector, so it must be set before this callback.
  void InitializeGame(uint32_t seed, int boosted) override {
    Note("game" + std::to_string(connector.localPlayerIndex()) + "/" + std::to_string(seed) + "/" +
         std::to_string(boosted));
  }
  void StartOpeningGates() override { Note("gates"); }
  void ReallyStartBattle() override { Note("battle"); }
  void InvalidMatch() override { Note("invalid"); }
  // "tcp2/0" means a command for turn 2 without actions that came by TCP; "udp" marks the ones
  // from datagrams.
  void CommandReceived(const std::shared_ptr<ComboCommand>& command, int, int turn, bool byUdp) override {
    Note((byUdp ? "udp" : "tcp") + std::to_string(turn) + "/" + std::to_string(command->gameActions.size()));
  }
  void NotifyConfirmCommand(int player, int turn) override {
    Note("confirmed" + std::to_string(player) + "/" + std::to_string(turn));
  }
  void CatchUpToLockstepTurn(int turn) override { Note("catchup" + std::to_string(turn)); }
  void EmoteReceived(int player, int emote) override {
    Note("emote" + std::to_string(player) + "/" + std::to_string(emote));
  }
  void NotifyOpponentLeftGame() override { Note("left"); }
  void NotifyOpponentJoinedGame() override { Note("joined"); }
  void AwardsAvailable() override { Note("awards"); }
  void UdpException() override { Note("udp!"); }
  void RelayConnectionFailed() override { Note("failed"); }

  // The connector is expected to take the address and port out when it identifies itself, which
  // leaves "key:ann:gold:match:v7" for the player "ann". The field "match" also appears in the
  // datagrams.
  std::string Token() { return "key:127.0.0.1:" + std::to_string(listener.Port()) + ":gold:match:v7"; }
  // Takes the events even on failure, so that one mismatch doesn't spoil the next comparison, and
  // adds what arrived to the test's output. An empty expectation is met at the first check; an
  // event that comes later then shows up in the next comparison.
  bool Receives(const std::string& wanted) {
    const bool inTime = WaitFor([&] { return connector.Process(), events.size() >= wanted.size(); });
    const std::string words = TakeEvents();
    return inTime && words == wanted ? true : (ADD_FAILURE() << "received: " << words, false);
  }
  // Binds the relay's UDP socket to the number of the TCP port, because the token names just one
  // port. The wait for relay is needed before Say or NextMessage, which use it unchecked. The
  // connector's identification is left unread, for the test to check or discard.
  void Join() {
    datagrams = std::make_unique<UdpSocket>(engine.Use<Network>(), listener.Port());
    connector.StartConnectionProcess(Token(), "ann", "secret");
    ASSERT_TRUE(Receives("waiting "));
    ASSERT_TRUE(WaitFor([&] { return relay != nullptr; }));
  }
  // Discards the identification, so that the next NextMessage returns what the connector sends
  // afterwards. The first word is "," because this StartGame carries two empty player ids.
  void JoinBattle() {
    Join();
    NextMessage();
    Say({.messageType = Type::StartGame, .gameSeed = 5, .playerIndex = 1});
    ASSERT_TRUE(Receives(", game1/5/0 catchup0 "));
    Say({.messageType = Type::StartBattle});
    ASSERT_TRUE(Receives("battle "));
  }
};

TEST(RelayConnector, ReportsAllMessagesOfTheRelay) {
  Player s;
  s.Join();
  const NetworkMessage identification = s.NextMessage();
  EXPECT_EQ(identification.player0Identification, "key:ann:gold:match:v7");
  EXPECT_EQ(identification.player1Identification, "secret");
  NetworkMessage start{.messageType = Type::StartGame, .gameSeed = 5, .playerIndex = 1, .lockStepTurnID = 3};
  start.player0Identification = "ann", start.player1Identification = "bo";
  // The boosted card travels as an action inside StartGame, and its number 42 must come out as the
  // last part of "game1/5/42".
  start.playerAction = {.actionType = ActionType::SetBoostedCard, .actionNumber = 42};
  // All cases run on one connection, so each message meets the state that the previous one left.
  // StartGame leads to Setup and StartBattle to Battling; the messages after it, even InvalidMatch
  // and EndBattle, leave the state alone. An emote's number travels in gameSeed.
  const struct {
    NetworkMessage message;
    const char* events;
    State state;
  } cases[] = {{{.messageType = Type::KeepAlive}, "", State::WaitingForOpponent},
               {start, "ann,bo game1/5/42 catchup3 ", State::Setup},
               {{.messageType = Type::CatchUpQuickly, .lockStepTurnID = 4}, "catchup4 ", State::Setup},
               {{.messageType = Type::StartGates}, "gates ", State::Setup},
               {{.messageType = Type::StartBattle}, "battle ", State::Battling},
               {{.messageType = Type::RequestConfirmCommand, .lockStepTurnID = 2}, "tcp2/0 ", State::Battling},
               {{.messageType = Type::NotifyConfirmCommand, .lockStepTurnID = 2}, "confirmed0/2 ", State::Battling},
               {{.messageType = Type::PlayerActionAcknowledged}, "", State::Battling},
               {{.messageType = Type::PlayerDisconnected}, "left ", State::Battling},
               {{.messageType = Type::PlayerJoined}, "joined ", State::Battling},
               {{.messageType = Type::Emote, .gameSeed = 10, .lockStepTurnID = 1}, "emote0/10 ", State::Battling},
               {{.messageType = Type::Emote, .gameSeed = 11}, "", State::Battling},
               {{.messageType = Type::InvalidMatch}, "invalid ", State::Battling},
               {{.messageType = Type::HashValueCommand}, "", State::Battling},
               {{.messageType = Type::EndBattle}, "awards ", State::Battling}};
  for (const auto& c : cases) {
    s.Say(c.message);
    EXPECT_TRUE(s.Receives(c.events)) << NameOf(c.message.messageType);
    EXPECT_EQ(s.connector.state(), c.state) << NameOf(c.message.messageType);
  }
  // HashValueCommand is a message for the relay. When it comes from there, it is logged and
  // otherwise ignored, and the connection lives on.
  EXPECT_EQ(s.errors, "Unknown connection message type: HashValueCommand\n");
  EXPECT_EQ(s.connector.localPlayerIndex(), 1);

  // The valid indices are 0 and 1. Index 2 must end the connection instead of reaching the game.
  s.Say({.messageType = Type::StartGame, .playerIndex = 2});
  EXPECT_TRUE(s.Receives("failed "));
  EXPECT_EQ(s.connector.state(), State::Disconnected);
}

// Makes the same calls in the wrong state and in the right ones. The first five must send nothing:
// the relay reads messages in the order of sending, so a stray one would turn up before or between
// those expected below. Three of the calls log an error, while the emote and the result are
// dropped silently.
TEST(RelayConnector, SendsOnlyWhatItsStateAllows) {
  Player s;
  s.Join();
  s.NextMessage();
  const auto hash = std::make_shared<HashValueCommand>();
  hash->simulationHashValue = 77;
  s.connector.NotifyReadyForBattleStart("v7", 0);
  s.connector.AskPlayersToConfirmCommand(1, hash);
  s.connector.NotifyPlayersOfConfirmation(1);
  s.connector.SendEmoteMessage(1, 3);
  s.connector.NotifyBattleCompleted({}, 1);
  EXPECT_EQ(s.errors,
            "NotifyReadyForBattleStart when connector in bad state: WaitingForOpponent\n"
            "AskPlayersToConfirmCommand in bad state: WaitingForOpponent\n"
            "NotifyPlayersOfConfirmationCalled in bad state: WaitingForOpponent\n");
  s.Say({.messageType = Type::StartGame, .playerIndex = 1});
  EXPECT_TRUE(s.Receives(", game1/0/0 catchup0 "));
  // Allowed now, because StartGame has moved the connector to Setup.
  s.connector.NotifyReadyForBattleStart("v7", 4);
  s.Say({.messageType = Type::StartBattle});
  EXPECT_TRUE(s.Receives("battle "));

  const auto action = std::make_shared<PlayerActionCommand>();
  action->gameAction.actionNumber = 12;
  // The type of the command selects the type of message: a hash goes out as HashValueCommand, an
  // action as PlayerActionCommand.
  s.connector.AskPlayersToConfirmCommand(1, hash);
  s.connector.AskPlayersToConfirmCommand(1, action);
  s.connector.NotifyPlayersOfConfirmation(2);
  s.connector.SendEmoteMessage(2, 3);
  s.connector.NotifyBattleCompleted({{}, WinningPlayer::Player1, {}, {}}, 300);
  // Checks what all these messages share, the type and the sender's index from StartGame, and
  // returns the message for a look at the one field that matters.
  const auto received = [&](Type type) {
    const NetworkMessage message = s.NextMessage();
    EXPECT_EQ(message.messageType, type) << NameOf(message.messageType);
    EXPECT_EQ(message.playerIndex, 1);
    return message;
  };
  EXPECT_EQ(received(Type::StartBattle).playerAddress, "v7");
  EXPECT_EQ(received(Type::HashValueCommand).simulationHashValue, 77u);
  EXPECT_EQ(received(Type::PlayerActionCommand).playerAction.actionNumber, 12);
  EXPECT_EQ(received(Type::NotifyConfirmCommand).lockStepTurnID, 2);
  EXPECT_EQ(received(Type::Emote).gameSeed, 3u);
  EXPECT_EQ(received(Type::EndBattle).gameCompletionInfo.winner, WinningPlayer::Player1);

  // The datagrams contain a heartbeat, and the action again.
  ASSERT_TRUE(s.WaitFor([&] { return s.datagrams->Waiting() > 0; }));
  const std::string heartbeat = s.datagrams->Receive();
  // Each text follows its 4-byte length: 4 + 4, 4 + 5 and 4 + 6 bytes make 27. The size is given
  // explicitly because the literal contains zero bytes, which would otherwise end it.
  EXPECT_EQ(heartbeat, std::string("\4\0\0\0vokt\5\0\0\0match\6\0\0\0secret", 27));
  ASSERT_TRUE(s.WaitFor([&] { return s.datagrams->Waiting() > 0; }));
  const std::string datagram = s.datagrams->Receive();
  ASSERT_TRUE(datagram.starts_with(heartbeat));
  // Behind the same 27 bytes, the datagram holds ordinary frames, as in the stream.
  ByteReader frames(std::string_view(datagram).substr(heartbeat.size()));
  EXPECT_EQ(BattleRelayBinarySerializer::ReadFrame(frames).playerAction.actionNumber, 12);
}

TEST(RelayConnector, AcceptsDatagramsOnlyFromItsOwnMatch) {
  Player s;
  s.JoinBattle();
  ASSERT_TRUE(s.WaitFor([&] { return s.datagrams->Waiting() > 0; }));
  // Filled with the sender of the first datagram, which is how the test learns where to send its
  // own.
  EndPoint player;
  s.datagrams->Receive(&player);
  // The EndBattle in the middle must be skipped without an "awards" event, and the command behind
  // it must still be read.
  const std::string turns = s.Frame({.messageType = Type::RequestConfirmCommand, .lockStepTurnID = 1}) +
                            s.Frame({.messageType = Type::EndBattle}) +
                            s.Frame({.messageType = Type::RequestConfirmCommand, .lockStepTurnID = 2});
  const auto send = [&](const BattleRelayBinarySerializer::Starter& starter, const std::string& frames) {
    ByteWriter datagram;
    BattleRelayBinarySerializer::WriteUDPStarter(datagram, starter);
    EXPECT_TRUE(s.datagrams->SendTo(datagram.Bytes() + frames, player));
  };
  // The wrong secret, the wrong match, the empty datagram and the junk go first. If one of them
  // were accepted, its events would come before or among the two expected words.
  send({"match", "guessed"}, turns);
  send({"other", "secret"}, turns);
  s.datagrams->SendTo("", player);
  s.datagrams->SendTo("??", player);
  send({"match", "secret"}, turns);
  EXPECT_TRUE(s.Receives("udp1/0 udp2/0 "));
  // The starter is right, but the frames are cut off after 20 bytes, which is reported as an
  // event.
  send({"match", "secret"}, turns.substr(0, 20));
  EXPECT_TRUE(s.Receives("udp! "));
}

TEST(RelayConnector, MeasuresLatencyAndDetectsTimeouts) {
  Player s;
  s.JoinBattle();
  const auto hash = std::make_shared<HashValueCommand>();
  // Each value serves as the turn and as the milliseconds that pass between the command and its
  // acknowledgement. Receives runs frames of no duration, so it adds nothing to the measurement.
  for (const int ping : {100, 500, 300}) {
    s.connector.AskPlayersToConfirmCommand(ping, hash);
    s.engine.Frame(ping / 1000.0);
    s.Say({.messageType = Type::PlayerHashAcknowledged, .lockStepTurnID = ping});
    // Ignored, because it was already acknowledged.
    s.Say({.messageType = Type::PlayerHashAcknowledged, .lockStepTurnID = ping});
    // Marks the end of the round: the stream keeps its order, so both acknowledgements have been
    // handled when "joined" appears.
    s.Say({.messageType = Type::PlayerJoined});
    EXPECT_TRUE(s.Receives("joined "));
  }
  EXPECT_EQ(s.connector.minimumPing(), 100);
  EXPECT_EQ(s.connector.maximumPing(), 500);
  EXPECT_EQ(s.connector.averagePing(), 300);
  // One of the three pings, 500, is over the threshold. A repeated acknowledgement that counted
  // would change the fraction or the average of (100 + 500 + 300) / 3 = 300.
  EXPECT_FLOAT_EQ(s.connector.overThresholdFraction(), 1.0f / 3);

  // Removes the three hashes from the stream, so that the next message can be the KeepAlive.
  for (int i = 0; i < 3; ++i) EXPECT_EQ(s.NextMessage().messageType, Type::HashValueCommand);
  s.engine.Frame(2.001);
  s.connector.Process();
  EXPECT_EQ(s.NextMessage().messageType, Type::KeepAlive);
  // Together with the 2.001 seconds above, 30.001 seconds have passed since the last incoming
  // message, just over the limit of 30000 ms. The KeepAlive doesn't help, as it was outgoing.
  s.engine.Frame(28);
  s.connector.Process();
  EXPECT_EQ(s.errors, "RelayConnector:Disconnect No incoming message from relay server in 30000 ms\n");
  EXPECT_TRUE(s.Receives("failed "));
  EXPECT_EQ(s.connector.state(), State::Disconnected);
  s.connector.NotifyPlayersOfConfirmation(3);  // must not crash without a connection

  // The same connector can start again after a failure, and its ping statistics start from zero.
  s.connector.StartConnectionProcess(s.Token(), "ann", "secret");
  EXPECT_TRUE(s.Receives("waiting "));
  EXPECT_EQ(s.connector.averagePing(), 0);
  s.engine.Frame(60.001);  // the device was suspended for a minute
  s.connector.Process();
  EXPECT_EQ(s.TakeEvents(), "failed ");
}

// The tokens are empty, lack the last field, or have a port that is 0, above 65535 or not a
// number. The failure is reported within the call, without Process, and the state stays
// StartingUp.
TEST(RelayConnector, RejectsInvalidTokens) {
  for (const char* token : {"", "key:127.0.0.1:14000:gold:match", "key:127.0.0.1:0:gold:match:v7",
                            "key:127.0.0.1:65536:gold:match:v7", "key:127.0.0.1:14a:gold:match:v7"}) {
    Player s;
    s.connector.StartConnectionProcess(token, "ann", "secret");
    EXPECT_EQ(s.errors, "Bad battle relay token\n") << token;
    EXPECT_EQ(s.events, "failed ") << token;
    EXPECT_EQ(s.connector.state(), State::StartingUp) << token;
  }
}

}  // namespace
