// The time of this process, for who lives through days in seconds: it stands where he has set it.
#pragma once

#include <optional>

#include "core/datetime.h"

namespace core {

extern std::optional<DateTime> standingClock;  // empty: the true time

}  // namespace core
