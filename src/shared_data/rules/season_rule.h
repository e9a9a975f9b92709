// A season: its runes and how they are unlocked, its new cards, and when it ends.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/datetime.h"
#include "core/or_null.h"
#include "shared_data/rules/awards.h"

// What a season says about one rune: its rank and the price of its levels.
struct SeasonRuneInfo {
  int RuneId = 0;
  RuneRank Rank = {};
  // An upgrade from level 1 to level 2 costs entry 2, not entry 1.
  OrNull<std::vector<int>> Cost;  // in rune points, indexed by the new level

  static constexpr auto Fields = FieldList(Field("RuneId", &SeasonRuneInfo::RuneId),
                                           Field("Rank", &SeasonRuneInfo::Rank), Field("Cost", &SeasonRuneInfo::Cost));
};

// A card that is new in the season, given by its id; the other data of the card is in
// MetaCardRule.
struct SeasonNewCardRule {
  int CardId = 0;
  int UnlockTier = 0;
  int NowTier = 0;

  static constexpr auto Fields =
      FieldList(Field("CardId", &SeasonNewCardRule::CardId), Field("UnlockTier", &SeasonNewCardRule::UnlockTier),
                Field("NowTier", &SeasonNewCardRule::NowTier));
};

// One condition for unlocking a rank of runes. Method selects the kind of condition, and the
// meaning of Value depends on it.
struct RuneRankUnlockRequirement {
  RuneRank Rank = {};
  // A plain string, so the compiler does not notice a misspelt method.
  OrNull<std::string> Method;  // "Tier", "SpendRP", "DonateCard", "UnlockRank" or "UpgradePreviousRankToLevel"
  int Value = 0;

  static constexpr auto Fields =
      FieldList(Field("Rank", &RuneRankUnlockRequirement::Rank), Field("Method", &RuneRankUnlockRequirement::Method),
                Field("Value", &RuneRankUnlockRequirement::Value));
};

struct SeasonRule {
  int SeasonId = 0;
  OrNull<std::vector<int>> StartingRunePointsByTier;
  OrNull<std::vector<RuneRankUnlockRequirement>> RuneRankUnlocks;
  OrNull<std::vector<SeasonRuneInfo>> RuneInfo;
  // Clan is entry 0 and RankThree entry 3, so a full list has four awards.
  OrNull<std::vector<Award>> RuneRankCompleteAwards;  // indexed by RuneRank
  // The order matters: the bonus chance of the first card runs out first, then that of the second.
  // AutoFillPrestigeChests uses the first three entries and does nothing if one of them is not a
  // known card.
  OrNull<std::vector<int>> PrestigeCards;
  // This list and the next two are read at the rarity of each prestige card. A missing entry
  // counts as 0.
  OrNull<std::vector<int>> PrestigeBonusCardCountsByRarity;
  // The chance a card starts with in a group of three chests. With 0, the card is not awarded at
  // all.
  OrNull<std::vector<int>> PrestigeBonusCardChanceMaxByRarity;
  // Taken off the chance from one chest to the next. The next card only starts to fall when the
  // chance reaches exactly 0, so the maximum should be a multiple of this number.
  OrNull<std::vector<int>> PrestigeBonusCardChanceDecreaseByRarity;
  OrNull<std::vector<int>> NewKingdomIds;
  OrNull<std::vector<SeasonNewCardRule>> NewCards;
  DateTime ActiveSeasonEndDate;
  DateTime PreviousSeasonEndDate;
  OrNull<std::string> SeasonVideoLink;
  OrNull<std::string> BlogLink;

  // Returns null if the rune is not part of this season. The pointer leads into RuneInfo and is
  // good only as long as that list is unchanged.
  const SeasonRuneInfo* GetRuneInfo(int runeId) const;
  // The end date counts only if it lies after the end of the previous season. With equal dates,
  // the season runs without an end.
  bool HasEnd() const { return PreviousSeasonEndDate < ActiveSeasonEndDate; }
  // The end itself already belongs to the time after the season: with an end at 12:00, the season
  // is over at 12:00 sharp. A season without an end is never over.
  bool IsOver(DateTime now) const { return HasEnd() && ActiveSeasonEndDate <= now; }

  static constexpr auto Fields =
      FieldList(Field("SeasonId", &SeasonRule::SeasonId),
                Field("StartingRunePointsByTier", &SeasonRule::StartingRunePointsByTier),
                Field("RuneRankUnlocks", &SeasonRule::RuneRankUnlocks), Field("RuneInfo", &SeasonRule::RuneInfo),
                Field("RuneRankCompleteAwards", &SeasonRule::RuneRankCompleteAwards),
                Field("PrestigeCards", &SeasonRule::PrestigeCards),
                Field("PrestigeBonusCardCountsByRarity", &SeasonRule::PrestigeBonusCardCountsByRarity),
                Field("PrestigeBonusCardChanceMaxByRarity", &SeasonRule::PrestigeBonusCardChanceMaxByRarity),
                Field("PrestigeBonusCardChanceDecreaseByRarity", &SeasonRule::PrestigeBonusCardChanceDecreaseByRarity),
                Field("NewKingdomIds", &SeasonRule::NewKingdomIds), Field("NewCards", &SeasonRule::NewCards),
                Field("ActiveSeasonEndDate", &SeasonRule::ActiveSeasonEndDate),
                Field("PreviousSeasonEndDate", &SeasonRule::PreviousSeasonEndDate),
                Field("SeasonVideoLink", &SeasonRule::SeasonVideoLink), Field("BlogLink", &SeasonRule::BlogLink));
};

struct ServerStatTranslation {
  int StatValue = 0;
  OrNull<std::string> StatValueString;
  // Set to Empty from the start, unlike the other OrNull members here, which are left at their
  // default.
  OrNull<std::map<std::string, std::string>> StatNames = Empty;  // indexed by language

  static constexpr auto Fields = FieldList(Field("StatValue", &ServerStatTranslation::StatValue),
                                           Field("StatValueString", &ServerStatTranslation::StatValueString),
                                           Field("StatNames", &ServerStatTranslation::StatNames));
};

// The server's own rules. Clients do not know their contents.
struct ServerRuleset {
  // Since the list of fields is empty, the text contains no rules.
  std::string ToString() const;

  static constexpr auto Fields = FieldList();
};

// Has no members and an empty list of fields, like ServerRuleset.
struct VictoryPointRewardRuleset {
  static constexpr auto Fields = FieldList();
};

struct BracketSegment {
  int StartingVP = 0;
  int BucketSize = 0;
  int MatchingRange = 0;

  static constexpr auto Fields =
      FieldList(Field("StartingVP", &BracketSegment::StartingVP), Field("BucketSize", &BracketSegment::BucketSize),
                Field("MatchingRange", &BracketSegment::MatchingRange));
};
