// A battle that a member has shared with the clan.
#pragma once

#include <string>

#include "engine/object/component.h"

void OpenReplayInfo(Component& from, const std::string& matchGUID);  // the players, and the result
