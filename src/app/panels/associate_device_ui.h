// The identity with which the player has just signed in belongs to another character of this game: which one does he
// keep on this device?
#pragma once

#include "replies/player_payloads.h"
#include "ui/kit/popup.h"

// Left without an answer, he keeps the one he has. `platform`: as for SocialManager.
Ref<kit::Popup> BuildAssociateDevice(Site at, const AssociateSocialIDPayload& other, const std::string& platform);
