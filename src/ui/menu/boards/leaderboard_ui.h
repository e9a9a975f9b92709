// The best players and clans, in the world or near the player, and his friends. From here he looks at any of them, at
// the season, and at the end of the last one.
#pragma once

#include "ui/kit/popup.h"

Ref<kit::Popup> BuildLeaderboard(Site at);
