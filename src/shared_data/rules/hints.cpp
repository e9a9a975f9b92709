/*
 * Returns loading-screen hints in a requested language, by index or at random. A hint without a
 * text in that language falls back to English. An index outside the list gives an empty text.
 */
#include "shared_data/rules/hints.h"

#include <algorithm>

#include "core/record.h"
#include "shared_data/rules/constants.h"
#include "shared_data/rules/find.h"

std::string Hint::GetHintTextForLanguage(std::string_view languageCode) const {
  const auto found = Localizations.find(languageCode);
  return found == Localizations.end() ? EnglishText : found->second;
}

std::string HintsRuleset::GetHintText(int hintIndex, std::string_view languageCode) const {
  const Hint* hint = EntryAt(Hints, hintIndex);
  return hint ? hint->GetHintTextForLanguage(languageCode) : "";
}

std::string HintsRuleset::GetRandomHint(std::vector<int>& lastSeenHints, std::string_view languageCode) const {
  if (Hints.empty()) return "";
  const auto seen = [&](int hint) {
    return std::find(lastSeenHints.begin(), lastSeenHints.end(), hint) != lastSeenHints.end();
  };
  int drawn = 0;
  // Once as many indices are remembered as there are hints, an unseen one may not exist and
  // redrawing might never end, so any draw is accepted. With three hints and an empty list, that
  // is from the fourth call on.
  do {
    drawn = ThreadSafeRandom::GetRandom().Whole(0, int(Hints.size()));
  } while (lastSeenHints.size() < Hints.size() && seen(drawn));
  lastSeenHints.push_back(drawn);
  if (lastSeenHints.size() > 3) lastSeenHints.erase(lastSeenHints.begin());
  return GetHintText(drawn, languageCode);
}

std::string HintsRuleset::ToString() const { return WriteJson(*this, true); }
