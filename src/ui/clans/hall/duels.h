// Friendly battles: offered to the whole clan, and accepted by one of its members.
#pragma once

#include "ui/kit/popup.h"

struct ClanMessage;

Ref<kit::Popup> BuildDuelOffer(Site at);
void AcceptDuel(Engine& engine, const ClanMessage& offer);
