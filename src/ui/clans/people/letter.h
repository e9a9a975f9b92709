#pragma once

#include "ui/kit/popup.h"

// To a member of his clan by the public profile id, or with none to all of it.
Ref<kit::Popup> BuildLetter(Site at, const std::string& to);
