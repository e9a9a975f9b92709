// A player's runes in the current season. A rune is locked if it has no entry or a level below 0.
#pragma once

#include <vector>

#include "core/datetime.h"
#include "core/or_null.h"
#include "shared_data/rules/enums.h"

// Stores the state of each rune and the season's totals in two plain records. SeasonStats owns the
// list of RuneStat entries, and each entry carries its own rune id, so a rune is identified by
// RuneId and not by its position.
struct RuneStat {
  int RuneId = 0;
  // Level 0 already counts as unlocked, so merely adding an entry with the default level unlocks
  // the rune.
  int Level = 0;
  DateTime LastUsed;
  bool CooldownBoosted = false;

  static constexpr auto Fields =
      FieldList(Field("RuneId", &RuneStat::RuneId), Field("Level", &RuneStat::Level),
                Field("LastUsed", &RuneStat::LastUsed), Field("CooldownBoosted", &RuneStat::CooldownBoosted));
};

struct SeasonStats {
  int SeasonId = 0;
  int RunePoints = 0;
  int RunePointsBought = 0;
  // Starts empty, which means that every rune is locked.
  OrNull<std::vector<RuneStat>> Runes = Empty;
  int RunePointsSpent = 0;
  int CardsUpgraded = 0;
  int CardsDonated = 0;
  OrNull<std::vector<RuneRank>> RankCompleteAwardCollected = Empty;

  static constexpr auto Fields =
      FieldList(Field("SeasonId", &SeasonStats::SeasonId), Field("RunePoints", &SeasonStats::RunePoints),
                Field("RunePointsBought", &SeasonStats::RunePointsBought), Field("Runes", &SeasonStats::Runes),
                Field("RunePointsSpent", &SeasonStats::RunePointsSpent),
                Field("CardsUpgraded", &SeasonStats::CardsUpgraded), Field("CardsDonated", &SeasonStats::CardsDonated),
                Field("RankCompleteAwardCollected", &SeasonStats::RankCompleteAwardCollected));
};
