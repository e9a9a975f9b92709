// Replaces the current time in this process, for tests and simulations that run through days in seconds. It stands
// still until it is set again.
#pragma once

#include <optional>

#include "core/datetime.h"

namespace core {

extern std::optional<DateTime> standingClock;  // empty: the true time

}  // namespace core
