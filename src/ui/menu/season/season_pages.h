// The two pages about the end of a season.
#pragma once

#include "ui/kit/buttons.h"

struct PlayerInboxEntry;

struct SeasonChest {
  const PlayerInboxEntry* award = nullptr;  // the letter that it waits in; null: it is open, or there was none
  bool shown = false;
  int id = 0, tier = 0;
};
SeasonChest LastSeasonChest();  // by the player's prestige tier

Ref<kit::PushButton> AddLastSeason(Site page);  // returns what opens the chest; empty if there is none
void AddNewSeason(Site page);
