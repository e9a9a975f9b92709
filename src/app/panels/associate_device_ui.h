// Shown when the account the player has just signed in with already belongs to another player of this game: which of
// the two should this device keep?
#pragma once

#include "replies/player_payloads.h"
#include "ui/kit/popup.h"

// Without an answer the current player is kept. `platform`: as for SocialManager.
Ref<kit::Popup> BuildAssociateDevice(Site at, const AssociateSocialIDPayload& other, const std::string& platform);
