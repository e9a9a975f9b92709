// Alerts lie above everything else, and take all touches and the back key until they are answered. They belong to the
// root, so they outlive scene changes, but not a restart.
#pragma once

#include "ui/kit/popup.h"

constexpr int AlertOrder = 500;

Ref<kit::Popup> OpenAlert(const std::function<Ref<kit::Popup>(Site)>& layout);
void CloseAlerts();  // unanswered
