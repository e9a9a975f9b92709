// The two pages about the end of a season.
#pragma once

#include "ui/kit/buttons.h"

struct PlayerInboxEntry;

struct SeasonChest {
  const PlayerInboxEntry* award = nullptr;  // the letter that contains it; null: it has been opened, or there was none
  bool shown = false;
  int id = 0, tier = 0;
};
SeasonChest LastSeasonChest();  // by the player's prestige tier

Ref<kit::PushButton> AddLastSeason(Site page);  // returns the button that opens the chest, if there is one
void AddNewSeason(Site page);
