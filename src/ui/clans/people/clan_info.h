// A clan's public profile: its description, its rules for joining, and its members by points. From here players join
// and leave it; leaders write letters and edit it. It is kept up to date while open.
#pragma once

#include "replies/clan_payloads.h"
#include "ui/kit/popup.h"

// `browse` opens the list of clans; without it there is no button for that.
Ref<kit::Popup> BuildClanInfo(Site at, const ClanInfoPayload& info, std::function<void()> browse);
