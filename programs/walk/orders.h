// The orders that walk and workbench carry out off screen: "tap Shop", "wait 0.5", "picture shop.png".
#pragma once

#include <span>
#include <string>

#include "engine/window/driver.h"

std::string OrdersInWords();                                            // one line per order
void Wait(Driver& player, double seconds);                              // in real time if servers are involved
int FollowOrders(Driver& player, std::span<const std::string> orders);  // returns the program's exit code
