// A clan as anybody may see it: what it stands for, whom it takes, and its people by their points. From here it is
// joined and left, and whoever leads it writes letters and changes it. As long as it is open, it is up to date.
#pragma once

#include "replies/clan_payloads.h"
#include "ui/kit/popup.h"

// `looksRound`: leads on to other clans, if there is any need.
Ref<kit::Popup> BuildClanInfo(Site at, const ClanInfoPayload& info, std::function<void()> looksRound);
