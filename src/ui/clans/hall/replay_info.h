// A battle that somebody has shown to the clan.
#pragma once

#include <string>

#include "engine/object/component.h"

void OpenReplayInfo(Component& from, const std::string& matchGUID);  // who fought, and how it ended
