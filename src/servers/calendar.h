// What depends on the date: the card of the day, which players vote for the day before, the seasons, and costumes for
// the emotes.
#pragma once

#include <array>
#include <map>
#include <string>
#include <tuple>
#include <vector>

#include "core/datetime.h"
#include "core/json.h"
#include "core/random.h"
#include "core/record.h"

struct MetaRuleset;

struct Calendar {
  DateTime day;  // the day that the next three fields belong to
  int cardOfTheDay = 14;
  std::array<int, 3> candidates{1, 5, 7};  // for tomorrow
  std::map<std::string, int> votes;        // for one of these cards, by the voter's public profile id
  std::tuple<DateTime, int, std::array<int, 3>, std::map<std::string, int>> previousDay;  // these four, the day before

  double seasonDays = 0;  // 0: the season that the rules name never ends
  int season = 0;         // by number; 0: none has begun yet
  DateTime seasonBegan;
  std::vector<Json> lastPlayers, lastClans;  // the leaderboards at the end of the last season

  void TurnTo(DateTime today, const MetaRuleset& rules, Random& random);
  bool SeasonIsOver(DateTime now) const { return seasonDays > 0 && now >= SeasonEnd(); }
  DateTime SeasonEnd() const { return seasonBegan + TimeSpan::Days(seasonDays); }

  static constexpr auto Fields =
      FieldList(Field("day", &Calendar::day), Field("cardOfTheDay", &Calendar::cardOfTheDay),
                Field("candidates", &Calendar::candidates), Field("votes", &Calendar::votes),
                Field("seasonDays", &Calendar::seasonDays), Field("season", &Calendar::season),
                Field("seasonBegan", &Calendar::seasonBegan), Field("lastPlayers", &Calendar::lastPlayers),
                Field("lastClans", &Calendar::lastClans));
};

std::string EmoteSetOn(DateTime day);  // the costumes that emotes wear around a holiday; empty: none
