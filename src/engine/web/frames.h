// Length-prefixed binary messages: the buffers they are read from and written to, and the serializer interface for
// connections. Numbers are little-endian.
#pragma once

#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/names.h"

namespace engine {

// Reads from bytes owned by the caller. Reading beyond the end does not throw, but sets Overrun().
class ByteReader {
 public:
  explicit ByteReader(std::string_view bytes) : bytes(bytes) {}

  size_t Position() const { return position; }
  size_t Length() const { return bytes.size(); }
  size_t Left() const { return bytes.size() - position; }
  bool Overrun() const { return overrun; }

  int32_t ReadInt32() { return int32_t(ReadWhole(4)); }
  uint32_t ReadUInt32() { return uint32_t(ReadWhole(4)); }
  int64_t ReadInt64() { return int64_t(ReadWhole(8)); }
  uint64_t ReadUInt64() { return ReadWhole(8); }
  // Reads a length and that many bytes. A length beyond the whole message gives an empty string; one that only exceeds
  // the remaining bytes throws.
  std::string ReadString();
  std::string_view ReadBytes(size_t count);  // throws if fewer are left

 private:
  uint64_t ReadWhole(int size);

  std::string_view bytes;
  size_t position = 0;
  bool overrun = false;
};

// Collects bytes up to a limit. Writing beyond it throws RoomIsFull.
struct RoomIsFull : std::runtime_error {
  RoomIsFull() : std::runtime_error("Stream is not expandable") {}
};

class ByteWriter {
 public:
  explicit ByteWriter(size_t most = SIZE_MAX) : most(most) {}
  const std::string& Bytes() const { return bytes; }

  void WriteInt32(int32_t value) { WriteWhole(uint32_t(value), 4); }
  void WriteUInt32(uint32_t value) { WriteWhole(value, 4); }
  void WriteInt64(int64_t value) { WriteWhole(uint64_t(value), 8); }
  void WriteUInt64(uint64_t value) { WriteWhole(value, 8); }
  void WriteString(std::string_view text);
  void WriteBytes(std::string_view more);

  // Runs `body` and prefixes its output with the length.
  template <class Body>
  void WriteWithLength(Body&& body) {
    const size_t start = bytes.size();
    WriteUInt32(0);
    body();
    PutLength(start);
  }

 private:
  void WriteWhole(uint64_t value, int size);
  void PutLength(size_t start);

  std::string bytes;
  size_t most;
};

// What a connection needs to know about its messages. Errors are reported as exceptions.
template <class Message>
class ISerializer {
 public:
  virtual ~ISerializer() = default;
  virtual bool TryReadLengthPrefix(ByteReader& stream, uint32_t& length) {  // returns false if more bytes are needed
    const bool there = stream.Left() >= 4;
    length = there ? stream.ReadUInt32() : 0;
    return there;
  }
  virtual void SerializeWithLengthPrefix(ByteWriter& stream, const Message& message) = 0;
  // Empty for a frame without a message.
  virtual std::optional<Message> DeserializeWithLengthPrefix(ByteReader& stream) = 0;
};

// Checks whether `received` starts with a complete frame, and which bytes it contains. Frames longer than `longest` are
// rejected.
enum class FrameFound { Whole, Part, TooLong };

template <class Message>
FrameFound FindFrame(ISerializer<Message>& serializer, std::string_view received, size_t longest,
                     std::string_view& frame) {
  ByteReader prefix(received);
  uint32_t length = 0;
  if (!serializer.TryReadLengthPrefix(prefix, length)) return FrameFound::Part;
  const uint64_t whole = prefix.Position() + uint64_t(length);
  if (whole > longest) return FrameFound::TooLong;
  if (whole > received.size()) return FrameFound::Part;
  frame = received.substr(0, size_t(whole));
  return FrameFound::Whole;
}

}  // namespace engine
