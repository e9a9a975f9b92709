// What time brings to the players of a realm: days, the weeks of clans, and seasons.
#pragma once

#include "servers/realm_state.h"

void KeepTime(RealmState& realm);                    // in each frame; the clock may also be set back
void StartDay(RealmState& realm, Account& account);  // when a player is there for the first time that day
void StartSeasons(RealmState& realm, double days);   // of this length; without this there is only one
