// Who and what made the game: it rises by itself, and can be dragged.
#pragma once

#include "ui/kit/popup.h"

Ref<kit::Popup> BuildCredits(Site at);
