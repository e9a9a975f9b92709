#pragma once

#include "ui/kit/popup.h"

// `to`: a member's public profile id, or empty for the whole clan.
Ref<kit::Popup> BuildLetter(Site at, const std::string& to);
