// A player as everybody may see him: how far he has come, his deck, which can be copied, his walls and his numbers.
// From here officers of a clan invite him, or write to one of their members, raise, lower and remove him. What each
// rank may do, the server decides; here stands what is offered.
#pragma once

#include "shared_data/player/profile.h"
#include "ui/kit/popup.h"

Ref<kit::Popup> BuildProfile(Site at, const PlayerProfile& shown);
// His own also says how far he is on his level.
Ref<kit::Popup> BuildOwnProfile(Site at, const PlayerProfile& shown, const std::string& progress);
