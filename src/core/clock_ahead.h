// How far the clock of this process is ahead of the true time: for who lives through days in seconds.
#pragma once

#include "core/datetime.h"

namespace core {

extern TimeSpan clockAhead;

}  // namespace core
