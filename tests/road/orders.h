// What walk and workbench do off screen, as they are told: "tap Shop", "wait 0.5", "picture shop.png".
#pragma once

#include <span>
#include <string>

#include "tests/engine/driver.h"

std::string OrdersInWords();                                            // a line for each
void Wait(Driver& player, double seconds);                              // also for servers, who take their time
int FollowOrders(Driver& player, std::span<const std::string> orders);  // what the program ends with
