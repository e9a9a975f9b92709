// Who may request cards, and who may donate them. The server keeps count; this device knows when the player joined the
// clan.
#pragma once

#include <optional>
#include <string>

#include "core/datetime.h"
#include "shared_data/rules/enums.h"

namespace donations {

void ClanIsSeen();                // a new time means that the player has joined another clan
TimeSpan UntilNoNewcomer();       // not above zero: no member
TimeSpan UntilHeMayAsk();         // likewise
int MostAskedFor(Rarity rarity);  // copies, at the player's tier
std::string Left(TimeSpan wait);  // in words

}  // namespace donations
