// The hall of the player's clan: its header, its feed, and the buttons below.
#pragma once

#include "engine/object/object.h"

class ClanPage;

void BuildClanHall(Site page, const Ref<ClanPage>& root);
