// Overrides SecondsSinceStart in this process, for tests. It stands still until it is set again.
#pragma once

#include <atomic>

namespace engine {

extern std::atomic<double> standingSeconds;  // if 0, the real time is used

}  // namespace engine
