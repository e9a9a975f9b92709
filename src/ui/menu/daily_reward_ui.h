// The daily gift: it is offered on arrival until the player takes it, and otherwise waits in the inbox.
#pragma once

#include "ui/kit/popup.h"

namespace DailyReward {

bool Due();  // today's is still there
void Show(Engine& engine);

}  // namespace DailyReward
