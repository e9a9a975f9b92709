// What opens when a tile of the shop is tapped: all there is to know, and one button that pays. Too little gold and too
// few gems lead on from there.
#pragma once

#include "shared_data/forward.h"
#include "ui/kit/popup.h"

// Closes by itself once its deal is sold or its time is over.
void OpenDeal(Engine& engine, int slot);
void OpenChestForSale(int chestId);
void OpenGoldPack(Engine& engine, const GoldStoreItemRule& pack);

// New deals are about to come: these cannot be bought any more.
bool DealsAreEnding(const StoreContents& store);
