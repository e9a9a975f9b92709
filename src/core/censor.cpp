/*
 * Masks listed words in two steps. The words are indexed by their first character, so each
 * position of a text is compared only with those that could begin there; the words found are then
 * replaced in a copy. The free functions share one list, read at their first use, so a later
 * change of the asset folder does not affect it.
 */
#include "core/censor.h"

#include <algorithm>
#include <set>

#include "core/assets.h"
#include "core/files.h"
#include "core/letters.h"
#include "core/split.h"

namespace core {

namespace {

// Packs the bytes of the first character into one number: "é", which is C3 A9, gives 0xC3A9. An
// empty text gives 0.
uint32_t FirstLetter(std::string_view text) {
  uint32_t letter = 0;
  for (const char byte : UpToLetters(text, 1)) letter = letter << 8 | uint8_t(byte);
  return letter;
}

const Censor& ListedWords() {
  static const Censor censor = [] {
    std::string list = ReadFile(AssetPath("texts/censored.txt")).value_or("");
    // A line that ends in \r\n now leaves an empty part, which the constructor skips.
    std::ranges::replace(list, '\r', '\n');
    return Censor(Split(list, '\n'));
  }();
  return censor;
}

}  // namespace

Censor::Censor(const std::vector<std::string_view>& censoredWords) {
  constexpr std::string_view Opens = "《", Closes = "》";
  for (std::string_view word : censoredWords) {
    if (word.starts_with(Opens) && word.ends_with(Closes))
      word.remove_prefix(Opens.size()), word.remove_suffix(Closes.size());
    if (word.empty()) continue;
    byFirstLetter[FirstLetter(word)].push_back(words.size());
    words.emplace_back(word);
  }
}

std::string Censor::CensorText(std::string_view text) const {
  std::set<size_t> found;  // usually empty
  for (size_t at = 0; at < text.size(); ++at) {
    if (!BeginsLetter(text[at])) continue;
    const std::string_view rest = text.substr(at);
    const auto likely = byFirstLetter.find(FirstLetter(rest));
    if (likely == byFirstLetter.end()) continue;
    for (const size_t word : likely->second)
      if (rest.starts_with(words[word])) found.insert(word);
  }
  std::string clean(text);
  for (const size_t index : found) {  // in the order of the list, as one entry may mask what a later one would match
    const std::string &word = words[index], stars = StarCensoredMatch(word);
    // The stars take one byte per character, so the text may shrink. The search goes on behind
    // them, which also ends it for an entry that contains a star.
    for (size_t at = 0; (at = clean.find(word, at)) != clean.npos; at += stars.size())
      clean.replace(at, word.size(), stars);
  }
  return clean;
}

bool Censor::ContainsBannedWords(std::string_view text) const {
  // The whole text is a candidate too, or an entry with a space in it could not match.
  std::vector<std::string_view> candidates = Split(text, ' ');
  candidates.push_back(text);
  return std::ranges::any_of(words, [&](const std::string& word) {
    return std::ranges::any_of(candidates, [&](std::string_view one) { return SameIgnoringCase(one, word); });
  });
}

std::string Censor::ToRegexPattern(std::string_view wildcardSearch) {
  constexpr std::string_view Some = ".*?", AtBeginning = "(^\\b)*?", Marks = "\\^$.|+()[]{}";
  std::string pattern;
  for (const char letter : wildcardSearch) {
    if (Marks.find(letter) != Marks.npos) pattern += '\\';
    letter == '*' ? pattern += Some : pattern += letter == '?' ? '.' : letter;
  }
  // "*ab?" has become ".*?ab." by now and ends up as "(^\b)*?ab.".
  if (pattern.starts_with(Some)) pattern.replace(0, Some.size(), AtBeginning);
  return pattern;
}

std::string Censor::StarCensoredMatch(std::string_view match) { return std::string(LetterCount(match), '*'); }

std::string CleanupString(std::string_view text) { return ListedWords().CensorText(text); }
bool ContainsBannedWords(std::string_view text) { return ListedWords().ContainsBannedWords(text); }

}  // namespace core
