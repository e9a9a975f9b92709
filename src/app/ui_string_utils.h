// Times and tiers in words.
#pragma once

#include <string>

#include "core/datetime.h"

namespace UIStringUtils {

std::string TierName(int tier);  // counted from 0
// The largest unit, and with `displayDualValues` the next smaller one: "2h", "2h 5m". "--" for what is over.
std::string TimeStringForSeconds(TimeSpan timeSpan, bool displayZeroValues, bool displayDualValues);
std::string TimeAgo(DateTime moment);  // by the server's clock; empty for what is still to come

}  // namespace UIStringUtils
