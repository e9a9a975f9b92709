// Fuzzes the messages of a relay, from streams and datagrams. Every accepted message must survive a round trip.
#include "battle/relay/battle_relay_binary_serializer.h"

using Codec = BattleRelayBinarySerializer;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  const std::string_view bytes(reinterpret_cast<const char*>(data), size);
  try {
    ByteReader stream(bytes);
    Codec::Starter starter;
    if (!Codec::ReadUDPStarter(stream, starter)) stream = ByteReader(bytes);
    while (stream.Left() > 0) {
      ByteWriter once, twice;
      Codec::WriteFrame(once, Codec::ReadFrame(stream));
      ByteReader again(once.Bytes());
      Codec::WriteFrame(twice, Codec::ReadFrame(again));
      if (once.Bytes() != twice.Bytes()) __builtin_trap();
    }
  } catch (const std::exception&) {
  }
  return 0;
}
