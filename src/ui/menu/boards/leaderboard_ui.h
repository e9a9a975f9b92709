// The best players and clans, worldwide or nearby, and the player's friends. From here the player can view any of them,
// the season, and the result of the last one.
#pragma once

#include "ui/kit/popup.h"

Ref<kit::Popup> BuildLeaderboard(Site at);
