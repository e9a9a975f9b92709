// Signing in to and out of the platform's games service, and its achievements.
#pragma once

#include "ui/kit/popup.h"

Ref<kit::Popup> BuildGameServices(Site at);
