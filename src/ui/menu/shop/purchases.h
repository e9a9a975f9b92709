// The popup that opens when a tile of the shop is tapped: all details, and one button that pays. If gold or gems are
// missing, it leads on to getting them.
#pragma once

#include "session/gains.h"
#include "shared_data/forward.h"
#include "ui/kit/popup.h"

void OpenDeal(Engine& engine, int slot);
void OpenChestForSale(int chestId);
void OpenGoldPack(Engine& engine, const GoldStoreItemRule& pack);

// True shortly before new deals arrive, when the old ones can no longer be bought.
bool DealsAreEnding(const StoreContents& store);

// The button that pays. Its popup closes when the purchase has succeeded.
void AddSale(Site popup, const Placement& placement, const kit::Price& price,
             const std::function<void(bool useGems, const Asker& asker)>& send);
