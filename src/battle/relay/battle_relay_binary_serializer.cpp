/*
 * Turns relay messages into bytes and back. Fields holds one list of fields per message type, and
 * both directions run through it: with a Writing it appends the values, with a Reading it fills
 * them in, and the C++ type of a field picks its encoding. A frame is cut out of its input before
 * it is parsed, so a bad one does not read into the next. The stream methods wrap WriteFrame and
 * ReadFrame and count the traffic. Datagrams begin with a starter, which is written and checked
 * separately.
 */
#include "battle/relay/battle_relay_binary_serializer.h"

#include <array>
#include <type_traits>

namespace {

using Type = NetworkMessage::MessageType;

constexpr std::string_view DatagramMark = "vokt";
// ActionSize is the number of bytes that ActionFields puts on the wire for one action, and has to
// change with that list. If it were too large, Count would reject valid lists.
constexpr size_t ActionSize = 36, NumberSize = 4;

// Reading and writing share the same lists of fields: wire(a, b, c), in the order of the bytes.
struct Writing {
  ByteWriter& stream;

  // The fold over the comma runs from left to right, so the bytes follow the order of the
  // arguments.
  template <class... Fields>
  void operator()(const Fields&... fields) {
    (Put(fields), ...);
  }
  void Put(int value) { stream.WriteInt32(value); }
  void Put(uint32_t value) { stream.WriteUInt32(value); }
  void Put(int64_t value) { stream.WriteInt64(value); }
  void Put(uint64_t value) { stream.WriteUInt64(value); }
  void Put(const std::string& value) { stream.WriteString(value); }
  template <class Enum>
  requires std::is_enum_v<Enum>
  void Put(Enum value) { stream.WriteInt32(int(value)); }
  void Put(const GameAction& action);
  void Put(const std::shared_ptr<ComboCommand>& command);
  template <class Item>
  void Put(const std::vector<Item>& items) {
    stream.WriteInt32(int(items.size()));
    for (const auto& item : items) (*this)(item);
  }
  // A flag is sent as a whole 32-bit number: three flags take 4 + 3 * 4 = 16 bytes, with their
  // count.
  void Put(const std::vector<bool>& items) {
    stream.WriteInt32(int(items.size()));
    for (const bool item : items) stream.WriteInt32(item);
  }
};

// The mirror image of Writing. Each Take has to consume exactly what the Put for the same type
// produced, or the fields after it shift.
struct Reading {
  ByteReader& stream;

  template <class... Fields>
  void operator()(Fields&... fields) {
    (Take(fields), ...);
  }
  void Take(int& value) { value = stream.ReadInt32(); }
  void Take(uint32_t& value) { value = stream.ReadUInt32(); }
  void Take(int64_t& value) { value = stream.ReadInt64(); }
  void Take(uint64_t& value) { value = stream.ReadUInt64(); }
  void Take(std::string& value) { value = stream.ReadString(); }
  // The number is cast without a check. For the message type, the throw at the end of Fields
  // catches a value that has no case.
  template <class Enum>
  requires std::is_enum_v<Enum>
  void Take(Enum& value) { value = Enum(stream.ReadInt32()); }
  void Take(GameAction& action);
  void Take(std::shared_ptr<ComboCommand>& command);
  template <class Item>
  void Take(std::vector<Item>& items) {
    // Count checks the length before resize allocates anything. Items other than actions are
    // assumed to take at least four bytes each.
    items.resize(Count(std::is_same_v<Item, GameAction> ? ActionSize : NumberSize));
    for (Item& item : items) Take(item);
  }
  // Elements of a vector<bool> are proxies, not bools that Take could bind to, hence the separate
  // overload and the loop by index.
  void Take(std::vector<bool>& items) {
    items.resize(Count(NumberSize));
    for (size_t i = 0; i < items.size(); ++i) items[i] = stream.ReadInt32() != 0;
  }
  // Rejects lists that are longer than the rest of the message, so that a peer cannot exhaust memory or time.
  size_t Count(size_t itemSize) {
    const int count = stream.ReadInt32();
    // Left no longer includes the count itself. With 80 bytes left, 80 / 36 allows two actions, so
    // a count of 3 is rejected. Dividing, unlike multiplying the count, cannot overflow.
    if (count < 0 || size_t(count) > stream.Left() / itemSize)
      throw std::out_of_range("a list of " + std::to_string(count) + " does not fit into its message");
    return size_t(count);
  }
};

// Action is deduced as const when writing and as mutable when reading, so one list serves both
// directions.
template <class Wire, class Action>
void ActionFields(Wire& wire, Action& action) {
  wire(action.playerId, action.actionPositionX, action.actionPositionY, action.targetSimulationFrame, action.actionId,
       action.actionType, action.actionNumber);
}

// Needs messageType to be set already, which is why the type goes first in a frame. The order of
// the arguments in each case is the wire format.
template <class Wire, class Message>
void Fields(Wire& wire, Message& message) {
  auto& end = message.gameCompletionInfo;
  switch (message.messageType) {
    case Type::KeepAlive:
    case Type::StartGates:
    case Type::InvalidMatch:
      return;
    case Type::Identification:
      return wire(message.player0Identification, message.player1Identification);
    case Type::StartGame:
      return wire(message.playerIndex, message.gameSeed, message.lockStepTurnID, message.player0Identification,
                  message.player1Identification, message.playerAddress, message.playerAction);
    case Type::StartBattle:
      return wire(message.playerIndex, message.playerAddress, message.lockStepTurnID);
    case Type::RequestConfirmCommand:
      return wire(message.playerIndex, message.lockStepTurnID, message.command);
    case Type::NotifyConfirmCommand:
    case Type::PlayerHashAcknowledged:
      return wire(message.playerIndex, message.lockStepTurnID);
    case Type::EndBattle:
      return wire(message.playerIndex, message.lockStepTurnID, end.completedReason, end.winner,
                  end.playerDestructionPoints, end.playerUsedRune);
    case Type::HashValueCommand:
      return wire(message.playerIndex, message.lockStepTurnID, message.simulationHashValue);
    case Type::PlayerActionCommand:
    case Type::PlayerActionAcknowledged:
      return wire(message.playerIndex, message.playerAction);
    case Type::PlayerDisconnected:
    case Type::PlayerJoined:
      return wire(message.playerIndex);
    case Type::CatchUpQuickly:
      return wire(message.lockStepTurnID);
    // The number of the emote travels in gameSeed.
    case Type::Emote:
      return wire(message.playerIndex, message.lockStepTurnID, message.gameSeed);
    case Type::UnusedDummyEntry1:
      break;
  }
  // Reached when writing as well as when reading, so a message of a type without a case cannot be
  // sent either.
  throw std::runtime_error("Unknown message type " + std::to_string(int(message.messageType)));
}

void Writing::Put(const GameAction& action) { ActionFields(*this, action); }
void Reading::Take(GameAction& action) { ActionFields(*this, action); }

void Writing::Put(const std::shared_ptr<ComboCommand>& command) {
  // A null command is written as an empty one, because the reader expects its fields in any case.
  // After reading, the pointer is therefore not null.
  static const ComboCommand Nothing;
  const ComboCommand& written = command ? *command : Nothing;
  (*this)(written.simulationHashValue, written.gameActions);
}
void Reading::Take(std::shared_ptr<ComboCommand>& command) {
  command = std::make_shared<ComboCommand>();
  (*this)(command->simulationHashValue, command->gameActions);
}

}  // namespace

// The names are indexed by the value of the type, so they must stay in the order of the enum. A
// negative value becomes a huge size_t and gives "unknown".
std::string_view NameOf(Type type) {
  static constexpr std::array<std::string_view, 18> Names{"KeepAlive",
                                                          "Identification",
                                                          "StartGame",
                                                          "StartBattle",
                                                          "RequestConfirmCommand",
                                                          "NotifyConfirmCommand",
                                                          "EndBattle",
                                                          "HashValueCommand",
                                                          "PlayerActionCommand",
                                                          "PlayerDisconnected",
                                                          "PlayerJoined",
                                                          "PlayerActionAcknowledged",
                                                          "PlayerHashAcknowledged",
                                                          "CatchUpQuickly",
                                                          "StartGates",
                                                          "UnusedDummyEntry1",
                                                          "Emote",
                                                          "InvalidMatch"};
  return size_t(type) < Names.size() ? Names[size_t(type)] : "unknown";
}

void BattleRelayBinarySerializer::SerializeWithLengthPrefix(ByteWriter& stream, const NetworkMessage& message) {
  // The stream may already hold other data, so the difference in size is counted. It includes the
  // length prefix. If WriteFrame throws, nothing is counted.
  const size_t start = stream.Bytes().size();
  WriteFrame(stream, message);
  ++packetsSent;
  bytesSent += int64_t(stream.Bytes().size() - start);
}

// Reports failure by the exception from ReadFrame, not by an empty optional.
std::optional<NetworkMessage> BattleRelayBinarySerializer::DeserializeWithLengthPrefix(ByteReader& stream) {
  const size_t start = stream.Position();
  NetworkMessage message = ReadFrame(stream);
  ++packetsReceived;
  bytesReceived += int64_t(stream.Position() - start);
  return message;
}

void BattleRelayBinarySerializer::WriteFrame(ByteWriter& stream, const NetworkMessage& message) {
  stream.WriteWithLength([&] {
    Writing wire{stream};
    wire(message.messageType);
    Fields(wire, message);
  });
}

NetworkMessage BattleRelayBinarySerializer::ReadFrame(ByteReader& stream) {
  const uint32_t length = stream.ReadUInt32();
  // The body gets its own reader, so that Left and Overrun refer to this frame alone.
  ByteReader body(stream.ReadBytes(length));
  Reading wire{body};
  NetworkMessage message;
  wire(message.messageType);
  Fields(wire, message);
  // Overrun means that the fields needed more bytes than the frame had. A KeepAlive consists of
  // just its four-byte type, so with a length of 8 it leaves 4 bytes and is rejected.
  if (body.Overrun() || body.Left() > 0)
    throw std::runtime_error("a " + std::string(NameOf(message.messageType)) + " message does not fit its length of " +
                             std::to_string(length));
  return message;
}

void BattleRelayBinarySerializer::WriteUDPStarter(ByteWriter& stream, const Starter& starter) {
  // The marker is converted because Put has an overload for std::string, but none for
  // std::string_view.
  Writing{stream}(std::string(DatagramMark), starter.matchGUID, starter.clientSecret);
}

bool BattleRelayBinarySerializer::ReadUDPStarter(ByteReader& stream, Starter& starter) {
  // With a wrong marker, the starter is left untouched. If the datagram ends too early, the result
  // is false too, but the starter may already be overwritten.
  if (stream.ReadString() != DatagramMark) return false;
  Reading{stream}(starter.matchGUID, starter.clientSecret);
  return !stream.Overrun();
}

bool BattleRelayBinarySerializer::VerifyUDPStarter(ByteReader& stream, const Starter& expected) {
  // The reads happen inside the condition, so the operands must keep the order of WriteUDPStarter.
  // After a match, the reader stands at the first frame.
  return stream.ReadString() == DatagramMark && stream.ReadString() == expected.matchGUID &&
         stream.ReadString() == expected.clientSecret && !stream.Overrun();
}
