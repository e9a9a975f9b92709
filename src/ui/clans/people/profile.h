// A player's public profile: progress, deck (which can be copied), castle and statistics. Officers of a clan can
// invite the player from here, or write to, promote, demote or remove one of their members. The server decides what
// each rank may do; this only shows or hides the buttons.
#pragma once

#include "shared_data/player/profile.h"
#include "ui/kit/popup.h"

Ref<kit::Popup> BuildProfile(Site at, const PlayerProfile& shown);
// The player's own profile also shows the progress on the current level.
Ref<kit::Popup> BuildOwnProfile(Site at, const PlayerProfile& shown, const std::string& progress);
