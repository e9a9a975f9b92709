// How the last season ended, for everybody and for the player, and what the new one brings. It opens on the first
// arrival after a season's end; later it can be found on the ranking boards.
#pragma once

#include "ui/kit/popup.h"

namespace SeasonReset {

void NoteFirstVisit();  // of this device: a beginner is only shown the seasons that end from now on
bool Due();             // the player has not been shown the end of the last season
bool OnItsWay();        // a new season's rules or record have yet to arrive
void Show(Engine& engine);

}  // namespace SeasonReset
