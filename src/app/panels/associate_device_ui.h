// Shown when the account the player has just signed in with already belongs to another player of this game: which of
// the two should this device keep?
#pragma once

#include "replies/player_payloads.h"
#include "ui/kit/popup.h"

// Left without an answer, he keeps the one he has. `platform`: as for SocialManager.
Ref<kit::Popup> BuildAssociateDevice(Site at, const AssociateSocialIDPayload& other, const std::string& platform);
