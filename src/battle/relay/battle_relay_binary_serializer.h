// The binary format of relay messages. The relay uses the same format, so every size and order here is fixed.
//
// On the stream each message is a frame: the length of what follows, the type, and the fields of that type. A datagram
// begins with a starter - a mark, the match, and the client's secret - which frames may follow.
#pragma once

#include <atomic>

#include "battle/relay/network_message.h"
#include "engine/web/frames.h"

class BattleRelayBinarySerializer final : public ISerializer<NetworkMessage> {
 public:
  // The traffic on the stream. Also written by the connection's thread.
  std::atomic<int> packetsSent = 0, packetsReceived = 0;
  std::atomic<int64_t> bytesSent = 0, bytesReceived = 0;

  void SerializeWithLengthPrefix(ByteWriter& stream, const NetworkMessage& message) override;
  std::optional<NetworkMessage> DeserializeWithLengthPrefix(ByteReader& stream) override;

  // A frame that its message does not fill exactly raises an error, as does an unknown type.
  static void WriteFrame(ByteWriter& stream, const NetworkMessage& message);
  static NetworkMessage ReadFrame(ByteReader& stream);

  struct Starter {
    std::string matchGUID, clientSecret;
    friend bool operator==(const Starter&, const Starter&) = default;
  };
  static void WriteUDPStarter(ByteWriter& stream, const Starter& starter);
  static bool ReadUDPStarter(ByteReader& stream, Starter& starter);  // false: a datagram from somebody else
  // Reads no further than to the first difference: what is not for us need not make sense.
  static bool VerifyUDPStarter(ByteReader& stream, const Starter& expected);
};
