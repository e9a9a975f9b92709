// Characters of a UTF-8 text.
#pragma once

#include <algorithm>
#include <string_view>

namespace core {

constexpr bool BeginsLetter(char byte) { return (byte & 0xC0) != 0x80; }  // false for continuation bytes

inline size_t LetterCount(std::string_view text) { return size_t(std::ranges::count_if(text, BeginsLetter)); }

// The longest prefix of at most `most` bytes that does not split a character.
inline std::string_view UpToBytes(std::string_view text, size_t most) {
  if (most >= text.size()) return text;
  while (most > 0 && !BeginsLetter(text[most])) --most;
  return text.substr(0, most);
}

inline std::string_view UpToLetters(std::string_view text, size_t most) {
  for (size_t i = 0; i < text.size(); ++i)
    if (BeginsLetter(text[i]) && most-- == 0) return text.substr(0, i);
  return text;
}

}  // namespace core
