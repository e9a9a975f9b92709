// Ties a popup to what it is about: a clan, a card, an offer, a day. The popup closes as soon as that is gone, before
// another tap can reach it.
//
//   CloseWhen(*popup, [id] { return Mine().ClanID != id; });
#pragma once

#include "ui/kit/popup.h"

// `gone` is asked whenever the session changes, and in each frame, since time alone may end a subject. Call this before
// the popup's own parts listen to the session: they can then skip their work if it is `Closing`.
void CloseWhen(kit::Popup& popup, std::function<bool()> gone);
