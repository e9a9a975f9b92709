// How far the clan's chest is, and who has brought what. Ready, it is opened here.
#pragma once

#include <functional>

#include "engine/object/object.h"

// `looksInside`: the player wants to know what it will hold.
void BuildClanChest(Site page, std::function<void()> goesBack, std::function<void()> looksInside);
