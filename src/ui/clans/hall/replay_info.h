// A battle that somebody has shown to the clan.
#pragma once

#include <string>

#include "engine/object/component.h"

void WatchReplay(Engine& engine, const std::string& matchGUID);
void OpenReplayInfo(Component& from, const std::string& matchGUID);  // who fought, and how it ended
