// The gift of the day: it greets the player until he has taken it, and waits among his letters if he leaves it.
#pragma once

#include "ui/kit/popup.h"

namespace DailyReward {

bool Due();  // today's is still there
void Show(Engine& engine);

}  // namespace DailyReward
