// What walk and workbench do off screen, as they are told.
//
// tap NAME or X Y (from the lower left corner)   drag X Y X Y   press, move, release X Y   key back   hold KEY SECONDS
// type TEXT   wait SECONDS   until NAME (can be seen)   picture FILE   names (of all that can be seen)
// follow SECONDS or NAME (plays as a newcomer, who does what he is shown)   fight (to the battle's end)
// replay (of the last fight against a trainer)   tight (texts that are too long for their place)
// restart (the client, as after a long absence)
#pragma once

#include <span>
#include <string>

#include "tests/engine/driver.h"

void Wait(Driver& player, double seconds);                        // also for servers, who take their time
int FollowOrders(Driver& player, std::span<char* const> orders);  // what the program ends with
