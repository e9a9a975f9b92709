// The letters of a text in UTF-8.
#pragma once

#include <algorithm>
#include <string_view>

namespace core {

constexpr bool BeginsLetter(char byte) { return (byte & 0xC0) != 0x80; }  // the others go on with one

inline size_t LetterCount(std::string_view text) { return size_t(std::ranges::count_if(text, BeginsLetter)); }

// As much of it as fits, without cutting a letter in two.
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
