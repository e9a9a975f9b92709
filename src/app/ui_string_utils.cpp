/*
 * Writes tiers, time spans and kingdom bonuses as text in the player's language. Each function
 * picks a text key by the size or kind of its value and passes the numbers to Localised(). The
 * time functions round down and answer negative spans with a placeholder or nothing, while
 * KingdomBenefit() throws if it has no text for a kingdom.
 */
#include "app/ui_string_utils.h"

#include <algorithm>
#include <stdexcept>

#include "core/texts.h"
#include "session/session.h"
#include "shared_data/rules/battle_ruleset.h"

namespace UIStringUtils {

std::string TierName(int tier) {
  constexpr int LastNumbered = 8;
  // Tiers count from 0. Tier 8 is shown as number 9, tier 9 uses PrestigeTier_0 and tier 10
  // PrestigeTier_1. A prestige tier without a text falls back to its number, so 12 gives 13.
  const std::string prestige = "PrestigeTier_" + std::to_string(tier - LastNumbered - 1);
  const bool named = tier > LastNumbered && Texts::Instance().Has(prestige);  // otherwise it is newer than this client
  return named ? Localised(prestige) : Localised("TierNumber", tier + 1);
}

std::string TimeStringForSeconds(TimeSpan span, bool displayZeroValues, bool displayDualValues) {
  if (span.ticks < 0) return "--";
  // Longest first, since the loop returns at the first unit that fits into the span.
  const struct {
    int64_t length;
    int value, rest;
    const char *alone, *both;
  } units[] = {{TimeSpan::Day, span.DayPart(), span.HourPart(), "CountdownDays", "CountdownDaysHours"},
               {TimeSpan::Hour, span.HourPart(), span.MinutePart(), "CountdownHours", "CountdownHoursMinutes"},
               {TimeSpan::Minute, span.MinutePart(), span.SecondPart(), "countdownMinutes", "CountdownMinutesSeconds"}};
  for (const auto& unit : units) {
    if (span.ticks < unit.length) continue;
    // Two hours sharp gives hours alone, unless displayZeroValues asks for the zero minutes as
    // well. Without displayDualValues the rest is dropped: 1 h 59 min becomes 1 hour.
    const bool both = displayDualValues && (unit.rest != 0 || displayZeroValues);
    return both ? Localised(unit.both, unit.value, unit.rest) : Localised(unit.alone, unit.value);
  }
  return Localised("CountdownSeconds", span.SecondPart());
}

std::string TimeAgo(DateTime moment) {
  const Session* session = Session::Now();
  // Without a session there is no clock to compare with; -1 then leads to the same empty text as a
  // moment in the future.
  const TimeSpan span = session ? session->ClientTimeUTC() - moment : TimeSpan{-1};
  if (span.ticks < 0) return {};
  if (span.ticks < TimeSpan::Minute) return Localised("SecondsAgo", span.SecondPart());
  if (span.ticks < 2 * TimeSpan::Minute) return Localised("MinutesAgo", 1);
  if (span.ticks < TimeSpan::Hour) return Localised("MinutesSecondsAgo", span.MinutePart(), span.SecondPart());
  // Up to two days the hours are counted in total, because HourPart() starts again each day: 30 h
  // 15 min gives 30 and 15.
  if (span.ticks < 2 * TimeSpan::Day)
    return Localised("HoursMinutesAgo", int(span.ticks / TimeSpan::Hour), span.MinutePart());
  if (span.ticks < 30 * TimeSpan::Day) return Localised("DaysAgo", span.DayPart());
  // A month is taken as 30 days, so 59 days are still one month and 60 are two.
  const int months = span.DayPart() / 30;
  return months < 2 ? Localised("MonthAgo") : Localised("MonthsAgo", months);
}

std::string KingdomBenefit(const BattleRuleset& rules, int kingdomId) {
  const auto rule = std::ranges::find(rules.Kingdoms, KingdomId(kingdomId), &KingdomRule::KingdomId);
  // `stat` and the switch dereference `rule`, so this check must come before them.
  if (rule == rules.Kingdoms.end()) throw std::runtime_error("no kingdom " + std::to_string(kingdomId));
  const int seconds = rules.MatchRuleset.StartGameEndTime / 1000;
  // Scales a stored value to the one shown: a multiplier of 150 divided by 10 gives 15, a tick of
  // 2000 divided by 1000 gives 2.
  const auto stat = [&](const char* key, int unit) { return rule->Stats.at(key) / unit; };
  switch (rule->KingdomId) {
    case KingdomId::AncientRuins:
      return Localised("AncientRuins_Description", seconds, stat("healthMultiplierIncrease", 10));
    case KingdomId::Desert:
      return Localised("Desert_Description", seconds, stat("damageMultiplierIncrease", 10));
    case KingdomId::Necropolis:
      return Localised("Necropolis_Description", seconds, stat("tickDuration", 1000), stat("manaIncreasePerTick", 1));
    case KingdomId::Woodlands:
      return Localised("Woodlands_Description", seconds, stat("speedMultiplierIncrease", 10));
    case KingdomId::Volcano:
      return Localised("Volcano_Description", seconds, stat("damageMultiplierIncrease", 10));
    // Reached by a kingdom that is in the rules but has no text here; a new one needs its own
    // case.
    default:
      throw std::runtime_error("unknown kingdom " + std::to_string(kingdomId));
  }
}

}  // namespace UIStringUtils
