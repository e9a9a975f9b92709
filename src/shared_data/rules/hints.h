// Hints that are displayed on loading screens.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/field.h"
#include "core/or_null.h"

struct Hint {
  bool isDisplayed = false;
  OrNull<std::string> EnglishText;
  OrNull<std::map<std::string, std::string, std::less<>>> Localizations;  // indexed by language

  std::string GetHintTextForLanguage(std::string_view languageCode) const;

  static constexpr auto Fields =
      FieldList(Field("isDisplayed", &Hint::isDisplayed), Field("EnglishText", &Hint::EnglishText),
                Field("Localizations", &Hint::Localizations));
};

struct HintsRuleset {
  OrNull<std::vector<Hint>> Hints;

  std::string GetHintText(int hintIndex, std::string_view languageCode) const;
  // Chooses a hint that was not among the last three; their indices are stored in lastSeenHints. Empty if there are no
  // hints.
  std::string GetRandomHint(std::vector<int>& lastSeenHints, std::string_view languageCode) const;
  std::string ToString() const;

  static constexpr auto Fields = FieldList(Field("Hints", &HintsRuleset::Hints));
};
