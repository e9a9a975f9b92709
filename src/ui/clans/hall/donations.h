// When the player may request and donate cards. The server counts both; the time of joining the clan is only known to
// this device.
#pragma once

#include <optional>
#include <string>

#include "core/datetime.h"
#include "shared_data/rules/enums.h"

namespace donations {

void NoteCurrentClan();            // notes the time if the player has joined another clan
TimeSpan UntilMayDonate();         // how long new members still have to wait; zero or less: they may donate
TimeSpan UntilMayRequest();        // also after their last request; zero or less: they may request cards
int MostRequested(Rarity rarity);  // the number of copies, at the player's tier
std::string InWords(TimeSpan wait);

}  // namespace donations
