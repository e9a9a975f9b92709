/*
 * Chooses challenge texts by language, works out the chest that a run has earned, and finds
 * challenges by id. An empty text counts as missing, which lets the fillers add every language
 * without hiding the English text.
 */
#include "shared_data/rules/challenge_rules.h"

#include "core/letters.h"
#include "shared_data/json.h"
#include "shared_data/rules/find.h"

namespace {
constexpr std::string_view Languages[] = {"en", "es", "id", "fr", "it", "pt-br", "ru", "ko", "ja", "zh-cn", "zh-tw"};
}

ChallengeRule::TextByLanguage ChallengeRule::InEnglishOnly(std::string_view text) {
  TextByLanguage texts{{"de", ""}};
  for (const std::string_view language : Languages) texts.emplace(language, "");
  texts["en"] = text;
  return texts;
}

std::string ChallengeRule::In(const TextByLanguage& texts, std::string_view languageCode) {
  // Lower case makes "PT-BR" match the key "pt-br". If English is missing too, the result is
  // empty.
  for (const std::string& language : {LowerCase(std::string(languageCode)), std::string("en")})
    if (const auto found = texts.find(language); found != texts.end() && !found->second.empty()) return found->second;
  return "";
}

void ChallengeRule::FillOutLanguages() {
  // `emplace` keeps texts that are already there.
  for (TextByLanguage* texts : {&DisplayName, &SubTitle, &Description})
    for (const std::string_view language : Languages) texts->emplace(language, "");
}

ChestContentsRarityRule ChallengeRule::ChestOf(const ChallengeState& run) const {
  ChestContentsRarityRule chest = ChestContents;
  const bool playedOut = (MaxLosses > 0 && run.Losses >= MaxLosses) || run.Wins >= MaxWins;
  // Giving up removes only the base amounts: with 10 base cards and 2 per win, three wins yield 6
  // cards instead of 16.
  if (run.Complete && !playedOut) chest.GoldMinBase = chest.GoldMaxBase = chest.CardCountBase = 0;
  return chest;
}

const ChallengeRule* ChallengesRuleset::FindChallenge(std::string_view challengeID) const {
  for (const ChallengeRule& challenge : Challenges)
    if (challenge.Id == challengeID) return &challenge;
  return nullptr;
}

std::string ChallengesRuleset::ToString() const { return WriteJson(*this); }
