// The progress of the clan's chest, and what each member has contributed. Once it is full, players open it here.
#pragma once

#include <functional>

#include "engine/object/object.h"

// `preview` shows what the chest will contain.
void BuildClanChest(Site page, std::function<void()> goBack, std::function<void()> preview);
