// Offered when the server cannot be reached: tests whether the connection works, and how fast it is, with twenty calls
// in a row. The player sees how many are answered; each is logged, and the results are sent to the server if possible.
#pragma once

#include "ui/kit/popup.h"

// Open it as an alert: it stays until its button restarts the client.
Ref<kit::Popup> BuildConnectionTest(Site at);
