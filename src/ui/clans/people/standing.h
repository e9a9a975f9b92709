// Ranks and members change while popups are open. These keep a popup true to the clan as it is now.
#pragma once

#include "ui/kit/popup.h"

// Closes the popup, and says why, once the player is no officer any more or `member` has left.
void CloseUnlessOfficer(kit::Popup& popup, const std::string& member = {});

// The chat confirms nothing, so an officer's tap fetches the clan first. `act` runs if the ranks of the player and of
// `member` are still those that were shown, even if the popup has closed meanwhile; if not, the player is told why.
void IfRanksStillHold(kit::PushButton& button, const std::string& member, std::function<void()> act);

// Asks before something is done on `sheet`. The question closes with the sheet.
Ref<kit::Popup> Confirm(kit::Popup& sheet, const char* titleKey, const std::string& text, std::function<void()> yes);
