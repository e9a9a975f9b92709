// The daily gift: it is offered on arrival until the player takes it, and otherwise waits in the inbox.
#pragma once

#include "ui/kit/popup.h"

namespace DailyReward {

bool Due();  // today's gift has not been collected
void Show(Engine& engine);

}  // namespace DailyReward
