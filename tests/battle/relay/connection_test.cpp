/*
 * Runs a SerializedConnection against a relay socket on the same machine and checks what it
 * reports. The relay's end sends raw bytes, the connection reads them while the engine runs
 * frames, and ProcessMessages hands the messages over. Caller turns all events into one string, so
 * a test compares a whole history, such as "c12e" for connected, turns 1 and 2, then an error. The
 * string keeps growing, so later expectations repeat the earlier ones.
 */
#include "battle/relay/serialized_connection.h"
#include "relay_stage.h"

namespace {

using Type = NetworkMessage::MessageType;

struct Caller : RelayStage {
  std::shared_ptr<BattleRelayBinarySerializer> serializer = std::make_shared<BattleRelayBinarySerializer>();
  SerializedConnection<NetworkMessage> connection{engine.Use<NetworkThread>(), serializer};
  std::string events;  // c: connected, digits: turns of messages, e: error, f: failed
  std::string error;
  // Declared last and so destroyed first, before the strings that the handlers write to and before
  // the connection.
  std::vector<Subscription> subscriptions;

  Caller() {
    connection.serverAddress = "127.0.0.1";
    // The listener was opened on port 0, which lets the system pick a free port.
    connection.serverPort = listener.Port();
    subscriptions.push_back(connection.onConnectionComplete.Subscribe([this] { events += "c"; }));
    subscriptions.push_back(connection.onConnectionFailed.Subscribe([this] { events += "f"; }));
    subscriptions.push_back(connection.onReadMessage.Subscribe(
        [this](const NetworkMessage& message) { events += std::to_string(message.lockStepTurnID); }));
    subscriptions.push_back(connection.onConnectionError.Subscribe([this](const std::string& text) {
      events += "e";
      error = text;
    }));
  }
  // Calls ProcessMessages before each check until there are enough events, then compares all of
  // them, so an extra or misplaced event fails too. The client may report "c" before the listener
  // has stored its socket; waiting for relay as well lets tests use it straight away.
  bool Becomes(const std::string& wanted) {
    return WaitFor([&] {
             return connection.ProcessMessages(), events.size() >= wanted.size() && (relay || !wanted.starts_with("c"));
           }) &&
           events == wanted;
  }
};

const NetworkMessage Turn(int turn) { return {.messageType = Type::CatchUpQuickly, .lockStepTurnID = turn}; }

TEST(SerializedConnection, ReassemblesSplitFrames) {
  Caller s;
  s.connection.WriteMessage(Turn(9));  // dropped, because there is no connection yet
  EXPECT_TRUE(s.connection.Connect());
  EXPECT_FALSE(s.connection.Connect());
  ASSERT_TRUE(s.Becomes("c"));
  s.connection.WriteMessage(Turn(7));
  EXPECT_EQ(s.NextMessage().lockStepTurnID, 7);

  const std::string frames = s.Frame(Turn(1)) + s.Frame(Turn(2)) + s.Frame(Turn(3));
  // A frame of Turn takes 12 bytes, so 30 bytes hold two frames and 6 bytes of the third: its
  // 4-byte length and 2 bytes more. The next piece still leaves it 4 bytes short.
  s.relay->Send(frames.substr(0, 30));
  EXPECT_TRUE(s.Becomes("c12"));
  s.relay->Send(frames.substr(30, 2));
  EXPECT_TRUE(s.WaitFor([&] { return s.relay->Unsent() == 0; }));
  s.relay->Send(frames.substr(32));
  EXPECT_TRUE(s.Becomes("c123"));
  EXPECT_EQ(s.serializer->packetsSent, 1);
  EXPECT_EQ(s.serializer->bytesReceived, 36);

  s.Say(Turn(4));
  s.relay->CloseSending();
  EXPECT_TRUE(s.Becomes("c1234e"));
  EXPECT_EQ(s.error, "Zero bytes transferred, connection must have closed");
  EXPECT_FALSE(s.connection.isConnected());
  s.relay.reset();
  EXPECT_TRUE(s.connection.Connect());
  EXPECT_TRUE(s.Becomes("c1234ec"));
}

// The order of the cases matters, because they share large: the first fills its frame to 1024
// bytes including the length, the second adds one byte, and the sending case reuses those 1025
// bytes.
TEST(SerializedConnection, ReportsWhyItEnded) {
  NetworkMessage large{.messageType = Type::StartBattle};
  const size_t emptyFrame = RelayStage::Frame(large).size();
  const struct {
    const char* what;
    std::function<void(Caller&)> happens;
    std::string events, error;
  } cases[] = {
      {"the longest frame", [&](Caller& s) { large.playerAddress = std::string(1024 - emptyFrame, 'x'), s.Say(large); },
       "c0", ""},
      {"one byte more", [&](Caller& s) { large.playerAddress += "x", s.Say(large); }, "ce", "Zero bytes"},
      {"a frame with an endless length", [](Caller& s) { s.relay->Send("\xFF\xFF\xFF\xFF"); }, "ce", "Zero bytes"},
      {"a malformed frame after a message",
       [](Caller& s) { s.Say(Turn(5)), s.relay->Send(std::string("\4\0\0\0\x0F\0\0\0", 8)); }, "c5e",
       "Serialization error reading message: Unknown message type 15"},
      {"a message too long to send", [&](Caller& s) { s.connection.WriteMessage(large); }, "ce",
       "Unable to serialize outgoing message, must be too big"},
      {"a message of an unknown type", [](Caller& s) { s.connection.WriteMessage({.messageType = Type(15)}); }, "ce",
       "Unknown message type 15"},
      {"a deliberate disconnect", [](Caller& s) { s.connection.Disconnect(); }, "ce", "Zero bytes"}};
  for (const auto& c : cases) {
    Caller s;
    s.connection.Connect();
    ASSERT_TRUE(s.Becomes("c")) << c.what;
    c.happens(s);
    EXPECT_TRUE(s.Becomes(c.events)) << c.what << ": " << s.events;
    EXPECT_TRUE(s.error.starts_with(c.error)) << c.what << ": " << s.error;
  }
}

TEST(SerializedConnection, ReportsFailedConnections) {
  Caller s;
  s.connection.serverPort = 1;
  s.connection.Connect();
  EXPECT_TRUE(s.Becomes("ef"));
  s.connection.Connect();
  s.connection.Disconnect();  // while it is still connecting
  EXPECT_TRUE(s.Becomes("efef"));
  // An unresolvable address adds just "e", where a refused or abandoned attempt adds "ef".
  s.connection.serverAddress = "no such host";
  s.connection.Connect();
  EXPECT_TRUE(s.Becomes("efefe"));
  EXPECT_TRUE(s.error.starts_with("Unable to resolve host address: ")) << s.error;
}

// If a relay sends too much, the relay must wait. The client's memory must not grow.
TEST(SerializedConnection, LimitsUnhandledMessages) {
  Caller s;
  s.connection.Connect();
  ASSERT_TRUE(s.Becomes("c"));
  std::string flood;
  for (int i = 0; i < 10000; ++i) flood += s.Frame(Turn(1));
  constexpr int Floods = 10;
  // Ten floods hold 100000 messages. Nothing calls ProcessMessages during the 200 frames below, so
  // the connection must stop reading before half of them are in.
  for (int i = 0; i < Floods; ++i) s.relay->Send(flood);
  for (int i = 0; i < 200; ++i) s.engine.Frame(0), std::this_thread::sleep_for(std::chrono::milliseconds(1));
  EXPECT_LT(s.serializer->packetsReceived, 50000);
  // Each message adds one digit and the connection added "c", which makes 100001 characters if
  // none was lost.
  EXPECT_TRUE(s.WaitFor([&] { return s.connection.ProcessMessages(), s.events.size() == Floods * 10000 + 1; }, 60));
}

TEST(SerializedConnection, CanBeDisposedByAMessageHandler) {
  Caller s;
  s.connection.Connect();
  ASSERT_TRUE(s.Becomes("c"));
  const Subscription drop =
      s.connection.onReadMessage.Subscribe([&](const NetworkMessage&) { s.connection.Dispose(); });
  s.relay->Send(s.Frame(Turn(1)) + s.Frame(Turn(2)));
  // Both messages must be queued before the first is handled, and this wait doesn't call
  // ProcessMessages. "c1" then shows that the second is dropped after Dispose.
  EXPECT_TRUE(s.WaitFor([&] { return s.serializer->packetsReceived == 2; }));
  EXPECT_TRUE(s.Becomes("c1"));
  EXPECT_TRUE(s.WaitFor([&] { return s.relay->PeerClosed() || s.relay->Now() == TcpSocket::State::Closed; }));
}

}  // namespace
