// Messages on the wire, each preceded by its length: the bytes they are written to and read from, and the codec
// interface for connections. Numbers are little-endian.
#pragma once

#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/names.h"

namespace engine {

// Reads bytes owned by the caller. Reading beyond the end raises nothing, but is remembered: ask Overrun().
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
  // A count of bytes, then the bytes. A count larger than the whole message reads as an empty text; one that is only
  // larger than the rest raises an error.
  std::string ReadString();
  std::string_view ReadBytes(size_t count);  // raises an error if fewer are left

 private:
  uint64_t ReadWhole(int size);

  std::string_view bytes;
  size_t position = 0;
  bool overrun = false;
};

// Gathers bytes up to a limit. Writing beyond it raises RoomIsFull.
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

  // Runs `body` and writes the length of its output in front of it.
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

// What a connection needs to know about its messages. Problems raise errors.
template <class Message>
class ISerializer {
 public:
  virtual ~ISerializer() = default;
  virtual bool TryReadLengthPrefix(ByteReader& stream, uint32_t& length) {  // false: not there yet
    const bool there = stream.Left() >= 4;
    length = there ? stream.ReadUInt32() : 0;
    return there;
  }
  virtual void SerializeWithLengthPrefix(ByteWriter& stream, const Message& message) = 0;
  virtual std::optional<Message> DeserializeWithLengthPrefix(ByteReader& stream) = 0;  // nothing: a frame without one
};

// Whether `received` begins with a whole frame, and which bytes it has. Nothing longer than `longest` is waited for.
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
