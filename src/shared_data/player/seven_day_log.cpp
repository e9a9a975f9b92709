/*
 * Keeps four lists of daily counts aligned to one date. Each Add method first shifts the lists, so
 * that index 0 belongs to the current day before the amount is added.
 */
#include "shared_data/player/seven_day_log.h"

#include <algorithm>
#include <cmath>

#include "shared_data/rules/meta_ruleset.h"

void SevenDayLog::UpdateLogOffset(DateTime now) {
  const auto days = std::clamp<int64_t>((now.Date() - LastLog.Date()).ticks / TimeSpan::Day, 0, LOG_DAYS);
  for (auto* counts : {&Donations, &ClanChestContributions, &RuneDonations, &Battles}) {
    counts->resize(LOG_DAYS);
    // Two days turn 5, 3, 0, 0, 0, 0, 0 into 0, 0, 5, 3, 0, 0, 0. For seven days the shift does
    // nothing, and the fill clears the whole list.
    std::shift_right(counts->begin(), counts->end(), days);
    std::fill_n(counts->begin(), days, 0);
  }
  if (days > 0) LastLog = now.Date();
}

void SevenDayLog::AddBattles(int amount, DateTime now) {
  UpdateLogOffset(now);
  Battles[0] += amount;
}
void SevenDayLog::AddDonations(int amount, DateTime now) {
  UpdateLogOffset(now);
  Donations[0] += amount;
}
void SevenDayLog::AddClanChestContributions(int amount, DateTime now) {
  UpdateLogOffset(now);
  ClanChestContributions[0] += amount;
}
void SevenDayLog::AddRuneDonations(int amount, DateTime now) {
  UpdateLogOffset(now);
  RuneDonations[0] += amount;
}

bool SevenDayLog::DayNotClanChestValid(int index, const MetaRuleset& rules, DateTime now) {
  constexpr float MinutesPerDay = 1440;
  const int first = rules.clanRuleset.ClanChestResetDayOfWeek;
  const float days = std::ceil(float(rules.clanRuleset.ClanChestDurationMinutes) / MinutesPerDay);
  // With first day 5 and a duration of three days, last is (3 + 5 - 1) mod 7 = 0, so the range
  // wraps around and covers days 5, 6 and 0.
  const int last = int(std::fmod(days + float(first) - 1, float(LOG_DAYS)));
  const int day = (now - TimeSpan::Days(index)).Weekday();
  return !(last < first ? day >= first || day <= last : day >= first && day <= last);
}

void SevenDayLog::ClearBadClanChestDays(const MetaRuleset& rules, DateTime now) {
  UpdateLogOffset(DateTime::UtcNow());
  for (int i = 0; i < LOG_DAYS; ++i)
    if (DayNotClanChestValid(i, rules, now)) ClanChestContributions[size_t(i)] = 0;
}
