// A battle between two people at one device: each has half of the screen, with the real battle screen on it, and plays
// by keyboard, game pad or mouse. The next battle follows when one of them goes on.
#pragma once

#include "engine/object/object.h"

inline constexpr const char* TwoPlayersScene = "Two players";
void BuildTwoPlayers(Site scene);
