// Masks offensive words in texts written by other players: "you *******". The words are listed in texts/censored.txt,
// one per line and case-sensitive. Operators of servers can replace the list; without one nothing is masked.
//
//   label->SetText(CleanupString(message.text));
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/names.h"

namespace core {

class Censor {
 public:
  // A word in the brackets 《》 is the word between them.
  explicit Censor(const std::vector<std::string_view>& censoredWords);

  std::string CensorText(std::string_view text) const;    // one star per letter, also inside other words
  bool ContainsBannedWords(std::string_view text) const;  // as a separate word, in any case

  // For editing the list: finds what a word would match that has * and ? in place of some letters (workbench censor).
  static std::string ToRegexPattern(std::string_view wildcardSearch);
  static std::string StarCensoredMatch(std::string_view match);

 private:
  std::vector<std::string> words;
  std::unordered_map<uint32_t, std::vector<size_t>> byFirstLetter;
};

// Uses the list in assets.
std::string CleanupString(std::string_view text);
bool ContainsBannedWords(std::string_view text);

}  // namespace core
