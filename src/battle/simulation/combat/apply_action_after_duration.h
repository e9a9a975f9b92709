// Runs something after a time of the battle, at the end of a frame.
#pragma once

#include <functional>

#include "battle/simulation/names.h"

namespace battle::ApplyActionAfterDuration {

void ScheduleAction(GameSimulationContext& context, int applyInMilliseconds, std::function<void()> action);

}
