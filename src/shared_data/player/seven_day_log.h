// A player's contributions to the clan on each of the last seven days.
#pragma once

#include <vector>

#include "core/datetime.h"
#include "core/field.h"
#include "core/or_null.h"

struct MetaRuleset;

struct SevenDayLog {
  DateTime LastLog;  // the date of index 0; higher indices are earlier days
  OrNull<std::vector<int>> Donations;
  OrNull<std::vector<int>> ClanChestContributions;
  OrNull<std::vector<int>> RuneDonations;
  OrNull<std::vector<int>> Battles;

  static constexpr int LOG_DAYS = 7;

  void UpdateLogOffset(DateTime now);  // shifts the lists so that index 0 is today
  void AddBattles(int amount, DateTime now);
  void AddDonations(int amount, DateTime now);
  void AddClanChestContributions(int amount, DateTime now);
  void AddRuneDonations(int amount, DateTime now);
  static bool DayNotClanChestValid(int index, const MetaRuleset& rules, DateTime now);
  void ClearBadClanChestDays(const MetaRuleset& rules, DateTime now);

  static constexpr auto Fields =
      FieldList(Field("LastLog", &SevenDayLog::LastLog), Field("Donations", &SevenDayLog::Donations),
                Field("ClanChestContributions", &SevenDayLog::ClanChestContributions),
                Field("RuneDonations", &SevenDayLog::RuneDonations), Field("Battles", &SevenDayLog::Battles));
};
