// Offered where the server cannot be reached: does the line hold, and how quick is it? Twenty calls, one after the
// other. The player sees how many are answered; each stands in the log, and the server is told if it can hear it.
#pragma once

#include "ui/kit/popup.h"

// On the root, like the alert that leads to it: it stays, whatever is closed below, until its button begins anew.
Ref<kit::Popup> BuildConnectionTest(Site root);
