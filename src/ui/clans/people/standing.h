// Ranks and members change while popups are open. These keep a popup true to the clan as it is now.
#pragma once

#include "ui/kit/popup.h"

// Closes the popup, and says why, once the player is no officer any more or `member` has left.
void CloseUnlessOfficer(kit::Popup& popup, const std::string& member = {});

// The chat confirms nothing, so what must not go astray is preceded by a fresh look at the clan. `act` runs once the
// session has it, unless the popup has closed by then.
void WithCurrentClan(kit::Popup& popup, kit::PushButton& button, std::function<void()> act);

// Asks before something is done on `sheet`. The question closes with the sheet.
Ref<kit::Popup> Confirm(kit::Popup& sheet, const char* titleKey, const std::string& text, std::function<void()> yes);
