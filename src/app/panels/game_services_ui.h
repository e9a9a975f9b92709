// The platform's games service: in or out, and the achievements that it keeps.
#pragma once

#include "ui/kit/popup.h"

Ref<kit::Popup> BuildGameServices(Site at);
