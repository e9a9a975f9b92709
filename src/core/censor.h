// Masks offensive words in texts written by other players: "you *******". The words are listed in texts/censored.txt,
// one per line and case-sensitive. Server operators can replace the list; without it, nothing is masked.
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
  // An entry in the brackets 《》 stands for the word between them.
  explicit Censor(const std::vector<std::string_view>& censoredWords);

  std::string CensorText(std::string_view text) const;    // masks each letter with a star, also inside other words
  bool ContainsBannedWords(std::string_view text) const;  // only whole words, ignoring case

  // For editing the list: converts an entry with the wildcards * and ? to a regular expression (workbench censor).
  static std::string ToRegexPattern(std::string_view wildcardSearch);
  static std::string StarCensoredMatch(std::string_view match);

 private:
  std::vector<std::string> words;
  std::unordered_map<uint32_t, std::vector<size_t>> byFirstLetter;
};

// These use the list in the assets.
std::string CleanupString(std::string_view text);
bool ContainsBannedWords(std::string_view text);

}  // namespace core
