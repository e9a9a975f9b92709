// A battle between two players on one device. Each has half of the screen with the real battle screen, and plays with
// keyboard, game pad or mouse. The next battle starts when one of them continues.
#pragma once

#include "engine/object/object.h"

inline constexpr const char* TwoPlayersScene = "Two players";
void BuildTwoPlayers(Site scene);
