// The protocol of the clan chat, against a server operated by the test.
#include <gtest/gtest.h>

#include "chat/clan_chat_connector.h"
#include "tests/wait_until.h"

namespace {

// Builds what the server would send: WriteString puts the length in front of the text. The length
// takes four bytes, which NextMessage cuts off again on the way back.
std::string Frame(std::string_view body) {
  ByteWriter stream;
  stream.WriteString(body);
  return stream.Bytes();
}

// The name must be the one that Join passes to the connector, because an acceptance for another
// player is reported as an error.
const std::string Accepted = Frame(R"({"messageType":4,"TargetPlayerId":"ann"})");

TEST(ClanChatCodec, WritesAllKeysAndToleratesMissingOnes) {
  ClanMessage message;
  message.messageType = ClanMessageType::Chat;
  // These are the UTF-8 bytes of "näh". The escape ends before the h, which is not a hexadecimal
  // digit. The expected text holds the same letter unescaped.
  message.MessageText = "n\xC3\xA4h";
  message.newClanOptions.Name = "Owls";
  ClanChatBinarySerializer serializer;
  ByteWriter stream;
  serializer.SerializeWithLengthPrefix(stream, message);
  // The whole frame is compared, so the order of the keys counts as well. Texts that were not set
  // are written as null, not as empty quotes.
  EXPECT_EQ(stream.Bytes(),
            Frame(R"({"id":null,"messageType":0,"ClanId":null,"InitiatingPlayer":null,"InitiatingPlayerRank":0,)"
                  R"("Date":"0001-01-01T00:00:00","MessageHeader":null,"MessageText":"näh","PlayerName":null,)"
                  R"("ReplayID":null,"CardRequest":0,"TotalAllowed":0,"TotalDonated":0,"TargetPlayerId":null,)"
                  R"("chatGUID":null,"sessionToken":null,"affectedPlayerId":null,"affectedPlayerName":null,)"
                  R"("affectedPlayerRank":0,"targetClanMessageId":null,"newClanOptions":{"Name":"Owls",)"
                  R"("Description":null,"Icon":0,"Background":0,"Border":0,"MinimumTier":0,"LocationType":0,)"
                  R"("Location":null,"Recruitment":0,"InactiveDaysAutoKick":0,"InactiveDaysAutoDemote":0},)"
                  R"("isHistoricalMessage":false,"RuneId":0,"RunePoints":0,"RuneLevel":0})"));
  // If good is false, reading must throw, and the last column is not looked at. Otherwise it tells
  // whether a message comes out: the text null is well formed but yields none, while an empty
  // frame yields a message.
  const struct {
    const char* what;
    std::string frame;
    bool good, message;
  } cases[] = {{"an empty frame", Frame(""), true, true},
               {"unknown keys", Frame(R"({"colour":3,"messageType":14})"), true, true},
               {"nothing", Frame("null"), true, false},
               {"half a record", Frame(R"({"id":)"), false, false},
               {"a list", Frame("[]"), false, false},
               {"a text instead of a number", Frame(R"({"RuneId":"x"})"), false, false},
               {"a thousand nested lists", Frame(std::string(1000, '[')), false, false}};
  for (const auto& c : cases) {
    ByteReader reader(c.frame);
    if (c.good)
      EXPECT_EQ(serializer.DeserializeWithLengthPrefix(reader).has_value(), c.message) << c.what;
    else
      EXPECT_THROW(serializer.DeserializeWithLengthPrefix(reader), std::exception) << c.what;
  }
}

// Both ends of the line in one thread: the connector under test and a listener that plays the
// server. The engine is declared first because the listener and the connector are built from it,
// and so it is also destroyed last.
struct Member final : IClanChatEventHandler {
  Engine engine;
  std::unique_ptr<TcpSocket> server;
  // Port 0 lets the system choose a free port, which Token then asks for. The callback keeps only
  // the newest connection.
  TcpListener listener{engine.Use<Network>(), 0,
                       [this](std::unique_ptr<TcpSocket> socket) { server = std::move(socket); }};
  std::string events;  // one word per event
  ClanChatConnector connector{engine};

  void ConnectionFailed() override { events += "failed "; }
  // Errors are cut after 40 characters, which is why some expected texts below end in the middle
  // of a word, such as "somebody els".
  void ConnectionError(const std::string& error) override { events += "error:" + error.substr(0, 40) + " "; }
  void ConnectionLogMessage(const std::string&) override {}
  void HandleClanMessage(const ClanMessage& message) override { events += message.MessageText + " "; }

  // Nothing moves by itself here. Between two checks of the condition, a frame of zero seconds and
  // a call of Process carry the data on without letting any game time pass.
  template <class Condition>
  bool WaitFor(Condition condition) {
    return WaitUntil(condition, LongEnough, [this] { engine.Frame(0), connector.Process(); });
  }
  // Waits until enough text has arrived and then compares all of it, so an additional event fails
  // the check too. The events are taken out in any case, and the next call starts from nothing.
  bool Receives(const std::string& wanted) {
    const bool inTime = WaitFor([&] { return events.size() >= wanted.size(); });
    const std::string all = std::exchange(events, {});
    return inTime && all == wanted ? true : (ADD_FAILURE() << "received: " << all, false);
  }
  // The connector takes the clan, the host, the port and the chat from the first four parts. The
  // fifth shows that more parts do no harm.
  std::string Token() { return "owls:127.0.0.1:" + std::to_string(listener.Port()) + ":chat7:more"; }
  // Bytes that arrive beyond the first whole frame stay in the buffer for the next call.
  std::string NextMessage() {  // returns the next message from the client
    ClanChatBinarySerializer serializer;
    std::string_view frame;
    EXPECT_TRUE(WaitFor([&] {
      received += server->ReceiveAll();
      return FindFrame(serializer, received, 4096, frame) == FrameFound::Whole;
    }));
    // The frame is a view into the buffer, so its text must be copied before the buffer is cut.
    const std::string body(frame.substr(4));
    received.erase(0, frame.size());
    return body;
  }
  std::string received;
  // Can be called again on a member whose connection has ended. The old socket is dropped first,
  // or the wait for a new one would succeed at once.
  void Join() {
    server.reset();
    ASSERT_TRUE(connector.StartConnectionProcess(*this, Token(), "session", "ann"));
    ASSERT_TRUE(WaitFor([&] { return server != nullptr; }));
    EXPECT_NE(NextMessage().find(R"("messageType":8,"ClanId":"owls","InitiatingPlayer":"ann")"), std::string::npos);
    server->Send(Accepted);
    ASSERT_TRUE(WaitFor([&] { return connector.ConnectionState() == ClanChatConnector::State::Connected; }));
  }
};

// The tokens are empty, lack the chat, have a port that is no number, and have one above 65535.
// Each must be refused before the connector leaves its first state.
TEST(ClanChatConnector, RejectsInvalidTokens) {
  Member s;
  for (const char* token :
       {"", "owls:127.0.0.1:14000", "owls:127.0.0.1:fourteen:chat7", "owls:127.0.0.1:70000:chat7"}) {
    EXPECT_FALSE(s.connector.StartConnectionProcess(s, token, "session", "ann")) << token;
    EXPECT_EQ(s.connector.ConnectionState(), ClanChatConnector::State::StartingUp) << token;
  }
}

TEST(ClanChatConnector, IdentifiesThePlayerAndForwardsMessages) {
  Member s;
  ASSERT_TRUE(s.connector.StartConnectionProcess(s, s.Token(), "session", "ann"));
  ASSERT_TRUE(s.WaitFor([&] { return s.server != nullptr; }));
  const std::string hello = s.NextMessage();
  for (const char* part : {R"("id":"")", R"("chatGUID":"chat7")", R"("sessionToken":"session")"})
    EXPECT_NE(hello.find(part), std::string::npos) << part;
  const std::string first = Frame(R"({"id":"9","MessageText":"first"})"), second = Frame(R"({"MessageText":"second"})");
  // Nine bytes are the length and five characters of the text. The first message must be delivered
  // while the second is still incomplete.
  s.server->Send(first + second.substr(0, 9));
  EXPECT_TRUE(s.Receives("first "));
  // The rest completes the second message. An acceptance for another player is reported but does
  // not connect.
  s.server->Send(second.substr(9) + Frame(R"({"messageType":4,"TargetPlayerId":"bo"})"));
  EXPECT_TRUE(s.Receives("second error:Got connection accepted for somebody els "));
  EXPECT_EQ(s.connector.ConnectionState(), ClanChatConnector::State::Connecting);
  // The first acceptance connects, and the second is only reported: the connection stays.
  s.server->Send(Accepted + Accepted);
  EXPECT_TRUE(s.Receives("error:Got connection accepted more than once! "));
  EXPECT_EQ(s.connector.ConnectionState(), ClanChatConnector::State::Connected);

  // After ten seconds without traffic, the connector sends a message of type 14 by itself, which
  // the server reads below.
  s.engine.Frame(10);
  s.connector.Process();
  EXPECT_EQ(s.connector.Traffic().packetsSent, 1);
  s.engine.Frame(0.001);
  EXPECT_NE(s.NextMessage().find(R"("messageType":14)"), std::string::npos);

  // Only the client's sending direction ends here: the server sees the end, yet its last message
  // still arrives. The connector reports the end when the server closes too, and can then be used
  // again.
  s.connector.CarefulDisconnect();
  EXPECT_TRUE(s.WaitFor([&] { return s.server->PeerClosed(); }));
  s.server->Send(Frame(R"({"MessageText":"bye"})"));
  s.server->CloseSending();
  EXPECT_TRUE(s.Receives("bye failed "));
  s.Join();
}

TEST(ClanChatConnector, EndsOnInvalidMessages) {
  ClanMessage large;
  ByteWriter empty;
  ClanChatBinarySerializer().SerializeWithLengthPrefix(empty, large);
  // Null takes four characters, empty quotes take two.
  large.MessageText = std::string(4096 - empty.Bytes().size() + 2, 'x');
  // The limit is 4096 bytes with the length included. The first frame announces 4093 bytes, which
  // makes 4097 with its prefix. Its string is given a size because the literal contains zeros.
  const struct {
    const char* what;
    std::function<void(Member&)> happens;
    const char* events;
  } cases[] = {{"a frame that is too long", [](Member& s) { s.server->Send(std::string("\xFD\x0F\0\0", 4)); },
                "error:Serialization error reading message: lon failed "},
               {"an endless frame", [](Member& s) { s.server->Send("\xFF\xFF\xFF\xFF"); },
                "error:Serialization error reading message: lon failed "},
               {"a malformed frame after a message",
                [](Member& s) { s.server->Send(Frame(R"({"MessageText":"a"})") + Frame("{")); },
                "a error:Serialization error reading message: lin failed "},
               {"a message of maximum length",
                [&](Member& s) {
                  EXPECT_TRUE(ClanChatConnector::Fits(large));
                  s.connector.SendMessage(large);
                  // 4096 less the four bytes of the length, which NextMessage has removed.
                  EXPECT_EQ(s.NextMessage().size(), 4092u);
                  s.events = "sent ";
                },
                "sent "},
               {"one character more",
                [&](Member& s) {
                  // The message is shared by the cases, so this one must come directly after the
                  // case that fills the limit exactly.
                  large.MessageText += "x";
                  EXPECT_FALSE(ClanChatConnector::Fits(large));
                  s.connector.SendMessage(large);
                },
                "error:Stream is not expandable failed "}};
  for (const auto& c : cases) {
    // Each case gets a new member, since most of them end the connection.
    Member s;
    s.Join();
    c.happens(s);
    EXPECT_TRUE(s.Receives(c.events)) << c.what;
  }
}

// Relies on nothing listening on port 1 of this machine.
TEST(ClanChatConnector, ReportsAFailedConnectionOnce) {
  Member s;
  ASSERT_TRUE(s.connector.StartConnectionProcess(s, "owls:127.0.0.1:1:chat7", "session", "ann"));
  EXPECT_TRUE(s.WaitFor([&] { return !s.events.empty(); }));
  // The counter lets several more rounds pass, in which a second report would show up in the
  // events.
  s.WaitFor([&, frames = 0]() mutable { return ++frames > 5; });
  EXPECT_EQ(s.events, "failed error:Connection refused ");
  EXPECT_EQ(s.connector.FailedAttempts(), 1);
  EXPECT_EQ(s.connector.ConnectionState(), ClanChatConnector::State::Disconnected);
}

}  // namespace
