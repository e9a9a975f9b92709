// The format of clan messages: the length, followed by the message as JSON.
#pragma once

#include "engine/web/frames.h"
#include "shared_data/rules/clan_message.h"

class ClanChatBinarySerializer final : public ISerializer<ClanMessage> {
 public:
  int packetsSent = 0, packetsReceived = 0;
  int64_t bytesSent = 0, bytesReceived = 0;

  void SerializeWithLengthPrefix(ByteWriter& stream, const ClanMessage& message) override;
  // An empty frame yields a default message.
  std::optional<ClanMessage> DeserializeWithLengthPrefix(ByteReader& stream) override;
};
