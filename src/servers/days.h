// What happens in a realm as time passes: new days, the weeks of clans, and seasons.
#pragma once

#include "servers/realm_state.h"

void KeepTime(RealmState& realm);                    // in each frame; the clock may also be set back
void StartDay(RealmState& realm, Account& account);  // when the player is first seen that day
void StartSeasons(RealmState& realm, double days);   // of this length; 0: the current season never ends
