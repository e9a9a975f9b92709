// Characters of a UTF-8 text. The functions that ignore or change case only know the letters A to Z.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "core/names.h"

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

constexpr char ToLower(char letter) { return letter >= 'A' && letter <= 'Z' ? char(letter + 32) : letter; }
inline std::string LowerCase(std::string text) {
  for (char& letter : text) letter = ToLower(letter);
  return text;
}
inline bool SameIgnoringCase(std::string_view a, std::string_view b) {
  return std::ranges::equal(a, b, {}, ToLower, ToLower);
}

}  // namespace core
