// Challenges: a series of battles that ends after a number of losses. Its reward is a chest that grows with each win.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/datetime.h"
#include "shared_data/player/cards.h"
#include "shared_data/player/challenge_state.h"
#include "shared_data/rules/chest_rules.h"

// Rewards tied to a number of wins, apart from the challenge's chest. Amounts default to nothing,
// so a rule needs to state only what it gives.
struct OneTimeChallengeRewardRule {
  int WinsRequired = 1;
  int GoldAward = 0;
  int GemAward = 0;
  int DustAward = 0;
  OrNull<std::vector<GenericChestAward>> ChestAwards = Empty;
  OrNull<std::map<int, int>> CardAward = Empty;  // card id -> number of copies

  static constexpr auto Fields = FieldList(Field("WinsRequired", &OneTimeChallengeRewardRule::WinsRequired),
                                           Field("GoldAward", &OneTimeChallengeRewardRule::GoldAward),
                                           Field("GemAward", &OneTimeChallengeRewardRule::GemAward),
                                           Field("DustAward", &OneTimeChallengeRewardRule::DustAward),
                                           Field("ChestAwards", &OneTimeChallengeRewardRule::ChestAwards),
                                           Field("CardAward", &OneTimeChallengeRewardRule::CardAward));
};

// A prepared deck with its kingdom, as listed in a challenge's `overrideDecks`.
struct ChallengeDeck {
  int Kingdom = 0;
  // The member hides the type of the same name, hence the leading colons.
  OrNull<::Deck> Deck;

  static constexpr auto Fields =
      FieldList(Field("Kingdom", &ChallengeDeck::Kingdom), Field("Deck", &ChallengeDeck::Deck));
};

// One challenge: its entry terms, dates, texts, limits and rewards. A run is measured against
// MaxLosses and MaxWins, and its number of wins takes the place of the tier when the chest's
// contents are computed.
struct ChallengeRule {
  using TextByLanguage = std::map<std::string, std::string>;

  // Ids should be unique, because FindChallenge returns the first match. Rules that keep this
  // default cannot be told apart.
  OrNull<std::string> Id = "CHALLENGE_1";
  int GemEntryFee = 0;
  bool FirstEntryFree = false;
  DateTime StartDate;
  // A rule without an end date gets the latest possible one.
  DateTime EndDate = DateTime::Latest();
  DateTime DisplayUpcomingStart = DateTime::Latest();
  // The defaults have text in English only, so every language shows the English one until a
  // translation is set.
  OrNull<TextByLanguage> DisplayName = InEnglishOnly("Challenge Name");
  OrNull<TextByLanguage> SubTitle = InEnglishOnly("Subtitle");
  OrNull<TextByLanguage> Description = InEnglishOnly("Description");
  // With 0 or less there is no limit on losses, and only wins or giving up end the run.
  int MaxLosses = 3;
  // Unlike MaxLosses, 0 does not switch this limit off: a run would be over before its first
  // battle.
  int MaxWins = 12;
  // With a GoldMinBase of 100 and a GoldMinPerTier of 50, for example, 12 wins give at least 700
  // gold.
  ChestContentsRarityRule ChestContents;  // its values per tier apply per win instead
  OrNull<std::vector<OneTimeChallengeRewardRule>> OneTimeRewards = Empty;
  bool isStandard = false;
  OrNull<std::string> customBattleRulesetSuffix;
  OrNull<std::vector<ChallengeDeck>> overrideDecks = Empty;
  bool allowCardOfTheDay = false;
  bool allowRune = false;

  // The language is a code such as "pt-br". Texts that are not available in that language are returned in English.
  std::string GetDisplayName(std::string_view languageCode) const { return In(DisplayName, languageCode); }
  std::string GetSubtitle(std::string_view languageCode) const { return In(SubTitle, languageCode); }
  std::string GetDescription(std::string_view languageCode) const { return In(Description, languageCode); }
  // What its chest holds, by the number of wins. Players who give up only get what their wins have added.
  ChestContentsRarityRule ChestOf(const ChallengeState& run) const;
  // Must use the uncapped amount, since wins go beyond the highest tier: with a base of 100 and 50
  // per win, 12 wins make 700, while the cap of 8 would stop at 500.
  int MaxGoldAward() const { return ChestContents.GoldMinForTierUncapped(MaxWins); }
  // Covers the base and the cards per win, but not the chest's fixed card awards.
  int MaxCardsAward() const { return ChestContents.CardCountBase + MaxWins * ChestContents.CardCountPerTier; }
  // ChestOf tests the same two limits to tell a finished run from one given up, so change both
  // together. With the default limits, a run with 11 wins and 2 losses goes on, and either a win
  // or a loss ends it.
  bool IsOver(const ChallengeState& run) const {  // only its chest is left
    return run.Complete || (MaxLosses > 0 && run.Losses >= MaxLosses) || run.Wins >= MaxWins;
  }
  void FillOutLanguages();

  static constexpr auto Fields = FieldList(
      Field("Id", &ChallengeRule::Id), Field("GemEntryFee", &ChallengeRule::GemEntryFee),
      Field("FirstEntryFree", &ChallengeRule::FirstEntryFree), Field("StartDate", &ChallengeRule::StartDate),
      Field("EndDate", &ChallengeRule::EndDate), Field("DisplayUpcomingStart", &ChallengeRule::DisplayUpcomingStart),
      Field("DisplayName", &ChallengeRule::DisplayName), Field("SubTitle", &ChallengeRule::SubTitle),
      Field("Description", &ChallengeRule::Description), Field("MaxLosses", &ChallengeRule::MaxLosses),
      Field("MaxWins", &ChallengeRule::MaxWins), Field("ChestContents", &ChallengeRule::ChestContents),
      Field("OneTimeRewards", &ChallengeRule::OneTimeRewards), Field("isStandard", &ChallengeRule::isStandard),
      Field("customBattleRulesetSuffix", &ChallengeRule::customBattleRulesetSuffix),
      Field("overrideDecks", &ChallengeRule::overrideDecks),
      Field("allowCardOfTheDay", &ChallengeRule::allowCardOfTheDay), Field("allowRune", &ChallengeRule::allowRune));

 private:
  static TextByLanguage InEnglishOnly(std::string_view text);
  static std::string In(const TextByLanguage& texts, std::string_view languageCode);
};

// All challenges on offer, with a single minimum level that they share.
struct ChallengesRuleset {
  int MinPlayerLevel = 0;
  OrNull<std::vector<ChallengeRule>> Challenges;

  // The result is null for an unknown id. Otherwise it points into Challenges, so it must not be
  // kept when that list is changed or replaced.
  const ChallengeRule* FindChallenge(std::string_view challengeID) const;
  std::string ToString() const;

  static constexpr auto Fields = FieldList(Field("MinPlayerLevel", &ChallengesRuleset::MinPlayerLevel),
                                           Field("Challenges", &ChallengesRuleset::Challenges));
};
