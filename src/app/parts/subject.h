// Ties a popup to what it is about: a clan, a card, an offer, a day. The popup closes as soon as that is gone, before
// another tap can reach it.
//
//   CloseWhen(*popup, [id] { return Mine().ClanID != id; });
#pragma once

#include "ui/kit/popup.h"

class Celebration;

// `gone` is asked whenever the session changes, and in each frame, since time alone may end a subject. Call this before
// the popup's own parts listen to the session: they can then skip their work if it is `Closing`.
void CloseWhen(kit::Popup& popup, std::function<bool()> gone);
void CloseWhen(Celebration& celebration, std::function<bool()> gone);
void CloseWith(kit::Popup& popup, Ref<kit::Popup> sheet);  // for a question about what the sheet below it shows

// The subject of whatever shows prices or contents from the rules, and does not redraw: true once the rules that are
// valid now have been replaced, as they are at a season's end.
std::function<bool()> RulesChange();
// True once the player is no longer in the clan that they are in now.
std::function<bool()> ClanIsLeft();
