/*
 * Moves numbers as single bytes, lowest first, so the format does not depend on the machine.
 * Everything appended passes through WriteBytes, which enforces the limit.
 */
#include "engine/web/frames.h"

namespace engine {

// Bytes beyond the end count as 0xFF, so that invalid input gives the same number on every device.
uint64_t ByteReader::ReadWhole(int size) {
  uint64_t value = 0;
  for (int i = 0; i < size; ++i) {
    const bool there = position < bytes.size();
    // A missing byte is -1 in 64 bits, so it subtracts 1 << (8 * i) from the value.
    const uint64_t byte = there ? uint8_t(bytes[position++]) : ~uint64_t{0};
    overrun |= !there;
    value += byte << (8 * i);
  }
  return value;
}

std::string ByteReader::ReadString() {
  const int32_t count = ReadInt32();
  if (count < 1 || size_t(count) > bytes.size()) return {};
  return std::string(ReadBytes(size_t(count)));
}

std::string_view ByteReader::ReadBytes(size_t count) {
  if (count > Left()) throw std::out_of_range("Stream does not contain enough bytes for encoded string");
  const std::string_view found = bytes.substr(position, count);
  position += count;
  return found;
}

void ByteWriter::WriteString(std::string_view text) {
  WriteInt32(int32_t(text.size()));
  WriteBytes(text);
}

void ByteWriter::WriteBytes(std::string_view more) {
  // `bytes` stays within `most`, so this subtraction cannot wrap, as a sum could. Throwing first
  // leaves the buffer unchanged.
  if (more.size() > most - bytes.size()) throw RoomIsFull();
  bytes += more;
}

void ByteWriter::WriteWhole(uint64_t value, int size) {
  char digits[8];
  for (int i = 0; i < size; ++i) digits[i] = char(value >> (8 * i));
  WriteBytes({digits, size_t(size)});
}

void ByteWriter::PutLength(size_t start) {
  // The length excludes its own 4 bytes: from start 10 to size 30 it is 16.
  const size_t length = bytes.size() - start - 4;
  for (size_t i = 0; i < 4; ++i) bytes[start + i] = char(length >> (8 * i));
}

}  // namespace engine
