// The contents of a gift, from a letter or a daily reward, in a common form, and a picture of it.
#pragma once

#include <vector>

#include "shared_data/forward.h"
#include "ui/kit/parts.h"

struct Gift {
  std::string token = {};  // its icon; for cards, AddGift shows the card instead
  int card = 0;
  int64_t amount = 1;
  std::string name = {};
  int chest = 0, tier = 0;  // for chests only

  std::string InWords() const;  // "250 Gold", "Golden Chest", "10 × Swordsman"
};

// The most valuable first. Unknown kinds, newer than this client, are left out.
std::vector<Gift> GiftsOf(const PlayerInboxEntry& entry);
std::vector<Gift> GiftsOfNextDay(const PlayerInboxEntry& today);  // for players who return the day after this one

void LookInto(const Gift& chest);                                     // shows what it may contain
void AddGift(Site at, const Placement& placement, const Gift& gift);  // without its amount
