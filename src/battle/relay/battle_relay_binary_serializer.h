// The binary format of relay messages. The relay uses the same format, so all sizes and orders are fixed.
//
// On the stream, each message is a frame: the length of the rest, the message type, and the fields for that type. A
// datagram starts with a "starter" (a marker, the match and the client's secret), which can be followed by frames.
#pragma once

#include <atomic>

#include "battle/relay/network_message.h"
#include "engine/web/frames.h"

class BattleRelayBinarySerializer final : public ISerializer<NetworkMessage> {
 public:
  // Traffic on the stream. Atomic because the connection's thread updates it, too.
  std::atomic<int> packetsSent = 0, packetsReceived = 0;
  std::atomic<int64_t> bytesSent = 0, bytesReceived = 0;

  void SerializeWithLengthPrefix(ByteWriter& stream, const NetworkMessage& message) override;
  std::optional<NetworkMessage> DeserializeWithLengthPrefix(ByteReader& stream) override;

  // Raises an error if the type is unknown, or if the frame is longer or shorter than its message.
  static void WriteFrame(ByteWriter& stream, const NetworkMessage& message);
  static NetworkMessage ReadFrame(ByteReader& stream);

  struct Starter {
    std::string matchGUID, clientSecret;
    friend bool operator==(const Starter&, const Starter&) = default;
  };
  static void WriteUDPStarter(ByteWriter& stream, const Starter& starter);
  // False if the datagram does not start with the marker.
  static bool ReadUDPStarter(ByteReader& stream, Starter& starter);
  // Stops at the first difference, because the rest of a foreign datagram may be malformed.
  static bool VerifyUDPStarter(ByteReader& stream, const Starter& expected);
};
