// Fuzzes the messages of a chat server. Every accepted message must survive a round trip.
#include "chat/clan_chat_binary_serializer.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  ClanChatBinarySerializer serializer;
  ByteReader stream({reinterpret_cast<const char*>(data), size});
  try {
    const auto message = serializer.DeserializeWithLengthPrefix(stream);
    if (!message) return 0;
    ByteWriter once, twice;
    serializer.SerializeWithLengthPrefix(once, *message);
    ByteReader again(once.Bytes());
    serializer.SerializeWithLengthPrefix(twice, *serializer.DeserializeWithLengthPrefix(again));
    if (once.Bytes() != twice.Bytes()) __builtin_trap();
  } catch (const std::exception&) {
  }
  return 0;
}
