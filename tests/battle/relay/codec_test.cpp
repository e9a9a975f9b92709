// The binary format of relay messages. The expected bytes were worked out by hand.
#include <gtest/gtest.h>

#include "battle/relay/battle_relay_binary_serializer.h"

namespace {

using Type = NetworkMessage::MessageType;
using Codec = BattleRelayBinarySerializer;

// Turns raw bytes into lowercase hex, two digits per byte, so that a failed comparison prints
// readable text even where the bytes contain zeros.
std::string Hex(std::string_view bytes) {
  std::string text;
  for (const char byte : bytes) {
    // Two digits and the terminating zero that snprintf writes.
    char digits[3];
    // Without the cast a negative char would be widened with its sign: 0xC3 would format as
    // ffffffc3 and be cut to "ff" by the buffer size.
    std::snprintf(digits, sizeof digits, "%02x", uint8_t(byte));
    text += digits;
  }
  return text;
}

// The inverse of Hex. Digits are taken in pairs, so "2c01" gives the bytes 0x2C and 0x01; an empty
// text gives no bytes and an odd last digit is ignored.
std::string Bytes(std::string_view hex) {
  std::string bytes;
  // Comparing i + 1 with the size, rather than i with size() - 1, keeps the unsigned arithmetic
  // from wrapping on an empty text.
  for (size_t i = 0; i + 1 < hex.size(); i += 2) bytes += char(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
  return bytes;
}

std::string Frame(const NetworkMessage& message) {
  ByteWriter stream;
  Codec::WriteFrame(stream, message);
  return stream.Bytes();
}

// Decodes one frame from hex. The bytes sit in a named local so that they outlive the reader, and
// whatever ReadFrame throws reaches the caller.
NetworkMessage ReadHex(std::string_view hex) {
  const std::string bytes = Bytes(hex);
  ByteReader stream(bytes);
  return Codec::ReadFrame(stream);
}

// The values show width, sign and byte order: -1500 becomes 24fa followed by six ff bytes, a
// signed 64-bit little-endian number, and 258 becomes 02010000, which would read differently if
// reversed.
const GameAction Walled{.playerId = 1,
                        .actionPositionX = -1500,
                        .actionPositionY = 300000,
                        .targetSimulationFrame = 258,
                        .actionId = 3,
                        .actionType = ActionType::PlayRune,
                        .actionNumber = 7};
// 36 bytes: the player in 4, two positions of 8 each, then frame, id, type and number in 4 each. A
// change to the action's layout also changes the length at the front of each frame that embeds it.
const std::string WalledHex =
    "0100000024faffffffffffffe093040000000000020100000300000002000000"
    "07000000";

TEST(RelayCodec, MatchesReferenceBytes) {
  NetworkMessage identification{.messageType = Type::Identification};
  // The length prefix counts bytes, not characters: the last letter takes two bytes in UTF-8, so
  // three letters are announced as 4.
  identification.player0Identification = "ab\xC3\xA9";
  NetworkMessage start{.messageType = Type::StartGame, .gameSeed = 0xFFFFFFFE, .playerIndex = 1, .lockStepTurnID = 2};
  start.player0Identification = "a", start.player1Identification = "b", start.playerAction = Walled;
  NetworkMessage ready{.messageType = Type::StartBattle, .playerIndex = 1, .lockStepTurnID = 2};
  ready.playerAddress = "v";
  NetworkMessage turn{.messageType = Type::RequestConfirmCommand, .playerIndex = 1, .lockStepTurnID = 9};
  turn.command = std::make_shared<ComboCommand>();
  // Eight different bytes, so a swapped half or a wrong byte order shows; on the wire they run
  // from 08 down to 01.
  turn.command->simulationHashValue = 0x0102030405060708;
  turn.command->gameActions = {Walled, Walled};
  NetworkMessage end{.messageType = Type::EndBattle, .playerIndex = 1, .lockStepTurnID = 300};
  // Both lists are written as a count followed by 4-byte entries, the booleans included: {true,
  // false} becomes 2, 1, 0.
  end.gameCompletionInfo = {BattleCompletedReason::BadState, WinningPlayer::Player1, {3, -1}, {true, false}};
  NetworkMessage hash{.messageType = Type::HashValueCommand, .lockStepTurnID = 1, .simulationHashValue = 255};
  NetworkMessage action{.messageType = Type::PlayerActionCommand, .playerIndex = 1, .playerAction = Walled};
  // Each frame starts with the length of what follows, not counting the length itself. For the
  // single action that is 4 for the type, 4 for the player and 36 for the action: 44, or 2c.
  const struct {
    NetworkMessage message;
    std::string hex;
  } cases[] = {{{.messageType = Type::KeepAlive}, "0400000000000000"},
               {{.messageType = Type::StartGates}, "040000000e000000"},
               {{.messageType = Type::InvalidMatch}, "0400000011000000"},
               {identification,
                "100000000100000004000000"
                "6162c3a9"
                "00000000"},
               {start,
                "42000000"
                "02000000"
                "01000000"
                "feffffff"
                "02000000"
                "0100000061"
                "0100000062"
                "00000000" +
                    WalledHex},
               {ready,
                "11000000"
                "03000000"
                "01000000"
                "0100000076"
                "02000000"},
               {turn,
                "60000000"
                "04000000"
                "01000000"
                "09000000"
                "0807060504030201"
                "02000000" +
                    WalledHex + WalledHex},
               {{.messageType = Type::NotifyConfirmCommand, .lockStepTurnID = 1},
                "0c000000"
                "05000000"
                "00000000"
                "01000000"},
               {end,
                "2c000000"
                "06000000"
                "01000000"
                "2c010000"
                "02000000"
                "02000000"
                "02000000"
                "03000000"
                "ffffffff"
                "02000000"
                "01000000"
                "00000000"},
               {hash,
                "14000000"
                "07000000"
                "00000000"
                "01000000"
                "ff00000000000000"},
               {action,
                "2c000000"
                "08000000"
                "01000000" +
                    WalledHex},
               {{.messageType = Type::PlayerDisconnected, .playerIndex = 1},
                "08000000"
                "09000000"
                "01000000"},
               {{.messageType = Type::PlayerJoined, .playerIndex = 1},
                "08000000"
                "0a000000"
                "01000000"},
               {{.messageType = Type::PlayerHashAcknowledged, .lockStepTurnID = 1},
                "0c000000"
                "0c000000"
                "00000000"
                "01000000"},
               {{.messageType = Type::CatchUpQuickly, .lockStepTurnID = 1},
                "08000000"
                "0d000000"
                "01000000"},
               {{.messageType = Type::Emote, .gameSeed = 10, .playerIndex = 1, .lockStepTurnID = 2},
                "10000000"
                "10000000"
                "01000000"
                "02000000"
                "0a000000"}};
  for (const auto& c : cases) {
    EXPECT_EQ(Hex(Frame(c.message)), c.hex) << NameOf(c.message.messageType);
    // Reading and writing again must restore the same bytes, which catches a field that the reader
    // skips or misplaces.
    EXPECT_EQ(Hex(Frame(ReadHex(c.hex))), c.hex) << NameOf(c.message.messageType);
  }
  // Checks a decoded value directly, in the second action, so the reader must have advanced
  // correctly past the first. Index 6 is the turn message; inserting a case before it means
  // changing this number.
  EXPECT_EQ(ReadHex(cases[6].hex).command->gameActions[1].actionPositionX, -1500);
}

// Damaged input must end in an exception, whether the length, the type or an inner count is wrong.
// The count ffffff7f is 2147483647 with no action behind it, so it can't be believed before the
// remaining bytes are considered.
TEST(RelayCodec, RejectsMalformedMessages) {
  const struct {
    const char *what, *hex;
  } cases[] = {{"an empty frame", "00000000"},
               {"half a type", "020000000000"},
               {"an unused type", "040000000f000000"},
               {"an unknown type", "0400000012000000"},
               {"a negative type", "04000000ffffffff"},
               {"fewer bytes than the type needs",
                "08000000"
                "05000000"
                "00000000"},
               {"more bytes than the type needs",
                "08000000"
                "0e000000"
                "00000000"},
               {"fewer bytes than announced",
                "08000000"
                "0a000000"},
               {"two billion actions",
                "18000000"
                "04000000"
                "00000000"
                "00000000"
                "0000000000000000"
                "ffffff7f"},
               {"a negative number of results",
                "18000000"
                "06000000"
                "00000000"
                "00000000"
                "00000000"
                "00000000"
                "ffffffff"},
               {"a text longer than the message",
                "0c000000"
                "01000000"
                "06000000"
                "61626364"}};
  // Any standard exception counts, including one from std::stoi in Bytes, so the hex must stay
  // valid digits for a case to test the codec.
  for (const auto& c : cases) EXPECT_THROW(ReadHex(c.hex), std::exception) << c.what;
  EXPECT_THROW(Frame({.messageType = Type::UnusedDummyEntry1}), std::runtime_error);
}

// A datagram opens with three length-prefixed texts: a fixed marker, the match and the secret.
// Reading hands back the last two, while verifying compares them with expected ones.
TEST(RelayCodec, DatagramsStartWithMatchAndSecret) {
  const Codec::Starter mine{"match", "secret"};
  ByteWriter out;
  Codec::WriteUDPStarter(out, mine);
  EXPECT_EQ(out.Bytes(), Bytes("04000000766f6b74"
                               "050000006d61746368"
                               "06000000736563726574"));
  ByteReader in(out.Bytes());
  Codec::Starter from;
  EXPECT_TRUE(Codec::ReadUDPStarter(in, from));
  EXPECT_EQ(from, mine);
  ByteReader foreign("\4\0\0\0Vokt and so on");
  EXPECT_FALSE(Codec::ReadUDPStarter(foreign, from));

  // The explicit size keeps the embedded zeros, at which a plain literal would end. The match
  // differs, and the last text announces 16 bytes but has one, so verification must return false
  // and not throw.
  const std::string nonsense("\x04\0\0\0vokt\x05\0\0\0other\x10\0\0\0?", 22);
  // Verification gets a new reader at the start of the bytes, because the earlier one has already
  // read past the starter.
  ByteReader ours(out.Bytes()), others(nonsense);
  EXPECT_TRUE(Codec::VerifyUDPStarter(ours, mine));
  EXPECT_FALSE(Codec::VerifyUDPStarter(others, mine));
}

}  // namespace
