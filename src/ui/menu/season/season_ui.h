// How the last season ended, for all and for the player, and what the new one brings. It greets him when he comes back
// after a season's end; later he finds it on the boards.
#pragma once

#include "ui/kit/popup.h"

namespace SeasonReset {

bool Due();  // he has not seen yet how it ended
void Show(Engine& engine);

}  // namespace SeasonReset
