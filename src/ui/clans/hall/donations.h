// Who may request cards, and who may donate them. The server keeps count; this device knows when the player joined the
// clan.
#pragma once

#include <optional>
#include <string>

#include "core/datetime.h"
#include "shared_data/rules/enums.h"

namespace donations {

void ClanIsSeen();                // by the player: if it is another one than before, he is new in it
TimeSpan UntilNoNewcomer();       // not above zero: he is none
TimeSpan UntilHeMayAsk();         // likewise
int MostAskedFor(Rarity rarity);  // copies, at his tier
std::string Left(TimeSpan wait);  // in words

}  // namespace donations
