// One member of a clan: who he is, and what the player may do with him: write, raise, lower, remove. What each rank may
// do, the server decides; here stands what is offered.
#pragma once

#include "replies/clan_payloads.h"
#include "ui/kit/popup.h"

Ref<kit::Popup> BuildClanMember(Site at, const ClanInfoPayload& clan, const PlayerProfile& member);

// To a member by his public profile id, or with none to the whole clan.
Ref<kit::Popup> BuildLetter(Site at, const std::string& to);
