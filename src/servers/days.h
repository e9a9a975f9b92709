// What happens in a realm as time passes: new days, the weeks of clans, and seasons.
#pragma once

#include "servers/realm_state.h"

void KeepTime(RealmState& realm);                    // in each frame; the clock may also be set back
// When the player is first seen that day. Returns false if the day has begun before.
bool StartDay(RealmState& realm, Account& account);
void StartSeasons(RealmState& realm, double days);   // of this length; 0: the current season never ends
