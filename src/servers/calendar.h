// What depends on the date: the card of the day, which players vote for the day before, the seasons, and costumes for
// the emotes.
#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "core/datetime.h"
#include "core/json.h"
#include "core/random.h"
#include "core/record.h"

struct MetaRuleset;

struct CalendarDay {
  DateTime day;
  int cardOfTheDay = 14;
  std::array<int, 3> candidates{1, 5, 7};  // for tomorrow
  std::map<std::string, int> votes;        // for one of these cards, by the voter's public profile id

  static constexpr auto Fields =
      FieldList(Field("day", &CalendarDay::day), Field("cardOfTheDay", &CalendarDay::cardOfTheDay),
                Field("candidates", &CalendarDay::candidates), Field("votes", &CalendarDay::votes));
};

struct Calendar : CalendarDay {
  CalendarDay otherDay;  // the day before or, if the clock has been set back, the one that was left

  double seasonDays = 0;  // 0: the season that the rules name never ends
  int season = 0;         // by number; 0: none has begun yet
  DateTime seasonBegan;
  DateTime leftSeason;                       // when the season began by a clock that has been set back far
  std::vector<Json> lastPlayers, lastClans;  // the leaderboards at the end of the last season

  void TurnTo(DateTime today, const MetaRuleset& rules, Random& random);
  bool SeasonIsOver(DateTime now) const { return seasonDays > 0 && now >= SeasonEnd(); }
  DateTime SeasonEnd() const { return seasonBegan + TimeSpan::Days(seasonDays); }

  static constexpr auto Fields =
      FieldList(Field("day", &Calendar::day), Field("cardOfTheDay", &Calendar::cardOfTheDay),
                Field("candidates", &Calendar::candidates), Field("votes", &Calendar::votes),
                Field("seasonDays", &Calendar::seasonDays), Field("season", &Calendar::season),
                Field("seasonBegan", &Calendar::seasonBegan), Field("leftSeason", &Calendar::leftSeason),
                Field("otherDay", &Calendar::otherDay), Field("lastPlayers", &Calendar::lastPlayers),
                Field("lastClans", &Calendar::lastClans));
};

DateTime NextMonday(DateTime now);              // when people's weekly counts start again
DateTime YearsLater(DateTime date, int count);  // 29 February becomes 1 March in common years
std::string EmoteSetOn(DateTime day);  // the costumes that emotes wear around a holiday; empty: none
