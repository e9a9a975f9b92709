// The home of the player's clan: what it is, what it says, and what he can do there.
#pragma once

#include "engine/object/object.h"

class ClanPage;

void BuildClanHall(Site page, const Ref<ClanPage>& root);
