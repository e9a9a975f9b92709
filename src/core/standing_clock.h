// Overrides the current time in this process, for tests and simulations. It stands still until it is set again.
#pragma once

#include <optional>

#include "core/datetime.h"

namespace core {

extern std::optional<DateTime> standingClock;  // if empty, the real time is used

}  // namespace core
