#pragma once

#include "engine/names.h"
#include "shared_data/rules/clan_message.h"

// False, and the player knows why, if his clan cannot hear it now or it is too long: then his words are still his.
bool SayToClan(Engine& engine, const ClanMessage& message);
