// Times and tiers as text.
#pragma once

#include <string>

#include "core/datetime.h"

struct BattleRuleset;

namespace UIStringUtils {

std::string TierName(int tier);  // counted from 0
// The largest unit, and with `displayDualValues` also the next smaller one: "2h", "2h 5m". "--" if it is over.
std::string TimeStringForSeconds(TimeSpan timeSpan, bool displayZeroValues, bool displayDualValues);
std::string TimeAgo(DateTime moment);  // by the server's clock; empty for future dates

// The bonus a kingdom gives at the beginning of a battle, according to its rule. Raises an error for unknown kingdoms.
std::string KingdomBenefit(const BattleRuleset& rules, int kingdomId);

}  // namespace UIStringUtils
