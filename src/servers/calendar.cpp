/*
 * Turns the calendar to a new day, whose card is chosen by the votes of the day before, and works
 * out dates and holiday costumes. TurnTo keeps the day it leaves, so that a clock set back finds
 * it again.
 */
#include "servers/calendar.h"

#include <algorithm>
#include <chrono>

#include "shared_data/rules/meta_ruleset.h"

void Calendar::TurnTo(DateTime today, const MetaRuleset& rules, Random& random) {
  CalendarDay& shown = *this;
  const bool first = day == DateTime(), known = otherDay.day == today.Date();
  // Only the part about the day is swapped or copied; the season stays as it is.
  known ? std::swap(shown, otherDay) : void(otherDay = shown);
  if (known || day > today) {  // the clock has been set back, or forward again
    day = today.Date();
    return;
  }
  day = today.Date();
  // The card with the most votes wins. Ties are decided at random.
  std::array<int, 3> counted{};
  for (const auto& [player, vote] : votes)
    if (vote >= 0 && vote < 3) counted[size_t(vote)] += 1;
  // Below zero votes, so a withdrawn card can win only if all three are withdrawn.
  for (size_t i = 0; i < counted.size(); ++i)
    if (!rules.IsCardPlayable(candidates[i])) counted[i] = -1;  // withdrawn since
  std::vector<int> best;
  for (size_t i = 0; i < counted.size(); ++i)
    if (counted[i] == *std::max_element(counted.begin(), counted.end())) best.push_back(candidates[i]);
  // On the very first day nobody has voted, so the default card stays.
  if (!first) cardOfTheDay = best[size_t(random.Whole(0, int(best.size())))];
  votes.clear();

  std::vector<int> cards;
  for (const MetaCardRule& card : rules.Cards)
    if (card.CardId != cardOfTheDay && rules.IsCardPlayable(card.CardId) &&
        rules.DoesCardDropInChest(card.CardId, today))
      cards.push_back(card.CardId);
  for (int& candidate : candidates) {
    if (cards.empty()) break;
    candidate = random.TakeFrom(cards);
  }
}

// With Sunday as 0, Sunday gives 7 - 6 = 1 day and Monday a full 7.
DateTime NextMonday(DateTime now) { return now.Date() + TimeSpan::Days(7 - (now.Weekday() + 6) % 7); }

DateTime YearsLater(DateTime date, int count) {
  using namespace std::chrono;
  const sys_days day(days((date - DateTime(1970, 1, 1)).ticks / TimeSpan::Day));
  // From 29 February 2024, one year on is 366 days, to 1 March. The time of day is kept.
  return date + TimeSpan{(sys_days(year_month_day(day) + years(count)) - day).count() * TimeSpan::Day};
}

std::string EmoteSetOn(DateTime day) {
  static constexpr struct {
    std::string_view from, to;  // month and day
    const char* set;
  } Holidays[] = {{"0210", "0215", "VD"}, {"0314", "0318", "SH"}, {"0701", "0831", "SM"}, {"1024", "1102", "HW"}};
  // Four digits each, so comparing text compares dates; both ends are included.
  const std::string today = day.Text("MMdd");
  for (const auto& holiday : Holidays)
    if (holiday.from <= today && today <= holiday.to) return holiday.set;
  return "";
}
