// A season: its runes and what opens them, what it introduces, and when it ends.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/datetime.h"
#include "core/or_null.h"
#include "shared_data/rules/awards.h"

struct SeasonRuneInfo {
  int RuneId = 0;
  RuneRank Rank = {};
  std::vector<int> Cost;  // in rune points, by the level that is reached

  static constexpr auto Fields = FieldList(Field("RuneId", &SeasonRuneInfo::RuneId),
                                           Field("Rank", &SeasonRuneInfo::Rank), Field("Cost", &SeasonRuneInfo::Cost));
};

struct SeasonNewCardRule {
  int CardId = 0;
  int UnlockTier = 0;
  int NowTier = 0;

  static constexpr auto Fields =
      FieldList(Field("CardId", &SeasonNewCardRule::CardId), Field("UnlockTier", &SeasonNewCardRule::UnlockTier),
                Field("NowTier", &SeasonNewCardRule::NowTier));
};

struct RuneRankUnlockRequirement {
  RuneRank Rank = {};
  OrNull<std::string> Method;  // "Tier", "SpendRP", "DonateCard", "UnlockRank" or "UpgradePreviousRankToLevel"
  int Value = 0;

  static constexpr auto Fields =
      FieldList(Field("Rank", &RuneRankUnlockRequirement::Rank), Field("Method", &RuneRankUnlockRequirement::Method),
                Field("Value", &RuneRankUnlockRequirement::Value));
};

struct SeasonRule {
  int SeasonId = 0;
  std::vector<int> StartingRunePointsByTier;
  std::vector<RuneRankUnlockRequirement> RuneRankUnlocks;
  std::vector<SeasonRuneInfo> RuneInfo;
  std::vector<Award> RuneRankCompleteAwards;  // by RuneRank
  std::vector<int> PrestigeCards;
  std::vector<int> PrestigeBonusCardCountsByRarity;
  std::vector<int> PrestigeBonusCardChanceMaxByRarity;
  std::vector<int> PrestigeBonusCardChanceDecreaseByRarity;
  std::vector<int> NewKingdomIds;
  std::vector<SeasonNewCardRule> NewCards;
  DateTime ActiveSeasonEndDate;
  DateTime PreviousSeasonEndDate;
  OrNull<std::string> SeasonVideoLink;
  OrNull<std::string> BlogLink;

  const SeasonRuneInfo* GetRuneInfo(int runeId) const;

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
  std::map<std::string, std::string> StatNames;  // by language

  static constexpr auto Fields = FieldList(Field("StatValue", &ServerStatTranslation::StatValue),
                                           Field("StatValueString", &ServerStatTranslation::StatValueString),
                                           Field("StatNames", &ServerStatTranslation::StatNames));
};
