// Schedules an action for a later moment of the battle; it runs at the end of a frame.
#pragma once

#include <functional>

#include "battle/simulation/names.h"

namespace battle::ApplyActionAfterDuration {

void ScheduleAction(GameSimulationContext& context, int applyInMilliseconds, std::function<void()> action);

}
