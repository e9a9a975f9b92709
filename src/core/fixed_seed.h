// Makes chance repeatable on this thread, for tests: new generators and secret ids are drawn from this one.
#pragma once

#include <optional>

#include "core/random.h"

namespace core {

extern thread_local std::optional<Random> fixedSeeds;  // if empty, the system provides the seeds

}  // namespace core
