/*
 * Converts clan messages to and from length-prefixed JSON and counts the traffic in both
 * directions.
 */
#include "chat/clan_chat_binary_serializer.h"

#include "core/record.h"

void ClanChatBinarySerializer::SerializeWithLengthPrefix(ByteWriter& stream, const ClanMessage& message) {
  // The stream may already hold data, so the bytes are counted as a difference.
  const size_t start = stream.Bytes().size();
  stream.WriteWithLength([&] { stream.WriteBytes(WriteJson(message)); });
  ++packetsSent;
  bytesSent += int64_t(stream.Bytes().size() - start);
}

std::optional<ClanMessage> ClanChatBinarySerializer::DeserializeWithLengthPrefix(ByteReader& stream) {
  const size_t start = stream.Position();
  const uint32_t length = stream.ReadUInt32();
  const std::string_view body = stream.ReadBytes(length);
  ++packetsReceived;
  bytesReceived += int64_t(stream.Position() - start);
  if (body.empty()) return ClanMessage{};
  // A JSON null counts as a received packet but yields no message, while malformed JSON throws.
  if (body == "null") return {};
  Read<ClanMessage> message{body};
  if (!message) throw std::runtime_error(message.Problem());
  return std::move(*message);
}
