#pragma once

#include "ui/kit/popup.h"

// To a clan member by public profile id, or without one to the whole clan.
Ref<kit::Popup> BuildLetter(Site at, const std::string& to);
