/*
 * Prints each text as the filter leaves it and says whether it would be refused as a name; a text
 * with wildcards is also tried as an entry on the game's English and German texts.
 */
#include "programs/workbench/try_censor.h"

#include <iostream>
#include <map>
#include <regex>
#include <string>

#include "core/assets.h"
#include "core/censor.h"
#include "core/files.h"
#include "core/record.h"

// Lists the game's own texts that a new entry would mask, which is nearly always a mistake.
static void PrintHits(const std::string& entry) {
  const std::regex pattern(Censor::ToRegexPattern(entry));
  for (const char* language : {"en", "de"}) {
    const std::string file = std::string("texts/") + language + ".json";
    // A missing file counts as an empty list, so that language has no hits and the tool goes on.
    Read<std::map<std::string, std::string>> texts{ReadFile(AssetPath(file)).value_or("{}")};
    for (const auto& [key, text] : *texts) {
      std::string clean;
      // The end of the last hit. For "a bad day" with the hit "bad", "a " is copied, then the
      // masked word, and " day" follows when the line is printed.
      auto rest = text.begin();
      for (std::sregex_iterator hit(text.begin(), text.end(), pattern), end; hit != end; ++hit) {
        clean.append(rest, text.begin() + hit->position());
        clean += Censor::StarCensoredMatch(hit->str());
        rest = text.begin() + hit->position() + hit->length();
      }
      // Still empty if nothing was hit, so untouched texts are not listed.
      if (!clean.empty())
        std::cout << "  would hide " << language << " " << key << ": " << clean.append(rest, text.end()) << "\n";
    }
  }
}

int TryCensor(std::span<char*> texts) {
  for (const std::string text : texts) {
    std::cout << CleanupString(text) << (ContainsBannedWords(text) ? "  (no name)" : "") << "\n";
    if (text.find_first_of("*?") != text.npos) PrintHits(text);
  }
  return 0;
}
