// Hides words that nobody should have to read in what others have written: "you *******". Which ones says a list beside
// the texts of the interface, texts/censored.txt: a word on each line, as it is written. Whoever runs servers puts his
// own in its place; without one nothing is hidden.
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

  std::string CensorText(std::string_view text) const;    // a star for each letter, also within other words
  bool ContainsBannedWords(std::string_view text) const;  // as a word of its own, in capitals or not

  // For those who write such a list: what a word with * and ? for some of its letters would find (workbench censor).
  static std::string ToRegexPattern(std::string_view wildcardSearch);
  static std::string StarCensoredMatch(std::string_view match);

 private:
  std::vector<std::string> words;
  std::unordered_map<uint32_t, std::vector<size_t>> byFirstLetter;
};

// By the list that lies there.
std::string CleanupString(std::string_view text);
bool ContainsBannedWords(std::string_view text);

}  // namespace core
