/*
 * Copies the game master's waiting state to the button each frame.
 */
#include "app/parts/button_limiter.h"

#include "app/game_master.h"

void ButtonLimiter::EachFrame() { button->waits = GameMaster::Now()->WaitsForServer(); }
